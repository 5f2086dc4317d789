#include "economy/shop/carousels.h"

#include <algorithm>
#include <cmath>

#include "engine/tween.h"

namespace economy {

using namespace ui;
namespace Place = engine::Place;

namespace {

/// Takes every sideways swipe, so that none ends as a tap on what lies in the carousel.
class SwipeArea : public engine::DragArea {
  public:
    explicit SwipeArea(std::function<void(int)> move) : _move(std::move(move)) {}

  protected:
    bool TakesOver(const engine::Pointer& pointer) override {
        const Vec2 way = pointer.screen - pointer.began;
        // A finger that slips less has tapped.
        constexpr float Swipe = 3 * DragThreshold;
        if (std::abs(way.x) <= Swipe || std::abs(way.x) < std::abs(way.y)) return false;
        _move(way.x < 0 ? 1 : -1);
        return true;
    }

  private:
    std::function<void(int)> _move;
};

}  // namespace

void CarouselArrows::Build(Node& node, std::function<void(int)> move) {
    constexpr float Size = 76;
    // Half of each arrow stands beside the card, so that it hides nothing on it.
    const float x = node.Size().x / 2 - 4;
    auto add = [&](float at, const char* icon, int direction) {
        return engine::Ref<Node>(
            AddIconButton(node, Place::Center({at, 8}, Vec2(Size)), Theme::Purple, icon, [move, direction] {
                move(direction);
            }).GetNode());
    };
    _left = add(-x, "chevron_left", -1);
    _right = add(x, "chevron_right", 1);
    node.Add<SwipeArea>(std::move(move));
}

void CarouselArrows::Update(int index, int count) const {
    auto show = [count](Node& arrow, bool isUseful) {
        // An arrow at the end keeps its place, so that one tap too many hits nothing behind it.
        arrow.SetActive(count > 1);
        arrow.SetAlpha(isUseful ? 1 : 0);
        arrow.SetInteractable(isUseful);
    };
    show(*_left, index > 0);
    show(*_right, index + 1 < count);
}

void OfferSwitcher::AddOffer(Node& cell) {
    if (_offers.empty()) _offset = cell.Size().x * 1.5f;
    cell.SetAnchoredPosition({_offset * float(_offers.size()), 0});
    _offers.push_back(cell);
}

void OfferSwitcher::AddButtons() {
    _arrows.Build(GetNode(), [this](int direction) { Switch(direction); });
    _arrows.Update(_currentIndex, int(_offers.size()));
}

void OfferSwitcher::Switch(int direction) {
    _currentIndex = std::clamp(_currentIndex + direction, 0, int(_offers.size()) - 1);
    _arrows.Update(_currentIndex, int(_offers.size()));
    for (size_t i = 0; i < _offers.size(); ++i)
        engine::AnchoredMoveTo(_offers[i], {_offset * (float(i) - float(_currentIndex)), 0}, 0.35f).Play();
}

void SwipePanel::UpdateBounds(std::vector<Vec2> anchors) {
    if (_anchors.empty()) _arrows.Build(GetNode(), [this](int direction) { Move(direction); });
    _anchors = std::move(anchors);
    AddDots();
    _currentIndex = 0;
    Move(0);
}

void SwipePanel::Move(int direction) {
    constexpr float Duration = 0.5f;
    const int count = int(_anchors.size());
    if (count == 0) return;
    _currentIndex = std::clamp(_currentIndex + direction, 0, count - 1);
    _arrows.Update(_currentIndex, count);
    for (int i = 0; i < int(_dots.size()); ++i)
        _dots[size_t(i)]->SetColor(i == _currentIndex ? Theme::Purple.deep : Theme::Cream);
    ONTargetChanged.Raise(_currentIndex);
    engine::KillTweens(_rectTransform.Get());
    engine::AnchoredMoveTo(_rectTransform, _anchors[size_t(_currentIndex)], Duration).Play();
}

void SwipePanel::AddDots() {
    constexpr float Size = 22, Step = 40;
    for (const auto& dot : std::exchange(_dots, {})) dot->GetNode().Destroy();
    if (_anchors.size() < 2) return;
    const float first = -Step * float(_anchors.size() - 1) / 2;
    for (size_t i = 0; i < _anchors.size(); ++i)
        _dots.emplace_back(AddPicture(GetNode(), "circle",
                                      {first + Step * float(i), -GetNode().Size().y / 2 - Size}, Vec2(Size)));
}

}  // namespace economy
