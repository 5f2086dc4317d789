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

economy::Payouts DailyTasksCycleController::Initialize(const DailyTasksConfig& config, const TimeSave& now) {
    const DailyTasksSaveData& data = _save.Data();
    const bool isFirst = data.CycleStartedAt.IsNone();
    _configuration =
        isFirst ? config.Configurations.at(0) : SelectById(config.Configurations, data.ConfigurationId);
    LeaveOutUnknownTasks(_configuration);
    if (isFirst) {
        auto progress = data.DifficultyProgress;
        progress.DifficultyId = _configuration.Difficulties[0].Id;
        StartCycle(now, progress);
        return {};
    }
    _difficulty = &SelectById(_configuration.Difficulties, data.DifficultyProgress.DifficultyId);
    CollectTasks();
    if (const auto won = EnsureCurrentCycle(now)) return *won;
    FillEmptyDays(now);
    return {};
}

void DailyTasksCycleController::FillEmptyDays(const TimeSave& now) {
    if (_generator.FillEmptyDays(_configuration, *_difficulty, _save.Data(), now)) _save.MarkDirty();
    _save.Flush();
    CollectTasks();
}

economy::Payouts DailyTasksCycleController::ClaimAll(const TimeSave& now) {
    economy::Payouts won;
    // Removed tasks come last: unfinished ones then keep nobody from a mark that the others reach.
    for (const bool withRemoved : {false, true}) {
        CollectTasks(withRemoved);
        for (const Task& task : _tasks)
            if (const auto claim = TryClaim(task.Definition.Id, now))
                std::ranges::move(claim->Payouts(), std::back_inserter(won));
    }
    return won;
}

std::optional<economy::Payouts> DailyTasksCycleController::EnsureCurrentCycle(const TimeSave& now) {
    const DailyTasksSaveData& data = _save.Data();
    const TimeSave start = data.CycleStartedAt.Time(), week = DailyTasksCycleSchedule::GetWeekStart(now);
    if (week == start) return {};
    const economy::Payouts won = week > start ? ClaimAll(now) : economy::Payouts();
    // A week that lies ahead was begun by a clock that was wrong, and says nothing about the player.
    const auto progress = week > start ? DailyTasksDifficultyEvaluator::Evaluate(_configuration, data)
                                       : data.DifficultyProgress;
    if (_save.ChangeWeek(week)) {
        _difficulty = &SelectById(_configuration.Difficulties, data.DifficultyProgress.DifficultyId);
        FillEmptyDays(now);
    } else {
        StartCycle(now, progress);
    }
    return won;
}

void DailyTasksCycleController::StartCycle(const TimeSave& now,
                                           const DailyTasksDifficultyProgress& progress) {
    _difficulty = &SelectById(_configuration.Difficulties, progress.DifficultyId);
    DailyTasksSaveData data =
        _generator.Generate(_configuration, *_difficulty, DailyTasksCycleSchedule::GetWeekStart(now), now);
    data.DifficultyProgress = progress;
    data.DifficultyProgress.DifficultyId = _difficulty->Id;
    _save.Data() = std::move(data);
    _save.MarkDirty();
    _save.Flush();
    CollectTasks();
}

void DailyTasksCycleController::CollectTasks(bool withRemoved) {
    std::map<int, const DailyTaskDefinition*> definitions;
    for (const auto& day : _difficulty->Days)
        for (const auto& task : day.Tasks) definitions[task.Id] = &task;
    _tasks.clear();
    auto& days = _save.Data().Days;
    for (size_t day = 0; day < std::min(days.size(), DailyTasksCycleRules::DaysCount); ++day)
        for (auto& state : days[day].Tasks) {
            const auto found = definitions.find(state.TaskId);
            const DailyTaskDefinition* known = found == definitions.end() ? nullptr : found->second;
            if (known) {
                if (state.Target <= 0) state.Target = known->TargetValue;
                state.ProgressPoints = known->ProgressPoints;
                state.Reward = known->Reward;
            }
            // A target below 1 would be reached without doing anything.
            if (state.Target <= 0 || (!known && !withRemoved)) continue;
            const DailyTaskType type = known ? known->Type : DailyTaskType();
            _tasks.push_back(
                {{state.TaskId, type, state.Target, state.ProgressPoints, state.Reward}, &state, int(day)});
        }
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
    auto found = std::ranges::find_if(_tasks, [&](const Task& task) { return task.Definition.Id == taskId; });
    return found == _tasks.end() ? nullptr : &*found;
}

int DailyTasksCycleController::PointsOf(bool onlyClaimed) const {
    int points = 0;
    for (const Task& task : _tasks)
        if (!onlyClaimed || task.State->IsClaimed)
            points = economy::SafeSum(points, task.Definition.ProgressPoints);
    return points;
}

std::vector<DailyTasksClaimedProgressReward> DailyTasksCycleController::AddPoints(int points) {
    DailyTasksSaveData& data = _save.Data();
    const int previous = data.ProgressPoints, max = MaxPoints();
    auto reachedWith = [&](int total) {
        return DailyTasksProgressRewardsResolver::Resolve(_difficulty->CycleProgress, 0, std::min(total, max),
                                                          max);
    };
    float& paid = data.PaidPercentage;
    auto markPaid = [&paid](const auto& rewards) {
        if (!rewards.empty()) paid = std::max(paid, rewards.back().Percentage);
    };
    if (paid < 0) markPaid(reachedWith(previous));
    // The settings may have changed: the player keeps points from tasks that are gone, and claimed tasks
    // bring what they are worth now.
    data.ProgressPoints =
        std::max({previous, PointsOf(true), std::min(economy::SafeSum(previous, points), max)});
    auto due = reachedWith(data.ProgressPoints);
    std::erase_if(due, [&](const auto& reward) { return reward.Percentage <= paid; });
    paid = std::max(paid, 0.f);
    markPaid(due);
    return due;
}

std::optional<DailyTasksClaimResult> DailyTasksCycleController::TryClaim(int taskId, const TimeSave& now) {
    const Task* task = FindTask(taskId);
    if (!task || !task->IsClaimable() || !IsDayUnlocked(task->DayIndex, now)) return {};
    task->State->IsClaimed = true;
    DailyTasksClaimResult result{task->Definition.Reward, AddPoints(task->Definition.ProgressPoints)};
    _save.MarkDirty();
    _save.Flush();
    return result;
}

}  // namespace events
