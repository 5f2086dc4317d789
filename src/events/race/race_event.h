#pragma once

#include <memory>
#include <optional>

#include "engine/routine.h"
#include "events/race/race_skin.h"
#include "events/race/race_state_machine.h"
#include "live/events_system.h"

namespace events {

/// The race as a live event. The race itself is stored once for the whole game, so a race that begins finds
/// the player in the league where the last one was left.
class RaceEventWrapper : public live::UniqueEventWrapper {
  public:
    RaceEventWrapper(live::EventRow row, live::LevelGetter level);
    ~RaceEventWrapper() override;

    /// The next board shows the race by itself.
    bool IsNeedShowRaceView = false;
    /// Another state of the tour: the views look at it anew.
    engine::Signal<> OnChangeState;

    /// What the views show and use; made at the first view, which needs IsCanCreateView.
    struct Race;
    Race& GetRace();

    /// Once a second, by whichever view there is.
    void Tick();
    /// It brings points while a tour is on.
    void HandleMerge(engine::Vec2 from) override;

    /// False for a race that can't be run: one without tours.
    bool IsCanCreateView() const override;
    bool CalculateIsNotificationActive() const override;
    /// Also a race that had ended.
    void SetDuration(int seconds) override;

  private:
    void ChangeState(RaceTourStateType state);
    /// Views are hidden meanwhile, so none of them tells when it is over.
    engine::Routine WaitForBreakEnd();
    std::string GetAnalyticMissionName() const;
    void SendTourStarted();
    void SendTourCompleted();
    void SendTourFailed();

    RaceConfig _raceConfig;
    std::unique_ptr<Race> _race;
    engine::RoutineHandle _break;
    void RestoreTour();
    /// The event in which the race came to its stored state.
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
