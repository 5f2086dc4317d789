#pragma once

#include <functional>
#include <vector>

#include "engine/tween.h"
#include "engine/visuals.h"
#include "minigame/skin.h"

namespace minigame {

/// Dots that run down from the hand to where the fruit will land.
class TrajectoryLine : public engine::Component {
  public:
    explicit TrajectoryLine(engine::Color color) : _color(color) {}
    /// Where the line begins, in the parent's space.
    void SetStart(engine::Vec2 start) { _start = start; }

  protected:
    void OnCreated() override;
    void OnEnabled() override { _shownFor = 0; }
    void OnLateFrame() override;

  private:
    std::vector<engine::Ref<engine::Picture>> _dots;
    engine::Color _color;
    engine::Vec2 _start{0};
    float _shownFor = 0;
};

/// The glass box with its walls, the line that ends a run, and the holder that carries the fruit in the hand.
/// The box has coordinates of its own, in which everything under Arena() is placed. On another screen all of
/// it is moved and scaled as a whole.
class BoxWrapper : public engine::Component {
  public:
    /// Without a sprite the holder is a magnet.
    static BoxWrapper& Create(engine::Node& parent, const FruitBoxLook& look = {},
                              const engine::Sprite& holder = {});
    explicit BoxWrapper(const FruitBoxLook& look) : _look(look) {}

    // In the arena's coordinates.
    static constexpr engine::Box Inside{{-2.6f, -3.72f}, {2.6f, 1.5f}};
    static constexpr float MaxTopLine = 0.95f;
    /// A revive clears everything above this height.
    static constexpr float UpperPosition = -0.6f;
    /// The tips of the holder; the fruit hangs below them.
    static constexpr float HolderTips = 2.36f;

    engine::Node& Arena() const { return GetNode(); }
    /// Whether fruits rest everywhere along the box's upper edge.
    bool IsNoSpace() const;
    /// Fits the box and its holder into this part of the world.
    void Fit(const engine::Box& room);
    /// Shows the whole scene from farther away, as a camera would: 1 is near.
    void SetDistance(float distance);

    void SetActiveNotEnoughSpaceWarning(bool isOn);
    void SetActiveTrajectory(bool isOn) { _trajectory->GetNode().SetActive(isOn); }
    /// Moves the holder with its fruit. The trajectory line begins at the fruit's lower end.
    void MoveHolder(float x, float fruitBottom);
    float HolderX() const { return _holder->Position().x; }
    /// A picture of the box from its floor up to this height, in the box's coordinates.
    engine::Sprite TakePicture(float top);
    /// Shows the box from farther away, shakes it and brings it near again. `kick` is called with every jerk.
    void Shuffle(std::function<void()> kick, std::function<void()> onComplete);

  private:
    void Build(const engine::Sprite& holder);
    void Stand();
    void BuildGlass();
    void BuildWalls();
    engine::Ref<engine::Node> _shell, _holder;
    engine::Ref<TrajectoryLine> _trajectory;
    std::vector<engine::Ref<engine::Panel>> _topLine;
    FruitBoxLook _look;
    /// From the box's lower edge to the top of the holder, with a margin.
    static constexpr engine::Box Needed{{-2.8125f, -3.95f}, {2.8125f, 2.95f}};
    engine::Box _room = Needed;
    float _distance = 1;
    bool _isWarning = false;
};

}  // namespace minigame
