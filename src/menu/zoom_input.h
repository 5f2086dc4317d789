#pragma once

#include "engine/layout.h"

namespace menu {

/// Lets two fingers, or the wheel, enlarge the content of a scroll view up to five times, around the point
/// between the fingers. Put this component on the view's content. One finger still scrolls; with two the view
/// doesn't scroll.
class ZoomInput : public engine::DragArea {
  public:
    explicit ZoomInput(engine::Scroll& scroll) : _customScroll(scroll) {}
    engine::Signal<> OnZoomStart, OnZoomEnd;
    engine::Signal<float> OnZoom;
    /// Returns to the whole picture.
    void Reset();

  protected:
    void OnFrame() override;
    void OnPressed(const engine::Pointer&) override {}
    bool TakesOver(const engine::Pointer&) override { return false; }
    bool OnWheel(float delta) override;

  private:
    void SetZoomActive(bool isActive);
    /// Zooms while the content at this place of the world stays there.
    void Zoom(float delta, engine::Vec2 world);

    engine::Ref<engine::Scroll> _customScroll;
    bool _isZoomActive = false;
    float _prevDist = 0;
};

}  // namespace menu
