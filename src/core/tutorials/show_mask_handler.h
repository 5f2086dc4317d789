#pragma once

#include "engine/node.h"

namespace core {

/// Dims the screen except for a window over a tutorial's target. Only the window lets fingers through.
/// Positions are those of the world, sizes are canvas units.
class ShowMaskHandler : public engine::Component {
  public:
    static ShowMaskHandler& Create(engine::Node& parent);

    /// A transparent mask is invisible. With a size of zero it locks the whole screen while a tutorial waits.
    void ShowMask(engine::Vec2 worldPosition, engine::Vec2 size, bool transparent, float rotation = 0);
    /// The window is a band from one point to the other, longer than their distance by `widthDelta`.
    void ShowMask(engine::Vec2 from, engine::Vec2 to, float widthDelta, float height, bool transparent);
    void Hide() { _window->SetActive(false); }
    bool IsMaskShown() const { return _window->IsActive(); }

  private:
    engine::Ref<engine::Node> _window;
};

}  // namespace core
