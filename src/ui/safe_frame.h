#pragma once

#include "engine/node.h"

namespace ui {

/// Keeps its content reachable: below the currency counters and the device's notch, and above the banner.
/// Content moves only when its own place is covered, and shrinks when there is too little room.
class SafeFrame : public engine::Component {
  public:
    /// Makes a frame that fills its parent, which fills the screen. Put the content into the frame's node.
    static SafeFrame& Create(engine::Node& parent);
    /// Keeps this content reachable from its lowest to its highest point, both counted from the content's own
    /// place.
    void Hold(engine::Node& content, float lowest, float highest);

    struct Covered {
        float above = 0, below = 0;
        bool operator==(const Covered&) const = default;
    };
    /// The covered parts of a pop-up's canvas, in canvas units.
    static Covered CoveredNow();

  protected:
    void OnEnabled() override { Fit(); }
    void OnLateFrame() override { Fit(); }
    void OnResized() override { Fit(); }

  private:
    void Fit();
    engine::Ref<engine::Node> _content;
    float _lowest = 0, _highest = 0;
};

}  // namespace ui
