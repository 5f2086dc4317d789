/*
 * Shows the road in two places, as a card and as a small widget on the board, over a shared base
 * that counts down to the end of the stage. Each UpdateView first brings the event up to date and
 * then draws from the model. A claimed reward or the end of the stage timer leads back there, in
 * the widget by way of StageEnded. The card only displays the stage; the widget also settles it,
 * by paying a stored win or reporting that time is up.
 */
#include <fmt/format.h>

#include <algorithm>

#include "events/progress_road/progress_road_event.h"
#include "frame/time_utils.h"
#include "live/event_presenter.h"
#include "live/event_views.h"

namespace events {

using frame::TimeUtils::NowTime;
using live::UniqueEventState;
namespace Theme = ui::Theme;

namespace {

/// Counts down to the end of the stage, which comes before that of the event.
template <class Base>
class ProgressRoadEventView : public Base {
  protected:
    ProgressRoadEventWrapper& RoadEvent() const { return this->template Event<ProgressRoadEventWrapper>(); }
    // Called once from Build. The timer is a member and ends with the view, so its subscription
    // needs no handle.
    void Follow() {
        this->Keep(RoadEvent().OnRewardClaim.Subscribe([this] { this->UpdateView(); }));
        _stageTimer.OnEnd.SubscribeForever([this] { StageEnded(); });
    }
    void UpdateView() override {
        // Comes before the base class's update, which would otherwise draw a state from before a
        // win was noticed or the event ended.
        RoadEvent().UpdateRoad();
        Base::UpdateView();
    }
    virtual void StageEnded() { UpdateView(); }
    void WatchStage() {
        const auto end = RoadEvent().StageEndTime();
        // An end that has passed must not start the timer: it would call StageEnded, which can
        // lead back here.
        if (end && *end > NowTime())
            _stageTimer.Start(*end);
        else
            _stageTimer.Break();
    }
    /// Before the road begins there is nothing to count.
    void ShowProgress(int completed, int total) {
        // Three of seven books give a bar of 0.43 and the text 3/7; a total of 0 gives an empty
        // bar and no text instead of a division by zero.
        this->SetProgress(total > 0 ? float(completed) / float(total) : 0,
                          total > 0 ? fmt::format("{}/{}", completed, total) : "");
    }
    std::string GetTimerText(double secondsLeft) const override {
        // The seconds passed in belong to the event's state and are used only while there is no
        // stage. Limited to 0 so that a late tick shows no negative time.
        if (const auto end = RoadEvent().StageEndTime())
            return frame::TimeUtils::DisplayTimeWithSymbols(std::max(0.0, end->Date() - NowTime().Date()));
        return Base::GetTimerText(secondsLeft);
    }
    void UpdateTimeText() override {
        Base::UpdateTimeText();
        // Open pop-ups get the same text as the view, including what a derived class makes of it.
        RoadEvent().UpdateTimeText(
            GetTimerText(std::max(0.0, RoadEvent().CalculateSecondsUntilChangeState())));
    }
    void OnDisabled() override {
        // A disabled view must not react to the end of the stage; the next UpdateView starts the
        // timer again through WatchStage.
        _stageTimer.Break();
        Base::OnDisabled();
    }

