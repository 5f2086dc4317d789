#pragma once

#include <string_view>

#include "engine/layout.h"
#include "frame/popups/pop_up.h"

namespace menu {

/// A page of the menu. Each builds its content when it is first shown and keeps it, scrolled as it was left,
/// for as long as the player is in the menu.
class MenuPagePopUp : public frame::PopUp {
  public:
    MenuPagePopUp();
    /// Comes in from that side: -1 left, 1 right, 0 is simply there.
    void Show(int side);
    void Hide(int side);

  protected:
    /// The column in which the page's cards stand, between the top bar and the play button.
    engine::Node& AddCards();

  private:
    engine::Tween Slide(float from, float to) const;
    float _side = 0;
};

/// Whatever scrolls out at the top of the list fades there.
void FadeAtTop(engine::Scroll& list);

/// What a page says while it has nothing to show.
engine::Node& AddEmptyView(engine::Node& parent, std::string_view icon, std::string_view text);
/// The same for what comes and goes by the calendar: without the network's time none of it is there, which
/// doesn't mean that nothing is on.
engine::Node& AddNothingOnView(engine::Node& parent, std::string_view icon, std::string_view text);

}  // namespace menu
