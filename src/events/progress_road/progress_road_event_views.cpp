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

/// Follows the end of the stage, which comes before that of the event.
template <class Base>
class ProgressRoadEventView : public Base {
  protected:
    ProgressRoadEventWrapper& Road() const { return this->template Event<ProgressRoadEventWrapper>(); }
    void Follow() {
        this->Keep(Road().OnRewardClaim.Subscribe([this] { this->UpdateView(); }));
        _stageTimer.OnEnd.SubscribeForever([this] { StageEnded(); });
    }
    virtual void StageEnded() { this->UpdateView(); }
    void WatchStage() {
        const auto end = Road().StageEndTime();
        if (end && *end > NowTime())
            _stageTimer.Start(*end);
        else
            _stageTimer.Break();
    }
    void ShowProgress(int completed, int total) {
        this->SetProgress(total > 0 ? float(completed) / float(total) : 0,
                          fmt::format("{}/{}", completed, total));
    }
    std::string GetTimerText(double secondsLeft) const override {
        if (const auto end = Road().StageEndTime())
            return frame::TimeUtils::DisplayTimeWithSymbols(std::max(0.0, end->Date() - NowTime().Date()));
        return Base::GetTimerText(secondsLeft);
    }
    void UpdateTimeText() override {
        Base::UpdateTimeText();
        Road().UpdateTimeText(GetTimerText(std::max(0.0, Road().CalculateSecondsUntilChangeState())));
    }
    void OnDisabled() override {
        _stageTimer.Break();
        Base::OnDisabled();
    }

  private:
    frame::TimeSaveTimer _stageTimer{*this, 1};
};

class ProgressRoadEventSection : public ProgressRoadEventView<live::EventSection> {
    void Build() override {
        Card("Book Road", Theme::Blue, "map");
        Follow();
    }
    void UpdateView() override {
        const ProgressRoadModel* road = Road().Road();
        EventSection::UpdateView();
        ShowProgress(road ? road->CompletedCount() : 0, road ? road->CellCount() : 0);
        WatchStage();
    }
    /// The board tells the player that the time is over.
    void TryInteract() override {
        Road().IsStageExpired() ? ProgressRoadEventWrapper::EnterCoreState()
                                : void(Road().ShowProgressRoad(true));
    }
};

/// On the board a finished book first flies to the widget and only then counts there.
class ProgressRoadMiniEventView : public ProgressRoadEventView<live::BaseMiniEventSection> {
    void Build() override {
        Strip("map");
        Follow();
    }
    void UpdateView() override {
        const ProgressRoadModel* road = Road().Road();
        BaseMiniEventSection::UpdateView();
        if (!IsRunning()) return;
        ShowProgress(road ? road->MiniPresentedCount() : 0, road ? road->CellCount() : 0);
        if (road && Road().IsStageExpired()) return StageEnded();
        WatchStage();
        if (_turn.IsRunning() || _isMarkerFlying) return;
        if (IsMarkerDue())
            _turn = live::ShowInTurn(*this, [this] { FlyMarker(); });
        else if (Road().IsPopUpDue())
            _turn = live::ShowInTurn(*this, [this] { Road().ShowDuePopUp(); });
    }
    live::MiniEventUIState CalculateCurrentUIState() const override {
        using enum live::MiniEventUIState;
        const auto state = Road().State();
        if (state != UniqueEventState::Ending) return BaseMiniEventSection::CalculateCurrentUIState();
        if (IsMarkerDue()) return Available;
        return Road().IsHasReward() ? EndHasRewards : Road().IsStageInProgress() ? Available : EndNoRewards;
    }
    void TryInteract() override {
        if (Road().State() == UniqueEventState::Announcement) return Road().ShowComingSoonPopUp();
        Road().ShowProgressRoad(false);
    }
    void StageEnded() override {
        Road().ShowStageFailPopUp();
        UpdateView();
    }

    bool IsMarkerDue() const {
        const ProgressRoadModel* road = Road().Road();
        return road && road->MiniPresentedCount() < road->CompletedCount();
    }
    void FlyMarker() {
        _isMarkerFlying = true;
        OnNeedAutoScrollToMe.Raise();
        FlyHere(
            {economy::IAPPayoutType::energy, 1}, {0, 0}, Icon().GetNode(), [this] { MarkerLanded(); },
            engine::Sprites::Get("book"));
    }
    void MarkerLanded() {
        _isMarkerFlying = false;
        if (ProgressRoadModel* road = Road().Road()) road->AcknowledgeMiniPresentation();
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
