#include "events/daily_tasks/daily_tasks_cycle.h"

#include <algorithm>

#include "events/daily_tasks/daily_tasks_difficulty.h"

namespace events {

economy::Payouts DailyTasksClaimResult::Payouts() const {
    economy::Payouts payouts;
    if (TaskReward.Amount > 0) payouts.push_back(TaskReward);
    for (const auto& reward : ProgressRewards)
        if (reward.Payout.Amount > 0) payouts.push_back(reward.Payout);
    return payouts;
}

void DailyTasksCycleController::Initialize(std::shared_ptr<const DailyTasksConfig> config,
                                           const TimeSave& now) {
    const DailyTasksSaveData& data = _save.Data();
    const bool isFirst = data.CycleStartedAt.IsNone();
    if (config->Configurations.empty()) throw std::invalid_argument("daily tasks without a configuration");
    const auto& configuration =
        isFirst ? config->Configurations[0] : SelectById(config->Configurations, data.ConfigurationId);
    configuration.Validate();
    _config = std::move(config);
    _configuration = &configuration;
    if (isFirst) {
        auto progress = data.DifficultyProgress;
        progress.DifficultyId = configuration.Difficulties[0].Id;
        return StartCycle(DailyTasksCycleSchedule::GetWeekStart(now), progress);
    }
    _difficulty = &SelectById(configuration.Difficulties, data.DifficultyProgress.DifficultyId);
    if (EnsureCurrentCycle(now)) return;

    CollectTasks();
    if (_tasks.empty()) DealAgain();
}

void DailyTasksCycleController::DealAgain() {
    DailyTasksSaveData& data = _save.Data();
    auto fresh = DailyTasksCycleGenerator::Generate(*_configuration, *_difficulty, data.CycleStartedAt.Time(),
                                                    _isAvailable, _random);
    data.Days.resize(DailyTasksCycleRules::DaysCount);
    for (auto& day : fresh.Days) {
        auto& kept = data.Days[size_t(day.DayIndex)];
        kept.DayIndex = day.DayIndex;
        kept.Tasks.insert(kept.Tasks.end(), day.Tasks.begin(), day.Tasks.end());
    }
    _save.MarkDirty();
    _save.Flush();
    CollectTasks();
}

bool DailyTasksCycleController::EnsureCurrentCycle(const TimeSave& now) {
    const DailyTasksSaveData& data = _save.Data();
    const TimeSave weekStart = DailyTasksCycleSchedule::GetWeekStart(now);
    if (weekStart <= data.CycleStartedAt.Time()) return false;
    StartCycle(weekStart, DailyTasksDifficultyEvaluator::Evaluate(*_configuration, data));
    return true;
}

void DailyTasksCycleController::StartCycle(const TimeSave& cycleStartedAt,
                                           const DailyTasksDifficultyProgress& progress) {
    _difficulty = &SelectById(_configuration->Difficulties, progress.DifficultyId);
    DailyTasksSaveData data = DailyTasksCycleGenerator::Generate(*_configuration, *_difficulty,
                                                                 cycleStartedAt, _isAvailable, _random);
    data.DifficultyProgress = progress;
    data.DifficultyProgress.DifficultyId = _difficulty->Id;
    _save.Data() = std::move(data);
    _save.MarkDirty();
    _save.Flush();
    CollectTasks();
}

void DailyTasksCycleController::CollectTasks() {
    std::map<int, const DailyTaskDefinition*> definitions;
    for (const auto& day : _difficulty->Days)
        for (const auto& task : day.Tasks) definitions[task.Id] = &task;
    _tasks.clear();
    for (auto& day : _save.Data().Days)
        for (auto& state : day.Tasks)
            if (auto found = definitions.find(state.TaskId); found != definitions.end())
                _tasks.push_back({found->second, &state, day.DayIndex});
}

bool DailyTasksCycleController::TryRegisterLogin(const TimeSave& now) {
    DailyTasksSaveData& data = _save.Data();
    if (!DailyTasksCycleSchedule::IsNewLogin(data.LastLoginAt.Time(), now)) return false;
    data.LastLoginAt = now;
    _save.MarkDirty();
    return true;
}

bool DailyTasksCycleController::TryMarkStartPayoutGranted() {
    if (std::exchange(_save.Data().IsEventStartPayoutGranted, true)) return false;
    _save.MarkDirty();
    _save.Flush();
    return true;
}

int DailyTasksCycleController::GetCurrentDayIndex(const TimeSave& now) const {
    return DailyTasksCycleSchedule::GetCurrentDayIndex(_save.Data().CycleStartedAt.Time(), now);
}

TimeSave DailyTasksCycleController::GetCycleEndTime() const {
    return DailyTasksCycleSchedule::GetCycleEndTime(_save.Data().CycleStartedAt.Time());
}

const DailyTasksCycleController::Task* DailyTasksCycleController::FindTask(int taskId) const {
    auto found = std::ranges::find_if(_tasks, [&](const Task& task) { return task.State->TaskId == taskId; });
    return found == _tasks.end() ? nullptr : &*found;
}

int DailyTasksCycleController::MaxPoints() const {
    int points = 0;
    for (const Task& task : _tasks) points += task.Definition->ProgressPoints;
    return points;
}

std::vector<DailyTasksClaimedProgressReward> DailyTasksCycleController::AddPoints(int points) {
    DailyTasksSaveData& data = _save.Data();
    int &current = data.ProgressPoints, &paid = data.ProgressRewardsPaid;
    const int previous = current, max = MaxPoints();
    auto reachedWith = [&](int total) {
        return DailyTasksProgressRewardsResolver::Resolve(_difficulty->CycleProgress, 0, total, max);
    };
    auto countPaid = [](const auto& rewards) { return rewards.empty() ? 0 : rewards.back().RewardIndex + 1; };
    if (paid < 0) paid = countPaid(reachedWith(previous));
    // Points that tasks brought before the settings took them away stay.
    current = std::max(previous, std::min(economy::SafeSum(previous, points), max));
    // New settings move the marks: what was paid for one of them is not paid again.
    auto due = reachedWith(current);
    std::erase_if(due, [&](const auto& reward) { return reward.RewardIndex < paid; });
    paid = std::max(paid, countPaid(due));
    return due;
}

std::optional<DailyTasksClaimResult> DailyTasksCycleController::TryClaim(int taskId, const TimeSave& now) {
    const Task* task = FindTask(taskId);
    if (!task || !task->IsClaimable() || !IsDayUnlocked(task->DayIndex, now)) return {};
    task->State->IsClaimed = true;
    DailyTasksClaimResult result{task->Definition->Reward, AddPoints(task->Definition->ProgressPoints)};
    _save.MarkDirty();
    _save.Flush();
    return result;
}

}  // namespace events
