#pragma once

#include <functional>
#include <vector>

#include "engine/tween.h"
#include "profile/player_info_provider.h"
#include "ui/widgets.h"

namespace engine {
class Particles;
}

namespace profile {

/// A player's face in its frame. Fills its node.
class PlayerProfileVisualiser : public engine::Component {
  public:
    static PlayerProfileVisualiser& Create(engine::Node& parent, const engine::Placement& placement);
    void Initialize(const engine::Sprite& icon, const engine::Sprite& frame);
    void SetIcon(const engine::Sprite& icon) { _icon->SetSprite(icon); }
    void SetFrame(const engine::Sprite& frame) { _frame->SetSprite(frame); }

  private:
    engine::Ref<engine::Picture> _frame, _icon;
};

/// The player's badge on a scene: face, level, and a ring that fills towards the next level. A tap opens the
/// profile. It is always up to date.
class PlayerProfileView : public engine::Component {
  public:
    /// A badge of that diameter in canvas units.
    template <class T = PlayerProfileView>
    static T& Create(engine::Node& parent, engine::Vec2 anchor, engine::Vec2 position, float size) {
        engine::Node& node =
            parent.AddChild("PlayerProfile", engine::Place::At(anchor, position, {size, size}));
        return node.Add<T>();
    }

  protected:
    void OnCreated() override;
    virtual void Refresh();
    void ShowLevel(const PlayerRewardRoadProgressData& progress);

    engine::Ref<engine::Picture> _fillProgress;
    PlayerInfoProvider* _profile = nullptr;

  private:
    engine::Ref<PlayerProfileVisualiser> _playerProfileVisualiser;
    engine::Ref<engine::Label> _level;
};

/// The badge to which the stars of a finished book fly. During the flight it counts only the stars that have
/// arrived.
class PlayerProfileUpgradeView : public PlayerProfileView {
  public:
    /// Call it before the stars are granted.
    void SetStarAccrualStarted();
    void PlayStarCollectAnimation(int delta);
    void PlayLevelUpAnimation();
    void SetStarAccrualEnded();

  protected:
    void OnCreated() override;
    void Refresh() override;

  private:
    /// Lets a light run over the face.
    void Splash();
    bool _isStarAccrual = false;
    int _displayedStars = 0, _displayedLevel = 0;
    engine::Ref<engine::Particles> _particles;
    engine::TweenHandle _scaleTween, _progressTween;
};

}  // namespace profile
