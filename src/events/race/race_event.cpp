#include "events/race/race_event.h"

#include "config/remote_settings.h"
#include "economy/currency/currency_storage.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards_service.h"
#include "events/race/race_pop_ups.h"
#include "events/race/race_view.h"
#include "frame/global_actions_service.h"
#include "frame/popups/pop_up_service.h"
#include "frame/time_utils.h"
#include "live/as_started.h"
#include "platform/reachability.h"
#include "services/analytics/additional_data.h"
#include "services/analytics/analytics_service.h"
#include "ui/notice_pop_ups.h"

namespace events {

using frame::Service;
using frame::TimeUtils::DisplayTimeWithSymbols;
using live::UniqueEventState;
using enum RaceTourStateType;

namespace {

template <class T>
T& Get() {
    return Service<frame::IPopUpService>().GetPopUp<T>();
}

/// The windows and rewards of the real game, for the race's rules.
class RacePopUps : public IRacePopUps {
  public:
    RacePopUps(const live::UniqueEventWrapper& event, const RaceSkinSkinData& skin)
        : _event(event), _skin(skin) {}
    bool IsInternet() const override { return platform::IsNetworkEnabled(); }
    void ShowNoInternet() override { Get<ui::NoInternetPopUp>().ShowNoInternet(); }

    void ShowHub(const std::string& title, const economy::IAPPayout* rewardForStart,
                 std::function<void()> onStartRace) override {
        auto& hub = Get<RaceHubPopUp>();
        hub.SetSkin(_skin);
        hub.UpdateTimerText(DisplayTimeWithSymbols(_event.CalculateSecondsUntilChangeState()));
        hub.ShowPopUp(std::move(onStartRace), title, rewardForStart);
    }
    void HideHub() override { Hide(Get<RaceHubPopUp>()); }
    void ShowInfo(std::function<void()> onClosed) override {
        if (_isEventInfoPopUpShowed) return onClosed();
        _isEventInfoPopUpShowed = true;
        auto& info = Get<RaceInfoPopUp>();
        info.SetSkin(_skin);
        info.ShowPopUp(std::move(onClosed));
    }
    void ShowSearch(std::function<void()> onFound) override {
        auto& search = Get<RaceSearchPlayerView>();
        search.SetSkin(_skin);
        search.ShowPopUp(std::move(onFound));
    }
    void ShowEndNotice(const std::string& tourName, std::function<void()> onNext) override {
        auto& end = Get<RaceEndPopUp>();
        end.SetSkin(_skin);
        end.ShowPopUp(tourName, std::move(onNext));
    }
    void HideEndNotice() override { Hide(Get<RaceEndPopUp>()); }
    void ShowRewards(const economy::Payouts& payouts, std::function<void()> take,
                     std::function<void()> closed) override {
        Get<RaceRewardsPopUp>().ShowPopUp(payouts, std::move(take), std::move(closed));
    }

    void Grant(const economy::Payouts& payouts, const std::string& placement) override {
        economy::Rewards().HandlePayouts(payouts, placement);
    }
    void Present(const economy::Payouts& payouts, std::function<void()> onPresented) override {
        Get<economy::CurrencyPopUp>().Show(payouts.front(), [onPresented = std::move(onPresented)] {
            // A player who has closed the window meanwhile has turned to something else.
            if (Get<RaceHubPopUp>().IsOpen()) onPresented();
        });
    }

