#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "events/race/race_config.h"
#include "events/race/racers.h"

namespace events {

enum class TourPanelType { ActiveTour, Lose, Win };

struct RaceViewEntitiesInitializingData {
    int Id = 0;
    std::shared_ptr<const IRacerProgress> RacerProgress;
    std::string Name;
    int IconId = 0;
};

/// The data of a tour for the race screen.
struct RaceViewInitializingData {
    std::string TourName;
    int TargetScore = 0;
    std::shared_ptr<const IRacerProgress> RacerProgress;  ///< The player's.
    frame::TimeSave EndTourTime;
    std::vector<RaceEventReward> Rewards;
    std::vector<RaceViewEntitiesInitializingData> EntitiesData;
};

struct RaceViewEntitiesUpdatableData {
    int Id = 0;
    std::shared_ptr<const IRacerProgress> RacerProgress;
    bool IsPrizePosition = false;
};

struct RaceViewUpdatableData {
    int TargetScore = 0;
    std::shared_ptr<const IRacerProgress> RacerProgress;  ///< The player's.
    std::vector<RaceViewEntitiesUpdatableData> EntitiesData;
};

/// The race screen, as far as the rules use it.
class IRaceView {
  public:
    virtual ~IRaceView() = default;
    /// The first is for a tour that has just begun, the second for one that goes on after a restart.
    virtual void InitializeNewRace(const RaceViewInitializingData& data) = 0;
    virtual void InitializeRace(const RaceViewInitializingData& data) = 0;
    /// Called after every change of a score, whether the screen is open or not.
    virtual void UpdateView(const RaceViewUpdatableData& data, TourPanelType newType) = 0;

    virtual void ShowPopUp(TourPanelType newType) = 0;
    virtual void HidePopUp() = 0;
    virtual bool IsOpen() const = 0;
    /// The player has seen how the tour ended.
    engine::Signal<> OnEndRace;
};

}  // namespace events
