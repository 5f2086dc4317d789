#pragma once

#include <vector>

#include "ui/widgets.h"

/// Ways to show one of several things at a time. Arrows and swipes lead to the others.
namespace economy {

/// The two arrows at the sides. Each is visible only while there is something in its direction.
class CarouselArrows {
  public:
    /// Adds the arrows on top of the node's present contents, and lets a swipe over these do the same.
    void Build(engine::Node& node, std::function<void(int direction)> move);
    void Update(int index, int count) const;

  private:
    engine::Ref<engine::Node> _left, _right;
};

/// Shows one cell at a time by moving all of them. They stand far enough apart that only one is visible.
class OfferSwitcher : public engine::Component {
  public:
    void AddOffer(engine::Node& cell);
    /// Call it after the last offer was added.
    void AddButtons();
    void Switch(int direction);
    int CurrentIndex() const { return _currentIndex; }

  private:
    CarouselArrows _arrows;
    std::vector<engine::Ref<engine::Node>> _offers;
    int _currentIndex = 0;
    float _offset = 0;
};

/// Moves one strip with all contents from one place to the next. It lies inside the panel. Dots below show
/// the present place.
class SwipePanel : public engine::Component {
  public:
    explicit SwipePanel(engine::Node& strip) : _rectTransform(strip) {}
    engine::Signal<int> ONTargetChanged;
    /// Sets the places of the strip, which goes to the first.
    void UpdateBounds(std::vector<engine::Vec2> anchors);
    void MoveLeft() { Move(-1); }
    void MoveRight() { Move(1); }

  private:
    void Move(int direction);
    void AddDots();

    engine::Ref<engine::Node> _rectTransform;
    CarouselArrows _arrows;
    std::vector<engine::Vec2> _anchors;
    std::vector<engine::Ref<engine::Picture>> _dots;
    int _currentIndex = 0;
};

}  // namespace economy
