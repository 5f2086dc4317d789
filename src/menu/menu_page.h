#pragma once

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

  private:
    engine::Tween Slide(float from, float to) const;
    float _side = 0;
};

}  // namespace menu