  private:
    /// The player may already have closed the pop-up.
    static void Hide(frame::PopUp& popUp) {
        if (popUp.IsOpen()) popUp.HidePopUp();
    }
    const live::UniqueEventWrapper& _event;
    const RaceSkinSkinData& _skin;
    frame::SavedBoolWrapper _isEventInfoPopUpShowed{"race_event_is_event_info_popup_showed"};
};

}  // namespace

RaceEventWrapper::RaceEventWrapper(live::EventRow row, live::LevelGetter level)
    : UniqueEventWrapper(std::move(row), std::move(level)) {
    const auto races = config::GetConfig<RaceConfigCollection>();
    const RaceConfig* race = races->GetByIdOrDefault(UniqueId());
    _raceConfig = live::AsStarted(Id(), "race", race ? *race : RaceConfig());
}

bool RaceEventWrapper::IsCanCreateView() const {
    return !_raceConfig.Tours.empty();
}

RaceEventWrapper::Race& RaceEventWrapper::GetRace() {
    if (_race) return *_race;
    const RaceSkinSkinData& skin = GetRaceSkin(_raceConfig.SkinId);
    _race.reset(
        new Race{skin,
                 {_raceConfig.Tours, _raceConfig.DropCount, *config::GetConfig<BotConfigCollection>()},
                 std::make_unique<RacePopUps>(*this, skin)});
    auto& view = Get<RaceView>();
    view.SetSkin(_race->Skin);
    auto& coordinator =
        _race->TourCoordinator.emplace(_race->Data, int(_race->Skin.PlayerIcons.size()), view);
    auto& machine = _race->StateMachine.emplace(
        RaceStateMachine::Callbacks{[this](RaceTourStateType state) { ChangeState(state); },
                                    [this] { SendTourStarted(); }, [this] { SendTourCompleted(); },
                                    [this] { SendTourFailed(); }, [this] { return State(); }},
        _race->Data, coordinator, view, *_race->PopUps);
    machine.OnNeedForceShowView.SubscribeForever([this] {
        IsNeedShowRaceView = true;
        OnChangeState.Raise();
    });

    RestoreTour();
    machine.ChangeState(machine.TourStateType());
    return *_race;
}

/// A new event begins with a new race, unless the player still has to take a prize from the last one.
void RaceEventWrapper::RestoreTour() {
    RaceStateMachine& machine = *_race->StateMachine;
    RaceTourCoordinator& coordinator = *_race->TourCoordinator;
    const bool isOfAnotherEvent = _eventId.Value() != Id();
    const RaceTourStateType state = _race->State();
    if (state == EndEvent) {
        if (!isOfAnotherEvent && IsEnded()) return;
        machine.Restart();
        if (isOfAnotherEvent) return _race->Data.ForgetTour();
    } else if (state != ActiveTour && state != EndTour && state != Reward) {
        return;
    }
    coordinator.CreateEntities(false);
    // Only a clock that was ahead has ended a tour that still goes on.
    if (!isOfAnotherEvent && !coordinator.IsEndRace()) machine.Resume();
    if (_race->State() == AvailableNotStarted) {
        coordinator.Clear();
        return _race->Data.ForgetTour();
    }
    if (isOfAnotherEvent && coordinator.IsEndRace() &&
        coordinator.GetEndTourResponse().State != RewardResponseState::Available) {
        coordinator.Clear();
        _race->Data.ForgetTour();
        return machine.Restart();
    }
    coordinator.InitializeRaceView(false);
}

void RaceEventWrapper::Tick() {
    Race& race = GetRace();
    race.StateMachine->TryNextState();
    const RaceTourStateType state = race.State();
    if ((state == ActiveTour || state == EndTour) && race.PopUps->IsInternet())
        race.TourCoordinator->UpdateBots();
}

void RaceEventWrapper::HandleMerge(engine::Vec2 from) {
    Race& race = GetRace();
    if (race.State() != ActiveTour || !race.Player()) return;
    race.Player()->AddScore(race.Data.PointsToAdd);
    race.Data.IncrementMergeCount();
    race.StateMachine->TryNextState();
    Gained.Raise(race.Data.PointsToAdd, from);
}

void RaceEventWrapper::ChangeState(RaceTourStateType state) {
    _eventId = Id();
    if (state == EndEvent) SetEnded();
    if (state == Break) _break.Run([this] { return WaitForBreakEnd(); });
    OnChangeState.Raise();
}

engine::Routine RaceEventWrapper::WaitForBreakEnd() {
    do co_await engine::RealSeconds(1);
    while (_race->State() == Break && !_race->StateMachine->TryNextState());
}

bool RaceEventWrapper::IsHasReward() const {
    if (!_race) return false;
    return _race->State() == Reward ||
           (_race->State() == EndTour &&
            _race->TourCoordinator->GetEndTourResponse().State == RewardResponseState::Available);
}

bool RaceEventWrapper::CalculateIsNotificationActive() const {
    if (!_race || State() == UniqueEventState::Announcement || State() == UniqueEventState::NotAvailable)
        return false;
    const RaceTourStateType state = _race->State();
    return state == AvailableNotStarted || state == EndTour || state == Reward;
}

void RaceEventWrapper::SetDuration(int seconds) {
    UniqueEventWrapper::SetDuration(seconds);
    _eventId.Delete();
    if (_race && _race->State() == EndEvent) _race->StateMachine->ChangeState(AvailableNotStarted);
}

// --- Analytics ---

namespace {

services::AdditionalData Result(const RaceEventWrapper::Race& race) {
    const double now = frame::TimeUtils::Now();
    return {services::EconomyAdditionalDataParameter()
                .AppendMetaCurrencyBalance()
                .AppendGemBalance()
                .AppendGemSpent(),
            services::MergeAdditionalDataParameter().AppendMergeCount(race.Data.MergeCount()),
            services::GameplayAdditionalDataParameter()
                .AppendReachedScore(race.Player()->Position)
                .AppendTimeInLevel(int(now - race.Data.StartTour().Date()))
                .AppendTimeLeft(int(race.Data.EndTour().Date() - now))};
}

}  // namespace

std::string RaceEventWrapper::GetAnalyticMissionName() const {
    return "race_" + GetEventStateStartTime(UniqueEventState::Available).ToString('-');
}

void RaceEventWrapper::SendTourStarted() {
    const RaceDataWrapper& data = _race->Data;
    services::Analytics().SendLiveOpsStarted(
        GetAnalyticMissionName(), data.LeagueIndex() + 1, data.AttemptValue(),
        {services::EconomyAdditionalDataParameter().AppendMetaCurrencyBalance().AppendGemBalance()});
}

void RaceEventWrapper::SendTourCompleted() {
    const RaceDataWrapper& data = _race->Data;
    const int stage = data.LeagueIndex() + 1;
    Service<frame::IGlobalActionsService>().ReachHorseRaceStage(stage);
    std::optional<platform::Reward> reward;
    const auto& rewards = data.CurrentTour().Rewards;
    if (const int place = _race->Player()->Position; place >= 1 && place <= int(rewards.size())) {
        const auto& won = rewards[size_t(place) - 1].Rewards;
        reward = {economy::CurrencyPlacements::RaceTakeRewards,
                  economy::Rewards().GetProductForAnalytic({won.begin(), won.end()})};
    }
    services::Analytics().SendLiveOpsCompleted(GetAnalyticMissionName(), stage, data.AttemptValue(),
                                               reward ? &*reward : nullptr, Result(*_race));
}

void RaceEventWrapper::SendTourFailed() {
    RaceDataWrapper& data = _race->Data;
    services::Analytics().SendLiveOpsFailed(GetAnalyticMissionName(), data.LeagueIndex() + 1,
                                            data.AttemptValue(), Result(*_race));
    data.IncrementAttemptCount();
}

}  // namespace events
