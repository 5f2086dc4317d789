/*
 * Runs a race through its stored states, from offer to tour, result, reward and break, until the
 * live event ends. ChangeState stores a state and enters it, and entering asks TryNextState
 * whether to go on at once, so one call can pass through several states. OpenView shows the window
 * that fits the state, and the windows' callbacks come back through WhileAlive to move the cycle
 * on. Times and league live in the data wrapper, while the coordinator holds the racers and judges
 * the result.
 */
#include "events/race/race_state_machine.h"

#include <algorithm>

#include "economy/currency/currency_storage.h"
#include "frame/time_utils.h"

namespace events {

using enum RaceTourStateType;
using frame::UniqueEventState;

namespace {

// SecondsToNow is negative for a time still to come, so the sign is turned: -90 shows 90 seconds
// left, and a time in the past shows 0.
std::string TimeTo(const frame::TimeSave& time) {
    return frame::TimeUtils::DisplayTimeWithSymbols(std::max(-time.SecondsToNow(), 0.0));
}

}  // namespace

RaceStateMachine::RaceStateMachine(Callbacks callbacks, RaceDataWrapper& dataWrapper,
                                   RaceTourCoordinator& tourCoordinator, IRaceView& raceView,
                                   IRacePopUps& popUps)
    : _callbacks(std::move(callbacks)),
      _dataWrapper(dataWrapper),
      _tourCoordinator(tourCoordinator),
      _raceView(raceView),
      _popUps(popUps) {}

// A stored number outside the enum reads as AvailableNotStarted, so the switches below meet known
// states.
RaceTourStateType RaceStateMachine::TourStateType() const {
    const RaceTourStateType state = _tourState;
    return state >= AvailableNotStarted && state <= EndEvent ? state : AvailableNotStarted;
}

// The state is stored before the callback and Enter run, so both see the new one. Enter can call
// ChangeState again; after a call the state may differ from stateType, and callers must read it
// anew.
void RaceStateMachine::ChangeState(RaceTourStateType stateType) {
    _tourState = stateType;
    _endRace.Disconnect();
    _callbacks.OnChangeState(stateType);
    Enter();
}

void RaceStateMachine::Enter() {
    // Only a tour that stays in EndTour needs more: it listens for the end of the result screen,
    // hides the race screen and asks for the view to be shown.
    if (TryNextState() || TourStateType() != EndTour) return;
    _endRace = _raceView.OnEndRace.Subscribe([this] { EndRace(); });
    _raceView.HidePopUp();
    OnNeedForceShowView.Raise();
}

bool RaceStateMachine::TryNextState() {
    switch (TourStateType()) {
        case AvailableNotStarted:
            return TryEndEvent(true);
        case ActiveTour:
            // The tour runs to its own end, even when the event ends earlier.
            if (!_tourCoordinator.IsEndRace()) return false;
            // The bots catch up first, so that the final places rest on their latest scores.
            // UpdateBots skips repeated calls within one second, hence the separate sort.
            _tourCoordinator.UpdateBots();
            _tourCoordinator.SortEntities();
            ChangeState(EndTour);
            return true;
        case Break:
            if (TryEndEvent(true)) return true;
            // Negative means that the break is still running.
            if (_dataWrapper.EndBreak().SecondsToNow() < 0) return false;
            ChangeState(AvailableNotStarted);
            return true;
        // Ending is not enough here: the event must be NotAvailable and no prize may be waiting.
        case EndTour:
        case Reward:
            // The player can still take the prize when the next race begins.
            return _callbacks.UniqueEventState() == UniqueEventState::NotAvailable &&
                   _tourCoordinator.GetEndTourResponse().State != RewardResponseState::Available &&
                   TryEndEvent(false);
        case EndEvent:
            break;
    }
    return false;
}

// With isEndingEnough, Ending closes the cycle just as NotAvailable does. This stops new tours
// early, while a finished one can still be settled.
bool RaceStateMachine::TryEndEvent(bool isEndingEnough) {
    const UniqueEventState state = _callbacks.UniqueEventState();
    if (state != UniqueEventState::NotAvailable && !(isEndingEnough && state == UniqueEventState::Ending))
        return false;
    _popUps.HideHub();
    if (TourStateType() == EndTour) {
        _popUps.HideEndNotice();
        if (_raceView.IsOpen()) _raceView.HidePopUp();
    }
    ChangeState(EndEvent);
    return true;
}

void RaceStateMachine::OpenView() {
    _popUps.IsInternet() ? OpenViewNoInternetCheck() : _popUps.ShowNoInternet();
}

void RaceStateMachine::OpenViewNoInternetCheck() {
    switch (TourStateType()) {
        case AvailableNotStarted: {
            // The hub gets the address of the first reward, or null when the start has none, since
            // front() needs a filled list.
            const auto& tour = _dataWrapper.CurrentTour();
            const auto& rewards = tour.RewardsForStartTour;
            return _popUps.ShowHub(tour.TourName, rewards.empty() ? nullptr : &rewards.front(),
                                   WhileAlive([this] { StartRace(); }));
        }
        case ActiveTour:
            return _raceView.ShowPopUp(TourPanelType::ActiveTour);
        case EndTour:
            if (_raceView.IsOpen()) return;
            return _popUps.ShowEndNotice(_dataWrapper.CurrentTour().TourName,
                                         WhileAlive([this] { ShowResult(); }));
        case Reward:
            return ShowReward();
        case Break:
        case EndEvent:
            return;
    }
}

std::string RaceStateMachine::GetTimeText() const {
    switch (TourStateType()) {
        case AvailableNotStarted:
            return "START";
        case ActiveTour:
            return TimeTo(_dataWrapper.EndTour());
        case Break:
            return TimeTo(_dataWrapper.EndBreak());
        case EndTour:
            return "FINISHED";
        case Reward:
            return "Rewards";
        case EndEvent:
            break;
    }
    return "Event Ending";
}

// --- Starting ---

void RaceStateMachine::StartRace() {
    if (!_popUps.IsInternet()) {
        _popUps.HideHub();
        return _popUps.ShowNoInternet();
    }
    // The event may have ended while the window was open.
    if (TryNextState() || TourStateType() != AvailableNotStarted) return;
    const auto& rewards = _dataWrapper.CurrentTour().RewardsForStartTour;
    // Granted before its flight is shown, so closing the window during the flight does not cost
    // the reward.
    if (!rewards.empty()) _popUps.Grant({rewards.front()}, economy::CurrencyPlacements::RaceTakeRewards);
    StartTour();
    _callbacks.OnTourStarted();
    auto prepare = [this] {
        _popUps.HideHub();
        _popUps.ShowInfo(WhileAlive([this] { SearchPlayers(); }));
    };
    rewards.empty() ? prepare() : _popUps.Present({rewards.front()}, WhileAlive(prepare));
}

// The times must be set before the racers are created, and the racers before the view is filled
// from them. ChangeState comes last, because entering ActiveTour at once tests the times and
// scores for an end. A second call, after the search, replaces the times and racers of the first.
void RaceStateMachine::StartTour() {
    _dataWrapper.SetStartNowTime();
    _tourCoordinator.CreateEntities(true);
    _tourCoordinator.InitializeRaceView(true);
    ChangeState(ActiveTour);
}

void RaceStateMachine::SearchPlayers() {
    _popUps.ShowSearch(WhileAlive([this] {
        // The player may have read the rules until the tour was over.
        if (TourStateType() != ActiveTour) return;
        // The clock starts when the rivals have been found.
        StartTour();
        _raceView.ShowPopUp(TourPanelType::ActiveTour);
    }));
}

// --- The end of a tour ---

void RaceStateMachine::ShowResult() {
    if (!_popUps.IsInternet()) {
        _popUps.HideEndNotice();
        return _popUps.ShowNoInternet();
    }
    const bool isWon = _tourCoordinator.GetEndTourResponse().State == RewardResponseState::Available;
    _raceView.ShowPopUp(isWon ? TourPanelType::Win : TourPanelType::Lose);
}

// Reward is stored before OpenView, so without internet the prize stays there to be opened later.
// If the event ends on this change, OpenView finds EndEvent and opens no race window.
void RaceStateMachine::EndRace() {
    _popUps.HideEndNotice();
    _raceView.HidePopUp();
    ChangeState(Reward);
    OpenView();
}

void RaceStateMachine::ShowReward() {
    const EndTourResponse response = _tourCoordinator.GetEndTourResponse();
    const int position = response.PlayerPosition;
    if (response.State != RewardResponseState::Available) {
        LeaveTour(position);
        return OfferNextTour();
    }
    economy::Payouts payouts;
    // A tour draws the same amounts at each showing: who closes the game can't draw again.
    engine::Random random(uint64_t(_dataWrapper.StartTour().Date()));
    // Copied, so that drawing an amount leaves the tour's config as it is.
    for (economy::IAPPayoutChest payout : response.Reward->Rewards) {
        if (payout.MaxDrop > 0) payout.CalculateAmount(random);
        payouts.push_back(payout);
    }
    _popUps.ShowRewards(payouts, WhileAlive([this, payouts, position] { TakeRewards(payouts, position); }),
                        WhileAlive([this] { OfferNextTour(); }));
}

void RaceStateMachine::TakeRewards(const economy::Payouts& payouts, int position) {
    // LeaveTour moves on from Reward, so a second call grants nothing.
    if (TourStateType() != Reward) return;
    _popUps.Grant(payouts, economy::CurrencyPlacements::RaceTakeRewards);
    LeaveTour(position);
}

void RaceStateMachine::LeaveTour(int position) {
    const RaceOneTourConfig& tour = _dataWrapper.CurrentTour();
    const auto& breaks = tour.BreakAfterSeconds;
    // The last entry serves all later places: with three breaks, place 1 takes index 0 and place 5
    // takes index 2. An empty list gives index 0, which is then not used.
    const int index = std::clamp(position - 1, 0, std::max(int(breaks.size()) - 1, 0));
    const int seconds = breaks.empty() ? 0 : breaks[size_t(index)];
    _dataWrapper.SetEndBreak(frame::TimeUtils::NowTime().AddSeconds(seconds));
    // Comes before the tour is forgotten, because in Reward it asks for the tour's result.
    if (TryNextState()) return;
    position <= int(tour.Rewards.size()) ? _callbacks.OnWin() : _callbacks.OnLose();
    // Smaller is better: with a limit of 2, places 1 and 2 move up and place 3 does not.
    if (position <= tour.PlayerPlaceForNextLeague) _dataWrapper.IncrementLeagueIndex();
    _tourCoordinator.Clear();
    _dataWrapper.ForgetTour();
    // A break of 0 seconds is left out, and the next tour is on offer at once.
    ChangeState(seconds > 0 ? Break : AvailableNotStarted);
}

// During a break or after the event's end, nothing opens.
void RaceStateMachine::OfferNextTour() {
    if (TourStateType() == AvailableNotStarted) OpenView();
}

}  // namespace events
