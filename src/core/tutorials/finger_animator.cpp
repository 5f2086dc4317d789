#include "core/tutorials/finger_animator.h"

#include <algorithm>
#include <utility>

#include "engine/stage.h"
#include "engine/time.h"
#include "engine/tween.h"
#include "engine/view.h"
#include "engine/visuals.h"
#include "ui/ads.h"
#include "ui/geometry.h"

namespace core {

using namespace engine;

namespace {

constexpr float HandSize = 1.1f;
// Whoever looks up for a moment must see a whole gesture, and its soft start and end tell where to press and
// where to let go.
constexpr float PressDuration = 0.28f, MoveDuration = 1.2f;
constexpr float PressedScale = 0.84f, RaisedAngle = 12;
/// The hand stays a little below the dragged sticker, so that it doesn't hide it.
constexpr Vec2 BelowMiddle{0.1f, -0.2f};

}  // namespace

Vec2 CenterOf(const Node& target) {
    return target.HasRect() ? target.WorldRect().Center() : target.WorldPosition();
}

float SignScale() {
    return View::CanvasScale() * View::DesignSize.y / View::LongerSide;
}

TutorFingerAnimator& TutorFingerAnimator::Create(Node& parent) {
    Node& node = parent.AddChild("Finger", false);
    node.SetLayer(Layer::Interface);
    auto& finger = node.Add<TutorFingerAnimator>();
    finger._hand = node.AddChild("Hand");
    finger._hand->SetRotation(RaisedAngle);
    auto& picture =
        finger._hand->AddChild("Picture", Placement{.pivot = {0.42f, 0.97f}, .size = Vec2(HandSize)})
            .Add<Picture>("hand");
    picture.SetCatchesInput(false);
    return finger;
}

void TutorFingerAnimator::ShowClickHint(Ref<Node> target, Vec2 offset, bool isFromAbove) {
    Show(Gesture::Click, target, target, offset, isFromAbove);
}

void TutorFingerAnimator::ShowMergeHint(Ref<Node> first, Ref<Node> second) {
    Show(Gesture::Merge, std::move(first), std::move(second), BelowMiddle);
}

void TutorFingerAnimator::ShowMoveHint(Ref<Node> from, Ref<Node> to) {
    Show(Gesture::Move, std::move(from), std::move(to), BelowMiddle);
}

void TutorFingerAnimator::Show(Gesture gesture, Ref<Node> from, Ref<Node> to, Vec2 offset, bool isFromAbove) {
    StopShowHint();
    _from = std::move(from);
    _to = std::move(to);
    _offset = offset;
    _isFromAbove = isFromAbove;
    if (!_from || !_to) return;
    _banner = gesture == Gesture::Click ? Stage::Scene().GetInChildren<ui::BannerSetter>() : nullptr;
    Place();
    GetNode().SetActive(true);
    Run(Perform(gesture));
}

bool TutorFingerAnimator::IsTargetThere() const {
    return _from && _to && _from->IsActive() && _to->IsActive();
}

bool TutorFingerAnimator::IsAnyShown() {
    return std::ranges::any_of(_active, &TutorFingerAnimator::IsShown);
}

void TutorFingerAnimator::Place() {
    const Vec2 target = Lerp(CenterOf(*_from), CenterOf(*_to), _way);
    // Right above the banner, which would cover it, the hand taps from above.
    const float banner = _banner ? _banner->Height() * View::CanvasScale() : 0;
    const float hand = HandSize * SignScale();
    const bool isLow = banner > 0 && target.y - hand < View::World().min.y + banner;
    const Vec2 scale = SignScale() * Vec2(1, isLow || _isFromAbove ? -1 : 1);
    GetNode().SetScale(scale);
    Vec2 tip = target + _offset * scale;
    // Beside the screen's edge most of the hand would be outside.
    tip.x = std::min(tip.x, View::World().max.x - hand * 0.6f);
    tip.y = std::max(tip.y, View::World().min.y + hand * 0.6f);
    GetNode().SetWorldPosition(tip);
}

void TutorFingerAnimator::OnLateFrame() {
    if (!_from || !_to) return StopShowHint();
    if (!IsTargetThere()) return _hand->SetAlpha(0);
    Place();
    constexpr int FramesBetweenLooks = 6;
    if (Time::Frame() % FramesBetweenLooks == 0) _hand->SetAlpha(IsCovered() ? 0 : 1);
}

bool TutorFingerAnimator::IsCovered() const {
    return ui::UtilsUI::IsCovered(*_from) || ui::UtilsUI::IsCovered(*_to);
}

void TutorFingerAnimator::OnDisabled() {
    std::erase(_active, this);
    KillTweens(this);
    _hand->SetScale(1);
    _hand->SetRotation(RaisedAngle);
    _way = 0;
}

Routine TutorFingerAnimator::Perform(Gesture gesture) {
    while (true) {
        co_await Press(true).Play();
        if (gesture != Gesture::Click) co_await Travel(0, 1).Play();
        co_await Press(false).Play();
        if (gesture == Gesture::Move) co_await Travel(1, 0).Play();
        if (gesture == Gesture::Merge) {
            std::swap(_from, _to);
            _way = 0;
        }
    }
}

Tween TutorFingerAnimator::Press(bool isPressed) {
    return Sequence()
        .Append(ScaleTo(_hand, isPressed ? PressedScale : 1, PressDuration).SetEase(EaseKind::InOutSine))
        .Join(RotateTo(_hand, isPressed ? 0 : RaisedAngle, PressDuration).SetEase(EaseKind::InOutSine))
        .SetTarget(this)
        .Link(GetNode());
}

Tween TutorFingerAnimator::Travel(float from, float to) {
    return Number(from, to, MoveDuration, [this](float way) { _way = way; })
        .SetEase(EaseKind::InOutSine)
        .SetTarget(this)
        .Link(GetNode());
}

}  // namespace core
