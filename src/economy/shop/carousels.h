#pragma once

#include <vector>

#include "ui/widgets.h"

/// Ways to show one of several things at a time, with arrows to the others.
namespace economy {

/// The two arrows at the sides. Each is there only while something lies that way.
class CarouselArrows {
  public:
    /// On top of what stands in the node already.
    void Build(engine::Node& node, std::function<void(int direction)> move);
    void Update(int index, int count) const;

  private:
    engine::Ref<engine::Node> _left, _right;
};

/// Moves its cells. They are put side by side, far enough apart that only one is seen.
class OfferSwitcher : public engine::Component {
  public:
    void AddOffer(engine::Node& cell);
    /// After the last offer.
    void AddButtons();
    void Switch(int direction);
    int CurrentIndex() const { return _currentIndex; }

  private:
    CarouselArrows _arrows;
    std::vector<engine::Ref<engine::Node>> _offers;
    int _currentIndex = 0;
    float _offset = 0;
};

/// Moves one strip, on which everything stands, from one of its places to the next; dots below tell which.
class SwipePanel : public engine::Component {
  public:
    explicit SwipePanel(engine::Node& strip) : _rectTransform(strip) {}
    engine::Signal<int> ONTargetChanged;
    /// Where the strip can stand; it goes to the first.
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
