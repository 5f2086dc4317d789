#pragma once

#include "engine/tween.h"
#include "ui/widgets.h"

namespace events {

/// A round medal with the number of a place: gold, silver, bronze, and lilac for all others.
class PlaceMedal : public engine::Component {
  public:
    PlaceMedal(engine::Panel& disc, engine::Label& number) : _disc(disc), _number(number) {}
    /// 1 is the first place.
    void SetPlace(int place);

  private:
    engine::Ref<engine::Panel> _disc;
    engine::Ref<engine::Label> _number;
    int _place = 0;
};
PlaceMedal& AddPlaceMedal(engine::Node& parent, const engine::Placement& placement, int place = 1);

/// The medal over a racer's head. It drops in, flies off, and changes its number. A command that comes while
/// the medal moves waits; of several only the last is carried out.
class PlaceImageController : public engine::Component {
  public:
    explicit PlaceImageController(PlaceMedal& medal);

    bool IsVisible() const { return _isVisible; }
    /// Hides the medal at once.
    void FastHide();
    // Places count from 0.
    void Show(int index) { Command(PendingCommandType::Show, index); }
    void Hide(int index) { Command(PendingCommandType::Hide, index); }
    void ChangeIconAnimation(int index) { Command(PendingCommandType::ChangeIcon, index); }

  protected:
    void OnDisabled() override { Snap(); }

  private:
    enum class PendingCommandType { None, Show, Hide, ChangeIcon };
    void Command(PendingCommandType type, int index);
    void Play(PendingCommandType type, int index);
    void End();
    void Snap();
    void SetIcon(int index);
    engine::Vec2 Raised() const;

    engine::Ref<PlaceMedal> _medal;
    engine::Vec2 _home;
    engine::TweenHandle _animation;
    int _currentIndex = -1;
    bool _isVisible = false, _isAnimating = false;
    PendingCommandType _pending = PendingCommandType::None;
    int _pendingIndex = 0;
};

}  // namespace events