  private:
    frame::TimeSaveTimer _stageTimer{*this, 1};
};

/// The card of the progress road.
class ProgressRoadEventSection : public ProgressRoadEventView<live::EventSection> {
    void Build() override {
        Card("Book Road", Theme::Blue, "motorway");
        Follow();
    }
    void UpdateView() override {
        ProgressRoadEventView::UpdateView();
        // Read only after the base update, which may have created the road or ended the event.
        const ProgressRoadModel* road = RoadEvent().Road();
        ShowProgress(road ? road->CompletedCount() : 0, road ? road->CellCount() : 0);
        WatchStage();
    }
    std::string GetTimerText(double secondsLeft) const override {
        return RoadEvent().IsStageExpired() ? "" : ProgressRoadEventView::GetTimerText(secondsLeft);
    }
    /// The board tells the player that the time is over.
    void TryInteract() override {
        // On the board the widget's update finds the expired stage and settles it. The cast to
        // void gives both branches the same type.
        RoadEvent().IsStageExpired() ? ProgressRoadEventWrapper::EnterCoreState()
                                     : void(RoadEvent().ShowProgressRoad(true));
    }
};

/// The widget of the progress road. On the board a finished book first flies here and only then counts.
class ProgressRoadMiniEventView : public ProgressRoadEventView<live::BaseMiniEventSection> {
    void Build() override {
        Strip("motorway");
        engine::Node& collect =
            ui::AddPanel(GetNode(), engine::Place::Center({50, 23}, {170, 50}), Theme::Badge(Theme::Green))
                .GetNode();
        ui::AddText(collect, "Collect!", engine::Place::Fill(10, 4, 10, 0), Theme::OnCandy(Theme::Tiny));
        ShowIn(live::MiniEventUIState::EndHasRewards, collect);
        Follow();
        // When the announcement's time runs out, an open pop-up that still says the event is
        // coming would be out of date.
        Keep(TimeEnd.Subscribe([this] {
            if (ShownState() == live::MiniEventUIState::Announcement) RoadEvent().HidePopUps();
        }));
    }
    void UpdateView() override {
        ProgressRoadEventView::UpdateView();
        if (!IsRunning()) return;
        const ProgressRoadModel* road = RoadEvent().Road();
        // Counts the books whose marker has landed, so the number rises with the arrival and not
        // before.
        ShowProgress(road ? road->MiniPresentedCount() : 0, road ? road->CellCount() : 0);
        // Settles a stage that ran out while no timer was watching, for example while the game was
        // closed.
        if (road && RoadEvent().IsStageExpired()) return StageEnded();
        WatchStage();
        // One thing at a time: a waiting turn or a flying marker blocks new ones, and MarkerLanded
        // calls this method again. Markers go before pop-ups.
        if (_turn.IsRunning() || _isMarkerFlying) return;
        if (IsMarkerDue())
            _turn = ui::ShowInTurn(*this, [this] { FlyMarker(); });
        else if (RoadEvent().IsPopUpDue())
            _turn = ui::GreetInTurn(
                *this, [this] { return RoadEvent().IsPopUpDue(); }, [this] { RoadEvent().ShowDuePopUp(); });
    }
    live::MiniEventUIState CalculateCurrentUIState() const override {
        using enum live::MiniEventUIState;
        // Checked before the reward: with five of five books finished but four presented, the last
        // book still lands before the collect badge appears.
        if (IsMarkerDue()) return Available;
        if (RoadEvent().IsHasReward()) return EndHasRewards;
        const bool isGoingOn =
            RoadEvent().State() == UniqueEventState::Ending && RoadEvent().IsStageInProgress();
        // A player who has begun can still finish the stage in the ending phase, so the widget
        // looks as it does while available.
        return isGoingOn ? Available : BaseMiniEventSection::CalculateCurrentUIState();
    }
    void TryInteract() override {
        if (RoadEvent().State() == UniqueEventState::Announcement) return RoadEvent().ShowComingSoonPopUp();
        RoadEvent().ShowProgressRoad(false);
    }
    void StageEnded() override {
        RoadEvent().HidePopUps();
        // Stops a waiting greeting or marker. Updates that come before the message is shown
        // replace its turn instead of adding another.
        _turn.Stop();
        // Paying raises OnRewardClaim, which updates this view, so there is nothing left to do
        // here.
        if (RoadEvent().TryPayWonStage()) return;
        _turn = ui::ShowFirst(*this, [this] {
            RoadEvent().ShowStageFailPopUp();
            UpdateView();
        });
    }

    bool IsMarkerDue() const {
        const ProgressRoadModel* road = RoadEvent().Road();
        // Compares counts only; if several books were finished, a single marker stands for all of
        // them.
        return road && road->MiniPresentedCount() < road->CompletedCount();
    }
    void FlyMarker() {
        // Set before the flight starts, so that updates during it don't send a second marker.
        _isMarkerFlying = true;
        OnNeedAutoScrollToMe.Raise();
        FlyHere(
            {economy::IAPPayoutType::energy, 1}, {0, 0}, Icon().GetNode(), [this] { MarkerLanded(); },
            engine::Sprites::Get("book"));
    }
    void MarkerLanded() {
        _isMarkerFlying = false;
        // Must come before the update, which would find the marker still due and send it again.
        // The road can be gone if the event ended during the flight.
        if (ProgressRoadModel* road = RoadEvent().Road()) road->AcknowledgeMiniPresentation();
        UpdateView();
    }

    engine::RoutineHandle _turn;
    bool _isMarkerFlying = false;
};

}  // namespace

live::EventKind ProgressRoadKind() {
    return {live::Rules<ProgressRoadEventWrapper>, nullptr, live::View<ProgressRoadEventSection>,
            live::View<ProgressRoadMiniEventView>};
}

}  // namespace events
