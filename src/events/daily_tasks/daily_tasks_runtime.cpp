/*
 * Keeps the daily tasks in step with the clock and the player's actions. Initialize opens the
 * week, starts a routine that looks at the clock once a second, and connects a counter for each
 * task. Progress and claims change the record through the cycle controller and then raise signals
 * for the views. A listener may itself begin a new week, so _cycleNumber is noted before signals
 * about a task and compared between them; once it has moved, the rest are dropped.
 */
#include "events/daily_tasks/daily_tasks_runtime.h"

#include "economy/purchases/iap_service.h"
#include "frame/global_actions_service.h"
#include "frame/time_utils.h"

namespace events {

using frame::Service;
using frame::TimeUtils::NowTime;

void DailyTasksRuntime::Initialize(const DailyTasksConfig& config) {
    const economy::Payouts won = _cycle.Initialize(config, NowTime());
    PayProgressRewards();
    // The routine must run before CycleStarted raises signals, because EnsureCurrentCycle and
    // TryClaim refuse while it is stopped.
    _days = engine::RunGlobal(WatchDays());
    CycleStarted(won);
}

/// Changed settings may have brought a reward within reach when there is no task left to claim.
void DailyTasksRuntime::PayProgressRewards() {
    DailyTasksClaimResult reached;
    // Adding 0 points changes no total, but still returns the rewards that are reached and not yet
    // paid.
    reached.ProgressRewards = _cycle.AddPoints(0);
    if (reached.ProgressRewards.empty()) return;
    // The record is stored before the grant, so that an interruption between the two can't lead to
    // a second payment.
    _save.MarkDirty();
    _save.Flush();
    Service<economy::IIAPService>().GrantOnBoard(reached.Payouts());
}

void DailyTasksRuntime::Clear() {
    // Stopping the routine first closes the way to claims. The flush comes last, to include the
    // final counted progress. The destructor calls this again, which does no harm.
    _days.Stop();
    _counters.clear();
    _save.Flush();
}

// --- Days and weeks ---

bool DailyTasksRuntime::EnsureCurrentCycle() {
    if (!_days.IsRunning()) return false;
    // No value means that the week goes on; an empty list means a new week with nothing left to
    // pay from the old one.
    const auto won = _cycle.EnsureCurrentCycle(NowTime());
    if (won) CycleStarted(*won);
    return won.has_value();
}

void DailyTasksRuntime::CycleStarted(const economy::Payouts& wonBefore) {
    const int cycle = ++_cycleNumber;
    // The counters work on the states of the tasks, so they are replaced before a grant or a
    // listener can cause progress in the new week.
    StartCounting();
    Service<economy::IIAPService>().GrantOnBoard(wonBefore);
    CycleChanged.Raise();
    Changed.Raise();
    TasksChanged.Raise();
    // If a listener has begun yet another week, the inner call has already registered the login.
    if (cycle == _cycleNumber) RegisterLogin();
}

void DailyTasksRuntime::StartCounting() {
    _counters.clear();
    for (const auto& task : _cycle.Tasks())
        _counters.push_back(
            CountDailyTask(task.Definition, *task.State, [this](int taskId) { TaskProgressed(taskId); }));
}

void DailyTasksRuntime::RegisterLogin() {
    if (_cycle.TryRegisterLogin(NowTime())) Service<frame::IGlobalActionsService>().LogIn();
}

engine::Routine DailyTasksRuntime::WatchDays() {
    for (TimeSave today = NowTime().StartOfDay();;) {
        co_await engine::RealSeconds(1);
        _save.Flush();
        const TimeSave day = NowTime().StartOfDay();
        if (day == today) continue;
        today = day;
        // A new week has already raised its signals and registered the login, so the steps for a
        // mere new day are skipped.
        if (EnsureCurrentCycle()) continue;
        RegisterLogin();
        Changed.Raise();
        DaysChanged.Raise();
    }
}

// --- Tasks ---

void DailyTasksRuntime::TaskProgressed(int taskId) {
    _save.MarkDirty();
    const int cycle = _cycleNumber;
    // A task of a later day may reach its target too, but can't be claimed yet and isn't
    // announced.
    if (const auto task = GetViewModel(taskId); task && task->CanClaim()) TaskCompleted.Raise(*task);
    if (cycle == _cycleNumber) Changed.Raise();
    if (cycle == _cycleNumber) TaskChanged.Raise(taskId);
    if (cycle == _cycleNumber) ClaimableRewardsChanged.Raise();
}

std::optional<DailyTasksClaimResult> DailyTasksRuntime::TryClaim(int taskId) {
    // If the check begins a new week, the tapped task belongs to the old one and the claim is
    // refused.
    if (EnsureCurrentCycle() || !_days.IsRunning()) return {};
    auto result = _cycle.TryClaim(taskId, NowTime());
    if (!result) return {};
    if (const auto payouts = result->Payouts(); !payouts.empty()) economy::Rewards().HandlePayouts(payouts);
    const int cycle = _cycleNumber;
    Changed.Raise();
    if (cycle == _cycleNumber) TaskChanged.Raise(taskId);
    if (cycle == _cycleNumber) ClaimableRewardsChanged.Raise();
    return result;
}

// --- What is shown ---

DailyTaskViewModel DailyTasksRuntime::Show(const DailyTasksCycleController::Task& task) const {
    return DailyTaskViewModel::Create(task.Definition, *task.State, task.DayIndex,
                                      _cycle.IsDayUnlocked(task.DayIndex, NowTime()));
}

int DailyTasksRuntime::GetCurrentDayIndex() const {
    return _cycle.GetCurrentDayIndex(NowTime());
}

std::vector<DailyTasksDayViewModel> DailyTasksRuntime::GetDays() const {
    std::vector<DailyTasksDayViewModel> days;
    const int today = GetCurrentDayIndex();
    for (int day = 0; day < int(DailyTasksCycleRules::DaysCount); ++day) days.push_back({day, day <= today});
    // Tasks of later days are left out, so a closed day has a count of 0.
    for (const auto& task : _cycle.Tasks())
        if (task.DayIndex <= today && task.IsClaimable()) ++days[size_t(task.DayIndex)].ClaimableRewardsCount;
    return days;
}

int DailyTasksRuntime::GetClaimableRewardsCount() const {
    int count = 0;
    for (const auto& day : GetDays()) count += day.ClaimableRewardsCount;
    return count;
}

DailyTaskViewModels DailyTasksRuntime::GetViewModels(int dayIndex) const {
    DailyTaskViewModels models;
    for (const auto& task : _cycle.Tasks())
        if (task.DayIndex == dayIndex) models.push_back(Show(task));
    return models;
}

std::optional<DailyTaskViewModel> DailyTasksRuntime::GetViewModel(int taskId) const {
    const auto* task = _cycle.FindTask(taskId);
    return task ? std::optional(Show(*task)) : std::nullopt;
}

DailyTasksCycleProgressViewModel DailyTasksRuntime::GetCycleProgressViewModel() const {
    return DailyTasksCycleProgressViewModel::Create(_cycle.Difficulty().CycleProgress,
                                                    _cycle.ProgressPoints(), _cycle.MaxPoints());
}

// --- For testers ---

bool DailyTasksRuntime::CompleteOneDebugTask() {
    EnsureCurrentCycle();
    for (const auto& task : _cycle.Tasks())
        if (_cycle.IsDayUnlocked(task.DayIndex, NowTime()) &&
            TrySetProgress(task.Definition, *task.State, task.Definition.TargetValue)) {
            TaskProgressed(task.State->TaskId);
            _save.Flush();
            return true;
        }
    return false;
}

void DailyTasksRuntime::SetAllDebugTasksProgress(int percentage) {
    EnsureCurrentCycle();
    // The list is a copy, since a listener may begin a new week during the loop. The week is then
    // compared before a state is touched.
    const auto tasks = _cycle.Tasks();
    for (const int cycle = _cycleNumber; const auto& task : tasks) {
        // The product is taken in 64 bits and the quotient is rounded down: 50 percent of 7 gives
        // 350 / 100 = 3.
        const int64_t progress = int64_t(percentage) * task.Definition.TargetValue / 100;
        if (cycle == _cycleNumber && TrySetProgress(task.Definition, *task.State, progress))
            TaskProgressed(task.State->TaskId);
    }
    _save.Flush();
}

}  // namespace events
