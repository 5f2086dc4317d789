#include "book/camera_engine.h"

#include <glm/geometric.hpp>

#include "engine/view.h"

namespace book {

using namespace engine;

namespace {

float Aspect() {
    const Vec2 world = View::World().Size();
    return world.x / world.y;
}
Vec2 OnScreen(Vec2 world) {
    return world / View::World().Size().y;
}
float ShareOfScreen(float canvasUnits) {
    return canvasUnits / View::CanvasSize().y;
}

}  // namespace

TweenHandle CameraEngine::Initialize(MapCamera::Options options, float bottomOffset, const Start& start) {
    constexpr float Duration = 3;
    _bottomOffset = bottomOffset;
    options.aspect = Aspect();
    options.covered = ShareOfScreen(bottomOffset);
    _camera.emplace(options);

    const float full = _camera->FullSize(), near = start.isFull ? full : _camera->StartSize();
    auto show = [this](float size) {
        _camera->SetSize(size);
        _camera->SetPosition(_camera->Home());
        Apply();
    };
    const float from = start.isAnimatedToFull ? near : full, to = start.isAnimatedToFull ? full : near;
    show(from);
    return Play(Number(from, to, Duration, show).SetEase(EaseKind::InOutSine));
}

TweenHandle CameraEngine::Play(Tween& tween, bool isToPlace) {
    _cameraTween.Kill();
    _cameraTween = tween.Link(GetNode(), true).Play();
    _isGoingToPlace = isToPlace;
    SetHeld(_isHeld);
    return _cameraTween;
}

void CameraEngine::SetHeld(bool isHeld) {
    _isHeld = isHeld;
    // The player picks up a sticker as soon as its place comes into sight.
    isHeld && !_isGoingToPlace ? _cameraTween.Pause() : _cameraTween.Resume();
}

void CameraEngine::Apply() {
    const float scale = View::World().Size().y / (2 * _camera->Size());
    _map->SetScale(scale);
    _map->SetPosition(-_camera->Position() * scale);
}

template <class Change>
void CameraEngine::Move(Change change) {
    if (!_camera) return;
    _cameraTween.Kill();
    change(*_camera);
    Apply();
}

void CameraEngine::ZoomIn() {
    Move([](MapCamera& camera) { camera.ZoomIn(); });
}

void CameraEngine::ZoomOut() {
    Move([](MapCamera& camera) { camera.ZoomOut(); });
}

void CameraEngine::ZoomAt(float multiplier, Vec2 point) {
    Move([&](MapCamera& camera) { camera.Zoom(multiplier, OnScreen(point), OnScreen(point)); });
}

void CameraEngine::MoveMap(Vec2 previous, Vec2 current) {
    Move([&](MapCamera& camera) { camera.Move(OnScreen(previous), OnScreen(current)); });
}

void CameraEngine::PinchMap(Vec2 previousFirst, Vec2 previousSecond, Vec2 first, Vec2 second) {
    const float before = glm::distance(previousFirst, previousSecond), now = glm::distance(first, second);
    if (before == 0 || now == 0) return;
    Move([&](MapCamera& camera) {
        camera.Zoom(before / now, OnScreen(previousFirst + previousSecond) / 2.0f,
                    OnScreen(first + second) / 2.0f);
    });
}

void CameraEngine::FocusOnBounds(const Box& part) {
    if (_camera) GlideTo(_camera->FocusOn(part));
}

void CameraEngine::Reveal(const Box& part) {
    constexpr float Buttons = 150;
    // Glide also to where the picture is: the zoom of a visit's beginning would take the place away again.
    if (_camera) GlideTo({_camera->Reveal(part, ShareOfScreen(Buttons)), _camera->Size()});
}

void CameraEngine::GlideTo(const MapCamera::Target& to) {
    constexpr float Duration = 1;
    const MapCamera::Target from{_camera->Position(), _camera->Size()};
    Play(Number(0, 1, Duration,
                [this, from, to](float way) {
                    _camera->SetView(Lerp(from.position, to.position, way), Lerp(from.size, to.size, way));
                    Apply();
                })
             .SetEase(EaseKind::InOutSine),
         true);
}

TweenHandle CameraEngine::ZoomTo(float size, float duration, EaseKind ease) {
    return Play(Number(_camera->Size(), size, duration, [this](float size) {
                    _camera->SetSize(size);
                    Apply();
                }).SetEase(ease));
}

void CameraEngine::SetBottomOffset(float bottomOffset) {
    if (!_camera || _bottomOffset == bottomOffset) return;
    _bottomOffset = bottomOffset;
    _camera->SetCovered(ShareOfScreen(bottomOffset));
    Apply();
}

Routine CameraEngine::DoMaxOrthographicSize() {
    constexpr float ZoomDuration = 0.5f, MoveDuration = 1;
    OnDoMaxOrthoSizeStarted.Raise();
    Number(_camera->Position().x, _camera->Center().x, MoveDuration,
           [this](float x) {
               _camera->SetPosition({x, _camera->Position().y});
               Apply();
           })
        .SetEase(EaseKind::InSine)
        .Link(GetNode(), true)
        .Play();
    co_await ZoomTo(_camera->FullSize(), ZoomDuration, EaseKind::OutSine);
}

void CameraEngine::OnFrame() {
    if (!_camera) return;
    // A tablet may have been turned.
    if (const float aspect = Aspect(); aspect != _camera->Aspect()) {
        _camera->SetCovered(ShareOfScreen(_bottomOffset));
        _camera->SetAspect(aspect);
        Apply();
    }
}

}  // namespace book
