#pragma once

#include "events/race/race_state_machine.h"
#include "frame/clock.h"

namespace events {

/// A race screen that only remembers the calls.
struct FakeRaceView : IRaceView {
    void InitializeNewRace(const RaceViewInitializingData& data) override { initialized = data; }
    void InitializeRace(const RaceViewInitializingData& data) override { initialized = data; }
    void UpdateView(const RaceViewUpdatableData& data, TourPanelType newType) override {
        updated = data;
        type = newType;
        ++updates;
    }
    void ShowPopUp(TourPanelType newType) override {
        isOpen = true;
        type = newType;
    }
    void HidePopUp() override { isOpen = false; }
    bool IsOpen() const override { return isOpen; }

    RaceViewInitializingData initialized;
    RaceViewUpdatableData updated;
    TourPanelType type = TourPanelType::ActiveTour;
    int updates = 0;
    bool isOpen = false;
};

constexpr int IconsCount = 12;

/// Tours of a race with a clock that only the test moves.
class RaceTest : public frame::ClockTest {
  protected:
    static RaceOneTourConfig Tour(int target, int prizes) {
        RaceOneTourConfig tour;
        tour.TourName = "Sprint";
        tour.TargetScore = target;
        tour.DurationSeconds = 3600;
        tour.BreakAfterSeconds = {3600, 1800, 0};
        tour.Rewards.resize(size_t(prizes));
        for (int i = 0; i < prizes; ++i)
            tour.Rewards[size_t(i)].Rewards = {economy::IAPPayoutChest{{{{}, 10 - i}}}};
        return tour;
    }
    /// Scores a point each ten seconds without ever resting, up to twice the player's score.
    static NormalBotSettings Runner(int count) {
        return {count, 1000, BotState::Active, {0, 0}, {2, 2}, {60, 60}, {1e6f, 1e6f}, {10, 10}};
    }

    engine::Random random{7};
    FakeRaceView view;
};

}  // namespace events
