/*
 * Runs the daily tasks as a weekly live event around a runtime object that holds them. The first
 * call of Tasks with trusted time creates the runtime, connects its signals to toasts,
 * notifications and the start of a week, and initializes it; later calls return the same object.
 * If that fails, the event counts as broken for as long as this wrapper lives.
 */
#include "events/daily_tasks/daily_tasks_event.h"

#include "config/remote_settings.h"
#include "economy/rewards/reward_pictures.h"
#include "economy/rewards_service.h"
#include "events/daily_tasks/daily_tasks_pop_up.h"
#include "frame/popups/pop_up_service.h"
#include "frame/remote_time.h"
#include "frame/time_utils.h"
#include "frame/vibration_service.h"
#include "ui/hints/universal_hint_service.h"

namespace events {

using frame::Service;
using frame::TimeUtils::NowTime;
using live::UniqueEventState;

namespace {

void ShowToast(const DailyTaskViewModel& task) {
    auto* hints = ui::UniversalHints();
    // Without a running hint service the toast is dropped, not kept for later.
    if (!hints || !hints->IsRunning()) return;
    auto& rewards = economy::Rewards();
    hints->ShowDailyTaskHint({.title = task.Title,
                              .icon = economy::AsSticker(engine::Sprites::Get(task.Icon)),
                              .targetValue = task.TargetValue,
                              .rewardIcon = economy::AsSticker(rewards.GetSprite(task.Reward)),
                              .rewardAmount = rewards.GetAmountText(task.Reward),
                              .progressPointsIcon = engine::Sprites::Get("star_sticker"),
                              .progressPoints = task.ProgressPoints},
                             frame::Vibrate);
}

}  // namespace

DailyTasksEventWrapper::DailyTasksEventWrapper(live::EventRow row, live::LevelGetter level)
    : UniqueEventWrapper(std::move(row), std::move(level)), _config(config::GetConfig<DailyTasksConfig>()) {
    // Without trusted time the week can't be known yet; Tasks sets the schedule when it creates
    // the runtime.
    if (IsCanCreateView()) RestartWeeklySchedule();
}

bool DailyTasksEventWrapper::IsCanCreateView() const {
    return !_isBroken && frame::IsTimeTrusted();
}

UniqueEventState DailyTasksEventWrapper::State() const {
    return _isBroken ? UniqueEventState::NotAvailable : UniqueEventWrapper::State();
}

void DailyTasksEventWrapper::RestartWeeklySchedule() {
    const TimeSave start = DailyTasksCycleSchedule::GetWeekStart(NowTime());
    RestartSchedule(start, DailyTasksCycleSchedule::GetCycleEndTime(start));
}

const std::shared_ptr<DailyTasksRuntime>& DailyTasksEventWrapper::Tasks() {
    // Tasks returns a reference, so the null pointer needs an object that outlives the call.
    static const std::shared_ptr<DailyTasksRuntime> none;
    if (!IsCanCreateView()) return none;
    if (_tasks) return _tasks;
    RestartWeeklySchedule();
    // Set `_tasks` before Initialize: listeners to the first changes ask for the tasks here.
    _tasks = std::make_shared<DailyTasksRuntime>(Id());
    // The toast uses nothing of this wrapper and can stay subscribed. The two handlers below
    // capture `this`, so their connections are kept as members.
    _tasks->TaskCompleted.SubscribeForever(ShowToast);
    _changed = _tasks->Changed.Subscribe([this] { NotificationChanged.Raise(); });
    _cycleChanged = _tasks->CycleChanged.Subscribe([this] { StartCycle(*_tasks); });
    if (!engine::log::Guard("daily tasks", [this] { _tasks->Initialize(*_config); })) {
        // Blocks another attempt at the next call, and State reports NotAvailable from here on.
        _isBroken = true;
        _tasks.reset();
    }
    return _tasks;
}

void DailyTasksEventWrapper::StartCycle(DailyTasksRuntime& tasks) {
    RestartWeeklySchedule();
    // The payout is marked as granted before it is paid, so a second signal in the same week pays
    // nothing. A week whose payout amount is 0 is marked as well.
    if (!tasks.TryMarkStartPayoutGranted()) return;
    if (const auto& payout = tasks.EventStartPayout(); payout.Amount > 0)
        economy::Rewards().HandlePayouts({payout});
}

void DailyTasksEventWrapper::ShowDailyTasks() {
    // A copy of the pointer, not a reference, so the runtime stays alive through all the calls
    // below.
    const auto tasks = Tasks();
    if (!tasks) return;
    // Do this first, since a new week makes the views check whether to open the window.
    _lastPopUpShowTime.SetNow();
    // The week may have ended since the last update, and the window should open with the present
    // one.
    tasks->EnsureCurrentCycle();
    Service<frame::IPopUpService>().GetPopUp<DailyTasksPopUp>().Show(tasks, frame::Vibrate);
}

bool DailyTasksEventWrapper::IsShowDue() const {
    if (!IsCanCreateView() || State() != UniqueEventState::Available) return false;
    // ShowDailyTasks resets this time, so opening the window by hand also delays the next
    // automatic opening.
    return _lastPopUpShowTime.SecondsAgo() > _config->PopUpGap;
}

int DailyTasksEventWrapper::GetClaimableRewardsCount() const {
    // Reads the member instead of calling Tasks, so counting never creates the runtime; before
    // that the count is 0.
    return IsCanCreateView() && _tasks ? _tasks->GetClaimableRewardsCount() : 0;
}

bool DailyTasksEventWrapper::CalculateIsNotificationActive() const {
    const UniqueEventState state = State();
    // Ending is included so that rewards still waiting to be claimed are pointed out in that state
    // too.
    return (state == UniqueEventState::Available || state == UniqueEventState::Ending) && IsHasReward();
}

void DailyTasksEventWrapper::Dispose() {
    // Clears the runtime itself, as dropping the pointer would not end it while the window shares
    // it.
    if (_tasks) _tasks->Clear();
}

void DailyTasksInfoPopUp::Build() {
    Pages("Daily Tasks", ui::Theme::Coral,
          {{"calendar", "New tasks wait for you every day"},
           {"star", "Each one brings you stars"},
           {"pinata", "Collect enough stars to win the piñata of the week"}});
}

}  // namespace events
