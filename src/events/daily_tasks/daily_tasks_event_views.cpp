#include <fmt/format.h>

#include "events/daily_tasks/daily_tasks_event.h"
#include "frame/popups/pop_up_service.h"
#include "live/event_views.h"
#include "ui/turns.h"

namespace events {

namespace {

/// The common part of icon, widget and card: the first one that is built starts the tasks, and a tap opens
/// their window.
template <class Base>
class DailyTasksView : public Base {
  protected:
    DailyTasksEventWrapper& DailyTasks() { return this->template Event<DailyTasksEventWrapper>(); }
    void Follow() {
        DailyTasks().Tasks();
        this->Keep(DailyTasks().NotificationChanged.Subscribe([this] { this->UpdateView(); }));
    }
    void TryInteract() override { DailyTasks().ShowDailyTasks(); }
    /// The end of a week would hide the view for good, so the next one begins first.
    void UpdateView() override {
        if (const auto tasks = DailyTasks().Tasks()) tasks->EnsureCurrentCycle();
        Base::UpdateView();
    }
    void ShowWhenDue() {
        if (_turn.IsRunning() || !DailyTasks().IsShowDue()) return;
        _turn = ui::GreetInTurn(
            *this, [this] { return DailyTasks().IsShowDue(); },
            [this] {
                if (DailyTasks().IsShowDue()) DailyTasks().ShowDailyTasks();
            });
    }

  private:
    engine::RoutineHandle _turn;
};

/// The icon of the daily tasks.
class DailyTaskEventView : public DailyTasksView<live::BaseUniqueEventView> {
    void Build() override {
        Tile(ui::Theme::Purple, "calendar");
        Follow();
    }
    void UpdateView() override {
        DailyTasksView::UpdateView();
        ShowWhenDue();
    }
};

/// The widget of the daily tasks.
class DailyTaskMiniEventSection : public DailyTasksView<live::BaseMiniEventSection> {
    void Build() override {
        Strip("calendar", false);
        Follow();
    }
    void UpdateView() override {
        DailyTasksView::UpdateView();
        SetProgress(0, std::to_string(DailyTasks().GetClaimableRewardsCount()));
        ShowWhenDue();
    }
};

/// The card of the daily tasks. The menu never opens the window by itself.
class DailyTaskEventSection : public DailyTasksView<live::EventSection> {
    void Build() override {
        Card("Daily Tasks", ui::Theme::Purple, "calendar");
        Follow();
    }
    void UpdateView() override {
        DailyTasksView::UpdateView();
        if (const auto& tasks = DailyTasks().Tasks()) {
            const auto cycle = tasks->GetCycleProgressViewModel();
            SetProgress(cycle.NormalizedProgress, fmt::format("{}/{}", cycle.CurrentPoints, cycle.MaxPoints));
        }
    }
};

}  // namespace

live::EventKind DailyTasksKind() {
    frame::DefinePopUp<DailyTasksInfoPopUp>();
    return {live::Rules<DailyTasksEventWrapper>, live::View<DailyTaskEventView>,
            live::View<DailyTaskEventSection>, live::View<DailyTaskMiniEventSection>};
}

}  // namespace events
