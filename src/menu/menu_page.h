#pragma once

#include <string_view>

#include "engine/layout.h"
#include "frame/popups/pop_up.h"

namespace menu {

/// A page of the menu. Its content is built when the page is first shown. It stays, with its scroll position,
/// while the player is in the menu.
class MenuPagePopUp : public frame::PopUp {
  public:
    MenuPagePopUp();
    /// Shows the page. It comes in from the left for -1 and from the right for 1, and appears at once for 0.
    void Show(int side);
    void Hide(int side);

  protected:
    /// Where the page's cards stand, all of one size, between the top bar and the play button.
    engine::Node& AddCards();

  private:
    engine::Tween Slide(float from, float to) const;
    float _side = 0;
};

/// Lets cards fade when they scroll out at the top of the list.
void FadeAtTop(engine::Scroll& list);

/// Adds the message of a page that has nothing to show.
engine::Node& AddEmptyView(engine::Node& parent, std::string_view icon, std::string_view text);
/// The same for a page of events. Without the network's time no event is shown, so the message then asks for
/// a connection.
engine::Node& AddNothingOnView(engine::Node& parent, std::string_view icon, std::string_view text);

}  // namespace menu
