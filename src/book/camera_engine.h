#pragma once

#include <optional>

#include "book/map_camera.h"
#include "engine/node.h"
#include "engine/tween.h"

namespace book {

/// Shows a book's picture as a MapCamera sees it, by moving and scaling the picture's node. Every move, zoom
/// and focus ends the last one. Points are those of the world.
class CameraEngine : public engine::Component {
  public:
    explicit CameraEngine(engine::Ref<engine::Node> map) : _map(std::move(map)) {}

    engine::Signal<> OnDoMaxOrthoSizeStarted;

    struct Start {
        /// Keeps showing the whole picture instead of coming closer.
        bool isFull = false;
        /// Begins close and ends with the whole picture.
        bool isAnimatedToFull = false;
    };
    /// Returns the slow zoom with which a visit begins. `bottomOffset` is the covered part at the screen's
    /// bottom, in canvas units.
    engine::TweenHandle Initialize(MapCamera::Options options, float bottomOffset, const Start& start);
    bool IsInitialized() const { return _camera.has_value(); }
    const MapCamera& Camera() const { return *_camera; }

    void ZoomIn();
    void ZoomOut();
    void ZoomAt(float multiplier, engine::Vec2 point);
    void MoveMap(engine::Vec2 previous, engine::Vec2 current);
    void PinchMap(engine::Vec2 previousFirst, engine::Vec2 previousSecond, engine::Vec2 first,
                  engine::Vec2 second);
    engine::TweenHandle ZoomTo(float size, float duration,
                               engine::EaseKind ease = engine::EaseKind::InOutSine);
    /// Moves and zooms to a part of the picture, in the picture's units.
    void FocusOnBounds(const engine::Box& part);
    /// Brings a part into sight, clear of the buttons above the palette, without zooming.
    void Reveal(const engine::Box& part);
    void SetBottomOffset(float bottomOffset);
    /// While it is held, the picture moves only with the player's fingers, or to a place that is to be shown.
    /// What else it was doing, and what begins meanwhile, goes on afterwards.
    void SetHeld(bool isHeld);
    /// Zooms out until the whole picture is seen.
    engine::Routine DoMaxOrthographicSize();

  protected:
    void OnFrame() override;

  private:
    template <class Change>
    void Move(Change change);
    void Apply();
    engine::TweenHandle Play(engine::Tween& tween, bool isToPlace = false);
    void GlideTo(const MapCamera::Target& to);

    engine::Ref<engine::Node> _map;
    std::optional<MapCamera> _camera;
    engine::TweenHandle _cameraTween;
    float _bottomOffset = 0;
    bool _isHeld = false, _isGoingToPlace = false;
};

}  // namespace book
