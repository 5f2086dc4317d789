#pragma once

#include "engine/layout.h"

namespace menu {

/// Lets two fingers, or the wheel, enlarge what a scroll view holds: up to five times, around the point
/// between the fingers. Stands on the view's content. One finger pans as ever; while there are two, the view
/// keeps still.
class ZoomInput : public engine::DragArea {
  public:
    explicit ZoomInput(engine::Scroll& scroll) : _customScroll(scroll) {}
    engine::Signal<> OnZoomStart, OnZoomEnd;
    engine::Signal<float> OnZoom;
    /// Back to the whole picture.
    void Reset();

  protected:
    void OnFrame() override;
    void OnPressed(const engine::Pointer&) override {}
    bool TakesOver(const engine::Pointer&) override { return false; }
    void OnWheel(float delta) override;

  private:
    void SetZoomActive(bool isActive);
    /// The place in the world stays where it is.
    void Zoom(float delta, engine::Vec2 world);

    engine::Ref<engine::Scroll> _customScroll;
    bool _isZoomActive = false;
    float _prevDist = 0;
};

}  // namespace menu
