#pragma once

#include <string>
#include <vector>

#include "profile/player_info_config.h"
#include "profile/player_info_repository.h"

namespace profile {

enum class PlayerRewardRoadCellState { Locked, CanCollect, Collected };

/// The player's place between two levels. At the top of the road there is no next level, and progress and
/// need are 0.
struct PlayerRewardRoadProgressData {
    int CurrentLevel = 1, NextLevel = 1;
    int TotalStars = 0, CurrentLevelStars = 0, NextLevelStars = 0;
    int CurrentProgressStars = 0, RequiredProgressStars = 0;
    bool HasNextLevel = false;

    /// 0 to 1; full at the top.
    float Fraction() const {
        return HasNextLevel ? float(CurrentProgressStars) / float(RequiredProgressStars) : 1;
    }
};

struct PlayerRewardRoadCellData {
    int Level = 0, StarsForOpen = 0;
    economy::IAPPayout Payout;
    PlayerRewardRoadCellState State = PlayerRewardRoadCellState::Locked;
};

/// Turns the player's stars into a level, with one reward for each. A cell of the road is a level's reward;
/// cell 0 belongs to level 2. This class grants nothing: the caller marks the rewards collected and grants
/// them.
class PlayerRewardRoadModel {
  public:
    PlayerRewardRoadModel(PlayerInfoConfig config, PlayerInfoRepository& repository);

    int Level() const { return CalculateLevelByStars(_repository.Stars()); }
    int CalculateLevelByStars(int stars) const;
    /// Returns whether the level has risen.
    bool AddStars(int amount);

    std::vector<PlayerRewardRoadCellData> GetCells() const;
    PlayerRewardRoadCellState CalculateCellState(int index) const;
    bool HasUncollectedRewards() const;
    economy::Payouts CalculateUncollectedRewards() const;
    void MarkUncollectedRewardsCollected();
    /// Null at the top of the road.
    const economy::IAPPayout* GetNextLevelReward() const;

    PlayerRewardRoadProgressData GetCurrentLevelProgress() const {
        return GetLevelProgress(_repository.Stars());
    }
    PlayerRewardRoadProgressData GetLevelProgress(int totalStars) const;

  private:
    static constexpr int FirstRewardLevel = 2;
    static std::string GetCellId(int index) { return "level_" + std::to_string(index + FirstRewardLevel); }
    bool IsValidIndex(int index) const { return index >= 0 && index < int(_config.RewardRoad.size()); }
    int GetStarsForLevel(int level) const;

    PlayerInfoConfig _config;
    PlayerInfoRepository& _repository;
    std::vector<int> _thresholds;  ///< The total of stars for each cell's level.
};

}  // namespace profile
