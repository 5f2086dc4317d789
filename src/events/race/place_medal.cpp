#include "events/race/place_medal.h"

#include <fmt/format.h>

namespace events {

using namespace engine;
namespace Theme = ui::Theme;

namespace {

constexpr float MoveUpDuration = 0.3f, HoldDuration = 0.2f, MoveDownDuration = 0.3f;
/// How far the medal flies, in parts of its height.
constexpr float SafetyMarginPercent = 1.2f;

}  // namespace

PlaceMedal& AddPlaceMedal(Node& parent, const Placement& placement, int place) {
    auto& disc = ui::AddPanel(parent, placement, Theme::Badge(Theme::Yellow));
    disc.SetCatchesInput(false);
    auto& number = ui::AddText(disc.GetNode(), "", Place::Fill(0, 3), Theme::Text(placement.size.y * 0.56f));
    auto& medal = disc.GetNode().Add<PlaceMedal>(disc, number);
    medal.SetPlace(place);
    return medal;
}

void PlaceMedal::SetPlace(int place) {
    if (std::exchange(_place, place) == place) return;
    struct Metal {
        Theme::Candy disc;
        Color number;
    };
    constexpr Metal metals[] = {
        {{Color::Hex(0xffdc6e), Color::Hex(0xfdb12f)}, Color::Hex(0xb06a10)},
        {{Color::Hex(0xe9eef6), Color::Hex(0xb9c4d6)}, Color::Hex(0x66708a)},
        {{Color::Hex(0xefb48c), Color::Hex(0xcd7a4a)}, Color::Hex(0x8a4a24)},
        {Theme::Lilac, Theme::Ink},
    };
    const Metal& metal = metals[place >= 1 && place <= 3 ? place - 1 : 3];
    _disc->SetStyle(Theme::Badge(metal.disc));
    _number->SetStyle(Theme::Text(_number->Style().size, metal.number));
    _number->SetText(std::to_string(place));
}

PlaceImageController::PlaceImageController(PlaceMedal& medal)
    : _medal(medal), _home(medal.GetNode().AnchoredPosition()) {}

Vec2 PlaceImageController::Raised() const {
    return _home + Vec2(0, _medal->GetNode().Size().y * SafetyMarginPercent);
}

void PlaceImageController::FastHide() {
    _isVisible = false;
    Snap();
}

void PlaceImageController::Snap() {
    _animation.Kill();
    _isAnimating = false;
    _pending = PendingCommandType::None;
    _medal->GetNode().SetAnchoredPosition(_isVisible ? _home : Raised());
    _medal->GetNode().SetAlpha(_isVisible ? 1 : 0);
}

void PlaceImageController::SetIcon(int index) {
    _currentIndex = index;
    _medal->SetPlace(index + 1);
}

void PlaceImageController::Command(PendingCommandType type, int index) {
    if (!_isAnimating) return Play(type, index);
    _pending = type;
    _pendingIndex = index;
}

void PlaceImageController::Play(PendingCommandType type, int index) {
    using enum PendingCommandType;
    const bool wasVisible = std::exchange(_isVisible, type != Hide);
    if (wasVisible == _isVisible && (type == Hide || index == _currentIndex)) return;

    Node& node = _medal->GetNode();
    Sequence sequence;
    if (wasVisible) {
        sequence.Append(AnchoredMoveTo(node, Raised(), MoveUpDuration).SetEase(EaseKind::OutQuad));
        sequence.Join(FadeTo(node, 0, MoveUpDuration));
    }
    sequence.AppendCallback([this, index] { SetIcon(index); });
    if (wasVisible && _isVisible) sequence.AppendInterval(HoldDuration);
    if (_isVisible) {
        sequence.Append(AnchoredMoveTo(node, _home, MoveDownDuration).SetEase(EaseKind::InQuad));
        sequence.Join(FadeTo(node, 1, MoveDownDuration));
    }
    sequence.OnComplete([this] { End(); });
    _isAnimating = true;
    _animation = sequence.Link(GetNode()).Play();
}

void PlaceImageController::End() {
    _isAnimating = false;
    if (const auto pending = std::exchange(_pending, PendingCommandType::None);
        pending != PendingCommandType::None)
        Play(pending, _pendingIndex);
}

}  // namespace events
