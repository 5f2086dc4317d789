#pragma once

#include <memory>
#include <optional>

#include "events/race/race_skin.h"
#include "events/race/race_state_machine.h"
#include "frame/safe_routine_runner.h"
#include "live/event_kind.h"

namespace events {

/// The race as a live event. The player's progress is stored once for the whole game, so a new race begins in
/// the league that the player has reached in the last one.
class RaceEventWrapper : public live::UniqueEventWrapper {
  public:
    RaceEventWrapper(live::EventRow row, live::LevelGetter level);

    /// True: the next board opens the race by itself.
    bool IsNeedShowRaceView = false;
    /// The tour has another state: all views update themselves.
    engine::Signal<> OnChangeState;

    /// The race that the views show; made for the first view. Needs IsCanCreateView.
    struct Race;
    Race& GetRace();

    /// Called once a second by a view.
    void Tick();
    /// A merge brings points while a tour is on.
    void HandleMerge(engine::Vec2 from) override;

    /// False for a race without tours, which can't be run.
    bool IsCanCreateView() const override;
    bool IsHasReward() const override;
    bool CalculateIsNotificationActive() const override;
    /// Also restarts a race that had ended.
    void SetDuration(int seconds) override;

  private:
    void ChangeState(RaceTourStateType state);
    /// The views are hidden during a break, so this routine waits for its end.
    engine::Routine WaitForBreakEnd();
    std::string GetAnalyticMissionName() const;
    void SendTourStarted();
    void SendTourCompleted();
    void SendTourFailed();

    RaceConfig _raceConfig;
    std::unique_ptr<Race> _race;
    frame::SafeRoutineRunner _break;
    void RestoreTour();
    /// The event to which the race's stored state belongs.
    frame::SavedStringWrapper _eventId{"race_ended_event_id"};
};

struct RaceEventWrapper::Race {
    const RaceSkinSkinData& Skin;
    RaceDataWrapper Data;
    std::unique_ptr<IRacePopUps> PopUps;
    std::optional<RaceTourCoordinator> TourCoordinator;
    std::optional<RaceStateMachine> StateMachine;

    const std::shared_ptr<RacePlayer>& Player() const { return TourCoordinator->RacePlayer(); }
    RaceTourStateType State() const { return StateMachine->TourStateType(); }
};

live::EventKind RaceKind();

}  // namespace events
