#pragma once

#include "engine/node.h"

namespace ui {

/// Keeps what must be reached between the counters above and the banner below, as far as they cover the
/// screen now, and clear of the device's notch. What it holds stands where it was put as long as that is
/// free, else it moves, and it shrinks where there is too little room.
class SafeFrame : public engine::Component {
  public:
    /// Fills its parent, which fills the screen. Content is put into its node.
    static SafeFrame& Create(engine::Node& parent);
    /// What it looks after: from the lowest to the highest point, counted from the content's own place.
    void Hold(engine::Node& content, float lowest, float highest);

    struct Covered {
        float above = 0, below = 0;
        bool operator==(const Covered&) const = default;
    };
    /// Of a pop-up's canvas, in its units.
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
