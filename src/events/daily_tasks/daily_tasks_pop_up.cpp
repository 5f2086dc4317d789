/*
 * Shows the week's tasks in a window and keeps the views in step with the runtime. Show takes the
 * runtime, draws its state and subscribes to its signals; each signal then redraws the parts it
 * concerns, until Leave drops the subscriptions. A claim travels from a task's view to the
 * runtime, which changes the points and pays, and comes back here as rewards to show. The finger
 * is one node that moves into the view of a claimable task and home to the sheet again.
 */
#include "events/daily_tasks/daily_tasks_pop_up.h"

#include "economy/rewards/currency_pop_up.h"
#include "economy/shop/daily_tasks_pinata_message.h"
#include "frame/popups/pop_up_service.h"
#include "ui/hints/universal_hint_service.h"
#include "ui/idle.h"

namespace events {

using namespace engine;
using economy::CurrencyPopUp;
namespace Theme = ui::Theme;

namespace {

constexpr Vec2 SheetSize{1000, 1548};
constexpr float FirstProgressRewardDelay = 1, NextProgressRewardDelay = 0.3f;

}  // namespace

void DailyTasksPopUp::Build() {
    Node& sheet = Window("Daily Tasks", Theme::Coral, SheetSize);
    sheet.SetAnchoredPosition({0, -20});
    const float top = SheetSize.y / 2;
    Node& pill = ui::AddPanel(sheet, Place::Center({0, top - 86}, {262, 74}), Theme::Pill()).GetNode();
    ui::AddPicture(pill, "clock", {-88, 2}, {50, 50});
    auto& time = ui::AddText(pill, "", Place::Fill(74, 4, 18, 0), Theme::Text(Theme::Small));
    _timer = time.GetNode().Add<ui::Countdown>(time);

    // The callbacks below need _tasks, which stays null until Show.
    _cycleProgress =
        DailyTasksCycleProgressView::Build(sheet, {-6, top - 230}, [this] { TogglePinataMessage(); });
    _dayTabs = DailyTasksDayTabsView::Build(sheet, {0, top - 436}, [this](int day) { SelectDay(day); });
    _tasksList = DailyTasksListView::Build(sheet, Place::Center({0, -236}, {960, 1020}));
    _pinataMessage = economy::DailyTasksPinataMessage::Build(sheet, {160, top - 350});

    auto& finger = ui::AddPicture(sheet, "hand", {0, 0}, {130, 130});
    // The finger is later laid over a claim target, so taps must pass through it.
    finger.SetCatchesInput(false);
    finger.GetNode().Add<ui::IdleMotion>(ui::Breathe(1.15f, 0.5f));
    // The tutor remembers the finger's present parent, the sheet, as the place to which Hide
    // returns it.
    _rewardTutor = std::make_unique<DailyTasksRewardTutor>(finger.GetNode());
}

// --- Opening and closing ---

void DailyTasksPopUp::Show(std::shared_ptr<DailyTasksRuntime> tasks, std::function<void()> onNeedFeedback) {
    // This drops the subscriptions of an earlier Show first; otherwise a second Show would leave
    // both sets connected and a signal would be handled twice.
    Leave();
    _tasks = std::move(tasks);
    _onNeedFeedback = std::move(onNeedFeedback);
    // The end time tells for which week the views were built. In the same week the marks on the
    // bar stay and only their values are renewed.
    if (_displayedCycleEndTime == _tasks->GetCycleEndTime()) {
        SelectToday();
        _cycleProgress->UpdateProgress(_tasks->GetCycleProgressViewModel());
        _tasksList->RefreshTasks(_tasks->GetViewModels(_selectedDayIndex), ClaimAction());
    } else {
        RebuildForNewCycle();
    }
    Listen();
    ShowPopUp();
    // RebuildForNewCycle starts the timer only in an open window, so the opening has to start it
    // here.
    _timer->Start(_tasks->GetCycleEndTime());
    UpdateRewardTutor();
}

void DailyTasksPopUp::Listen() {
    _listening.push_back(_tasks->TaskChanged.Subscribe([this](int taskId) { UpdateTask(taskId); }));
    _listening.push_back(_tasks->TasksChanged.Subscribe([this] { RebuildForNewCycle(); }));
    _listening.push_back(_tasks->DaysChanged.Subscribe([this] { UpdateDays(); }));
    _listening.push_back(_tasks->ClaimableRewardsChanged.Subscribe([this] { UpdateTabs(); }));
}

// Show, HidePopUp and OnDisabled all call this, so it may run several times in a row and must stay
// harmless when nothing is shown.
void DailyTasksPopUp::Leave() {
    if (auto* hints = ui::UniversalHints()) hints->ForgetDailyTaskHints();
    _listening.clear();
    _pinataMessage->Close();
    _rewardTutor->Hide();
    _timer->Stop();
}

void DailyTasksPopUp::HidePopUp() {
    Leave();
    WindowPopUp::HidePopUp();
}

// --- The week ---

void DailyTasksPopUp::RebuildForNewCycle() {
    _pinataMessage->Close();
    // The finger may sit inside a task's view. It goes back to the sheet before SetTasks changes
    // the list, so that it can't vanish with that view.
    _rewardTutor->Hide();
    SelectToday();
    _cycleProgress->SetCycle(_tasks->GetCycleProgressViewModel());
    _tasksList->SetTasks(_tasks->GetViewModels(_selectedDayIndex), ClaimAction());
    // From here on, stars still flying for the former week no longer update the bar, because
    // ShowRewards compares this time.
    _displayedCycleEndTime = _tasks->GetCycleEndTime();
    UpdateRewardTutor();
    if (IsOpen()) _timer->Start(_displayedCycleEndTime);
}

void DailyTasksPopUp::SelectToday() {
    _selectedDayIndex = _tasks->GetCurrentDayIndex();
    UpdateTabs();
}

// A new day of the same week keeps the player's selected day, but may unlock its tasks.
void DailyTasksPopUp::UpdateDays() {
    UpdateTabs();
    _tasksList->RefreshTasks(_tasks->GetViewModels(_selectedDayIndex), ClaimAction());
    UpdateRewardTutor();
}

void DailyTasksPopUp::UpdateTabs() {
    _dayTabs->UpdateView(_tasks->GetDays(), _selectedDayIndex);
}

void DailyTasksPopUp::SelectDay(int dayIndex) {
    if (dayIndex == _selectedDayIndex) return;
    _rewardTutor->Hide();
    _onNeedFeedback();
    _selectedDayIndex = dayIndex;
    UpdateTabs();
    _tasksList->SetTasks(_tasks->GetViewModels(dayIndex), ClaimAction());
    UpdateRewardTutor();
}

void DailyTasksPopUp::UpdateTask(int taskId) {
    const auto task = _tasks->GetViewModel(taskId);
    // Another day's task has no view in the list; its tab is renewed through
    // ClaimableRewardsChanged.
    if (!task || task->DayIndex != _selectedDayIndex) return;
    _tasksList->UpdateTask(*task);
    UpdateRewardTutor();
}

void DailyTasksPopUp::UpdateRewardTutor() {
    const DailyTaskView* task = _tasksList->ClaimableView();
    task ? _rewardTutor->Show(*task) : _rewardTutor->Hide();
}

/// A chest shows its possible contents.
void DailyTasksPopUp::TogglePinataMessage() {
    _pinataMessage->Toggle([this] {
        economy::IAPPayout reward = _tasks->GetCycleProgressViewModel().MainReward.Payout;
        if (!_tasks->ChestId().empty())
            reward = {economy::IAPPayoutType::chest, reward.Amount, _tasks->ChestId()};
        _pinataMessage->Initialize(reward, "Daily tasks");
    });
}

// --- Claiming ---

DailyTaskView::Claim DailyTasksPopUp::ClaimAction() {
    return [this](int taskId, Vec2 reward, Vec2 points) { Claim(taskId, reward, points); };
}

void DailyTasksPopUp::Claim(int taskId, Vec2 reward, Vec2 points) {
    // Both are read before TryClaim, whose signals come back through UpdateTask and may move the
    // finger, or may even begin a new week in which this id is unknown.
    const bool isTutored = _rewardTutor->IsPointingAt(taskId);
    const auto task = _tasks->GetViewModel(taskId);
    const auto result = _tasks->TryClaim(taskId);
    if (!task || !result) return;
    if (isTutored) {
        // Only claims made under the finger count towards its limit. The update then points it at
        // the next claimable task, if the limit allows.
        _rewardTutor->RecordClaim();
        UpdateRewardTutor();
    }
    _onNeedFeedback();
    ShowRewards(*result, *task, reward, points);
}

void DailyTasksPopUp::ShowRewards(const DailyTasksClaimResult& result, const DailyTaskViewModel& task,
                                  Vec2 reward, Vec2 points) {
    economy::RewardsPopUp().Show(task.Reward, reward);

    // The callbacks may run after the window is gone. A Ref can be tested for that, a bare this
    // can't.
    const Ref<DailyTasksPopUp> self = this;
    const Ref<DailyTasksCycleProgressView> bar = _cycleProgress;
    economy::RewardsPopUp().Show(
        {economy::IAPPayoutType::star, task.ProgressPoints}, points,
        [bar] { return bar->ProgressTarget().WorldPosition(); },
        [self, claimedCycle = _displayedCycleEndTime] {
            // TaskChanged doesn't touch the bar, so it shows the old points until now. After a
            // change of week the new bar is left alone.
            if (self && self->_displayedCycleEndTime == claimedCycle)
                self->_cycleProgress->UpdateProgress(self->_tasks->GetCycleProgressViewModel());
        },
        [bar] {
            if (bar) bar->AnimateProgressTargetScale();
        });

    // The rewards are shown one after another, even if the window is closed meanwhile.
    Sequence steps;
    float delay = FirstProgressRewardDelay;
    for (const auto& crossed : result.ProgressRewards) {
        // The payout and position are copied now, since the result and the marks may be gone when
        // the callback runs. Three rewards appear after 1, 1.3 and 1.6 seconds.
        steps.InsertCallback(
            delay, [payout = crossed.Payout, from = _cycleProgress->GetRewardPosition(crossed.RewardIndex)] {
                economy::RewardsPopUp().Show(payout, from);
            });
        delay += NextProgressRewardDelay;
    }
    steps.SetUnscaled().Play();
}

// --- The finger ---

DailyTasksRewardTutor::DailyTasksRewardTutor(Node& finger)
    : _finger(finger), _defaultParent(finger.Parent()) {
    Hide();
}

void DailyTasksRewardTutor::Show(const DailyTaskView& task) {
    if (!_repository.CanShowRewardTutor()) return Hide();
    _taskId = task.ViewModel().TaskId;
    _finger->SetParent(task.ClaimTarget());
    // The position is relative to the parent, so it is set after the move.
    _finger->SetAnchoredPosition({130, -48});
    _finger->SetActive(true);
}

void DailyTasksRewardTutor::Hide() {
    _taskId = 0;
    _finger->SetActive(false);
    _finger->SetParent(*_defaultParent);
}

void DailyTasksRewardTutor::RecordClaim() {
    _repository.RecordRewardTutorClaim();
    // Hiding also makes IsPointingAt false, so the same claim can't be counted twice.
    Hide();
}

}  // namespace events
