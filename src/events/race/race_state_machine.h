#pragma once

#include <functional>
#include <string>

#include "economy/iap_payout.h"
#include "events/race/race_tour_coordinator.h"
#include "frame/unique_events.h"

namespace events {

/// Stored.
enum class RaceTourStateType { AvailableNotStarted, ActiveTour, Break, EndTour, Reward, EndEvent };

/// The windows, rewards and connection test that the race's rules need.
class IRacePopUps {
  public:
    virtual ~IRacePopUps() = default;
    virtual bool IsInternet() const = 0;
    virtual void ShowNoInternet() = 0;

    /// The window that starts a tour; without a reward it shows none.
    virtual void ShowHub(const std::string& title, const economy::IAPPayout* rewardForStart,
                         std::function<void()> onStartRace) = 0;
    virtual void HideHub() = 0;
    /// Explains the rules, once in a player's life. Calls back when the window is closed, or at once without
    /// one.
    virtual void ShowInfo(std::function<void()> onClosed) = 0;
    virtual void ShowSearch(std::function<void()> onFound) = 0;
    virtual void ShowEndNotice(const std::string& tourName, std::function<void()> onNext) = 0;
    virtual void HideEndNotice() = 0;
    /// `take` grants the rewards; `closed` is called when the player has seen everything.
    virtual void ShowRewards(const economy::Payouts& payouts, std::function<void()> take,
                             std::function<void()> closed) = 0;

    virtual void Grant(const economy::Payouts& payouts, const std::string& placement) = 0;
    /// Shows granted rewards. Calls back when all have landed, unless the hub was closed meanwhile.
    virtual void Present(const economy::Payouts& payouts, std::function<void()> onPresented) = 0;
};

/// The cycle of tours: start, race, result, reward, break, and the next tour, until the live event ends. The
/// state is stored, so the cycle goes on after a restart where it was.
class RaceStateMachine {
  public:
    struct Callbacks {
        std::function<void(RaceTourStateType)> OnChangeState;
        std::function<void()> OnTourStarted, OnWin, OnLose;
        std::function<frame::UniqueEventState()> UniqueEventState;
    };
    RaceStateMachine(Callbacks callbacks, RaceDataWrapper& dataWrapper, RaceTourCoordinator& tourCoordinator,
                     IRaceView& raceView, IRacePopUps& popUps);

    /// A tour has ended: open the view as soon as the player is at the board and nothing lies over it.
    engine::Signal<> OnNeedForceShowView;

    RaceTourStateType TourStateType() const;
    /// Forgets the stored state when it belonged to another event. Call it before the state is entered.
    void Restart() { _tourState.Delete(); }
    /// Goes on with the stored tour.
    void Resume() { _tourState = RaceTourStateType::ActiveTour; }
    /// Enters a state, even if it is already the present one. Entering may lead on to another state at once.
    void ChangeState(RaceTourStateType stateType);
    /// Enters the next state if it is time for that; returns whether it was.
    bool TryNextState();
    /// Opens the window of the present state, or without internet the notice about that.
    void OpenView();
    void OpenViewNoInternetCheck();
    std::string GetTimeText() const;

  private:
    /// Wraps a window's callback, since windows may outlive the race.
    template <class Call>
    auto WhileAlive(Call call) const {
        return [life = std::weak_ptr<const bool>(_life), call = std::move(call)](auto&&... arguments) {
            if (!life.expired()) call(arguments...);
        };
    }
    void Enter();
    bool TryEndEvent(bool isEndingEnough);
    void StartTour();
    void StartRace();
    void SearchPlayers();
    void ShowResult();
    void EndRace();
    void ShowReward();
    void TakeRewards(const economy::Payouts& payouts, int position);
    void LeaveTour(int position);
    void OfferNextTour();

    Callbacks _callbacks;
    RaceDataWrapper& _dataWrapper;
    RaceTourCoordinator& _tourCoordinator;
    IRaceView& _raceView;
    IRacePopUps& _popUps;
    frame::Saved<RaceTourStateType> _tourState{"race_tour_state_index"};
    engine::Connection _endRace;
    std::shared_ptr<const bool> _life = std::make_shared<const bool>(true);
};

}  // namespace events
