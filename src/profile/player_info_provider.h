#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/signal.h"
#include "engine/sprite.h"
#include "frame/all_services.h"
#include "profile/player_profile_editor.h"
#include "profile/player_reward_road_model.h"

namespace economy {
class PayoutHandler;
}

namespace profile {

/// The player as the whole game knows them: a name, a face in a frame, an id, and the stars that raise their
/// level. Finished books give the stars; the level opens deliveries and live events.
class PlayerInfoProvider : public frame::IService, public IPlayerProfileEditor {
  public:
    using Sprites = std::vector<engine::Sprite>;
    /// Takes the looks that players can choose from.
    PlayerInfoProvider(Sprites icons, Sprites backgrounds);

    /// Raised after new stars, collected rewards, and another name or look.
    engine::Signal<> Changed;

    /// Call it at each load. Before the first call there is no road: the level is 0, and stars are not
    /// accepted.
    void Initialize(const PlayerInfoConfig& config);

    int Level() const override { return _road ? _road->Level() : 0; }
    int Stars() const { return _repository.Stars(); }
    engine::Sprite Icon() const override { return Find(_icons, _repository.IconIndex); }
    engine::Sprite Background() const override { return Find(_backgrounds, _repository.BackgroundIndex); }
    std::string Name() const override { return _repository.Name; }
    std::string Id() const override { return _repository.Id(); }
    const Sprites& AvailableIcons() const { return _icons; }

    void ChangeName(const std::string& name) override;
    void ChangeIcon(const engine::Sprite& icon) override { Choose(_icons, icon, _repository.IconIndex); }
    void ChangeBackground(const engine::Sprite& background) override {
        Choose(_backgrounds, background, _repository.BackgroundIndex);
    }

    void AddStars(int amount);
    /// Whether this many more stars would raise the level.
    bool IsLevelUp(int activeStickersCount) const;
    PlayerRewardRoadProgressData GetCurrentLevelProgress() const override {
        return GetLevelProgress(Stars());
    }
    PlayerRewardRoadProgressData GetLevelProgress(int totalStars) const;

    /// The rewards of reached levels, in their order. The caller marks them collected and grants them.
    economy::Payouts GetUncollectedRewards() const;
    bool HasUncollectedRewards() const { return _road && _road->HasUncollectedRewards(); }
    void MarkUncollectedRewardsCollected();
    const economy::IAPPayout* GetNextLevelReward() const override {
        return _road ? _road->GetNextLevelReward() : nullptr;
    }
    std::vector<PlayerRewardRoadCellData> GetRoad() const override;

    void ShowProfilePopUp();

  private:
    static engine::Sprite Find(const Sprites& sprites, int index);
    void Choose(const Sprites& sprites, const engine::Sprite& chosen, const frame::SavedIntWrapper& index);
    void ConvertPastedStickers();

    Sprites _icons, _backgrounds;
    PlayerInfoRepository _repository;
    std::optional<PlayerRewardRoadModel> _road;
};
/// The service is registered under this name.
using IPlayerInfoProvider = PlayerInfoProvider;

/// Connects the profile with the rest of the game: it takes stars from rewards and tells the player's level.
void ConnectProfile(PlayerInfoProvider& profile, economy::PayoutHandler& payouts);

}  // namespace profile
