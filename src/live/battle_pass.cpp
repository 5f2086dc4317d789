#include "live/battle_pass.h"

#include <algorithm>

#include "frame/constants.h"
#include "live/as_started.h"

namespace live {

std::string PassProgress::Text() const {
    return IsMax ? "max" : std::to_string(Points) + "/" + std::to_string(Cost);
}

BattlePassConfig BattlePassConfig::ForEvent(const std::string& eventId) const {
    BattlePassConfig own = *this;
    own.Id = frame::Constants::BATTLE_PASS_SAVES_PREFIX + eventId;
    return AsStarted(eventId, "pass", own, &BattlePassConfig::ProductId);
}

int BattlePassConfig::GetCountForOpenLevel(int level) const {
    if (Levels.empty()) return 0;
    return Levels[size_t(std::clamp(level - 1, 0, MaxLevel() - 1))].CountForOpen;
}

int BattlePassConfig::CalculateSumCountForOpenLevel(int level) const {
    int sum = 0;
    for (int i = 0; i < std::min(level, MaxLevel()); ++i)
        sum = frame::SafeSum(sum, Levels[size_t(i)].CountForOpen);
    return sum;
}

int BattlePassConfig::CalculateLevelNumberByCount(int count) const {
    for (int i = 0; i < MaxLevel(); ++i)
        if ((count -= Levels[size_t(i)].CountForOpen) < 0) return i;
    return MaxLevel();
}

PassProgress BattlePassConfig::CalculateProgress(int level, int count) const {
    PassProgress progress{.Level = level, .Cost = GetCountForOpenLevel(level + 1)};
    progress.IsMax = level >= MaxLevel();
    // At the last level there is nothing more to reach: the bar is full.
    // A run that goes on after its end may have counted more than was pasted.
    progress.Points =
        std::max(0, frame::SafeSum(int64_t(progress.Cost) + count,
                                   -int64_t(CalculateSumCountForOpenLevel(frame::SafeSum(level, 1)))));
    progress.Fraction = progress.IsMax || progress.Cost <= 0
                            ? 1
                            : std::clamp(float(progress.Points) / float(progress.Cost), 0.0f, 1.0f);
    return progress;
}

BattlePassRepository::BattlePassRepository(const std::string& id)
    : _prefix("battle_pass_" + id), _level(_prefix + "_level"), _purchased(_prefix + "_purchased") {}

frame::SavedBoolWrapper BattlePassRepository::RewardCollect(const std::string& cellId) const {
    return frame::SavedBoolWrapper(_prefix + "_" + cellId + "_isRewardCollect");
}

void BattlePassRepository::ResetProgress() const {
    _level.Delete();
    _purchased.Delete();
}

BattlePassModel::BattlePassModel(BattlePassConfig config)
    : _config(std::move(config)), _repository(_config.Id) {}

bool BattlePassModel::UpdateBattlePassLevelBacked(int count) {
    const int before = Level(), target = _config.CalculateLevelNumberByCount(count);
    for (int level = before; level < target; ++level) IncrementLevel();
    return target > before;
}

void BattlePassModel::IncrementLevel() {
    if (Level() < MaxLevel()) _repository.IncrementLevel();
}

std::string BattlePassModel::GetCellId(int index, bool isFree) {
    return (isFree ? "free_" : "paid_") + std::to_string(index);
}

BattlePassCellState BattlePassModel::CalculateCellState(int index, bool isFree) const {
    if (!isFree && !IsPurchased()) return BattlePassCellState::Closed;
    if (Level() < index + 1) return BattlePassCellState::Default;
    return _repository.IsRewardCollect(GetCellId(index, isFree)) ? BattlePassCellState::Collected
                                                                 : BattlePassCellState::CanCollect;
}

bool BattlePassModel::IsWaitingForTicket(int index, bool isFree) const {
    return CalculateCellState(index, isFree) == BattlePassCellState::Closed && index < Level();
}

void BattlePassModel::SetAllRewardsCollected() {
    for (int i = 0; i < std::min(Level(), MaxLevel()); ++i)
        for (bool isFree : {true, false})
            if (CalculateCellState(i, isFree) == BattlePassCellState::CanCollect)
                SetRewardCollect(GetCellId(i, isFree));
}

template <class Choose>
Payouts BattlePassModel::Collect(Choose choose) const {
    Payouts found;
    for (int i = 0; i < MaxLevel(); ++i) {
        const auto& level = _config.Levels[size_t(i)];
        if (choose(i, true)) found.push_back(level.Free.Payout);
        if (choose(i, false)) found.push_back(level.Paid.Payout);
    }
    return found;
}

Payouts BattlePassModel::CalculateUncollectedRewards() const {
    return Collect(
        [&](int i, bool isFree) { return CalculateCellState(i, isFree) == BattlePassCellState::CanCollect; });
}

Payouts BattlePassModel::CalculateUncollectedRewardsWithBattlePass() const {
    return Collect([&](int i, bool isFree) {
        return CalculateCellState(i, isFree) == BattlePassCellState::CanCollect ||
               IsWaitingForTicket(i, isFree);
    });
}

Payouts BattlePassModel::CalculateRewardsOfTicket() const {
    return Collect([&](int i, bool isFree) { return IsWaitingForTicket(i, isFree); });
}

Payouts BattlePassModel::CalculateCollectedRewards() const {
    return Collect(
        [&](int i, bool isFree) { return CalculateCellState(i, isFree) == BattlePassCellState::Collected; });
}

Payouts BattlePassModel::CalculateRewardsLeft() const {
    return Collect(
        [&](int i, bool isFree) { return CalculateCellState(i, isFree) != BattlePassCellState::Collected; });
}

}  // namespace live
