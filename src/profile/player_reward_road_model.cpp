/*
 * Derives the player's level and the state of each reward from the stored star total. The
 * constructor turns the cost of each level into running totals, and level, progress and cell
 * states are worked out from those on demand, so no level is stored that could disagree with the
 * stars.
 */
#include "profile/player_reward_road_model.h"

#include <algorithm>

#include "frame/data_extensions.h"

namespace profile {

using State = PlayerRewardRoadCellState;

PlayerRewardRoadModel::PlayerRewardRoadModel(PlayerInfoConfig config, PlayerInfoRepository& repository)
    : _config(std::move(config)), _repository(repository) {
    // Costs of 10, 20 and 5 give thresholds 10, 30 and 35. A negative cost counts as 0, since the
    // binary search needs an ascending list.
    int sum = 0;
    for (const PlayerRewardRoadLevelInfo& level : _config.RewardRoad)
        _thresholds.push_back(sum = economy::SafeSum(sum, std::max(0, level.StarsForOpen)));
}

// Reaching a threshold exactly is enough: with 10 and 30, 9 stars give level 1, 10 give level 2
// and 30 give level 3.
int PlayerRewardRoadModel::CalculateLevelByStars(int stars) const {
    return 1 + int(std::ranges::upper_bound(_thresholds, stars) - _thresholds.begin());
}

bool PlayerRewardRoadModel::AddStars(int amount) {
    if (amount <= 0) return false;
    const int level = Level();
    _repository.AddStars(amount);
    return Level() > level;
}

State PlayerRewardRoadModel::CalculateCellState(int index) const {
    if (!IsValidIndex(index) || Level() < index + FirstRewardLevel) return State::Locked;
    return _repository.IsRewardCollected(GetCellId(index)) ? State::Collected : State::CanCollect;
}

std::vector<PlayerRewardRoadCellData> PlayerRewardRoadModel::GetCells() const {
    std::vector<PlayerRewardRoadCellData> cells;
    for (int i = 0; IsValidIndex(i); ++i) {
        const PlayerRewardRoadLevelInfo& level = _config.RewardRoad[size_t(i)];
        cells.push_back({i + FirstRewardLevel, level.StarsForOpen, level.Payout, CalculateCellState(i)});
    }
    return cells;
}

bool PlayerRewardRoadModel::HasUncollectedRewards() const {
    return !CalculateUncollectedRewards().empty();
}

economy::Payouts PlayerRewardRoadModel::CalculateUncollectedRewards() const {
    economy::Payouts payouts;
    for (const PlayerRewardRoadCellData& cell : GetCells())
        if (cell.State == State::CanCollect) payouts.push_back(cell.Payout);
    return payouts;
}

// Fetch the payouts first: after this call CalculateUncollectedRewards no longer returns them.
void PlayerRewardRoadModel::MarkUncollectedRewardsCollected() {
    for (int i = 0; IsValidIndex(i); ++i)
        if (CalculateCellState(i) == State::CanCollect) _repository.MarkRewardCollected(GetCellId(i));
}

const economy::IAPPayout* PlayerRewardRoadModel::GetNextLevelReward() const {
    const auto* next = frame::GetOrNull(_config.RewardRoad, Level() + 1 - FirstRewardLevel);
    return next ? &next->Payout : nullptr;
}

// Level 1 and levels beyond the road have no threshold and give 0.
int PlayerRewardRoadModel::GetStarsForLevel(int level) const {
    const int* stars = frame::GetOrNull(_thresholds, level - FirstRewardLevel);
    return stars ? *stars : 0;
}

PlayerRewardRoadProgressData PlayerRewardRoadModel::GetLevelProgress(int totalStars) const {
    const int level = CalculateLevelByStars(totalStars);
    const int from = GetStarsForLevel(level), to = GetStarsForLevel(level + 1);
    // Beyond the top `to` is 0, which marks the end of the road. Otherwise `to` is greater than
    // `from`, so Fraction never divides by zero.
    if (from >= to) return {level, level, totalStars, from, from, 0, 0, false};
    return {level, level + 1, totalStars, from, to, std::max(0, totalStars - from), to - from, true};
}

}  // namespace profile
