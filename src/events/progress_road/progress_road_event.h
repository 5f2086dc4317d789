#pragma once

#include <functional>
#include <memory>

#include "events/progress_road/progress_road_model.h"
#include "live/event_kind.h"
#include "live/event_pop_ups.h"
#include "live/event_presenter.h"

namespace events {

/// A road of books against the clock, stage by stage. A stage that is not finished in time ends it. One that
/// was is paid, even if the player doesn't come for the reward.
class ProgressRoadEventWrapper : public live::UniqueEventWrapper,
                                 public std::enable_shared_from_this<ProgressRoadEventWrapper> {
  public:
    ProgressRoadEventWrapper(live::EventRow row, live::LevelGetter level);

    engine::Signal<> OnRewardClaim;

    /// Begins the road at the first call, stores that its stage was won, and ends the event after the last
    /// one. Call it whenever time has passed or a book was finished.
    void UpdateRoad();
    /// The present road. Null before it has begun, and while it can't be played.
    ProgressRoadModel* Road() const;
    /// The time that is left for the stage; for a player who began late the event itself ends it. None when
    /// there is no road.
    std::optional<TimeSave> StageEndTime() const;
    bool IsStageExpired() const;
    bool IsStageInProgress() const;
    /// Takes the stage's reward, which flies from this place.
    bool Interact(engine::Vec2 position);
    /// Once the stage's time is over: pays it if it was won before, and the board shows the reward.
    bool TryPayWonStage();

    /// Opens the road. With a play button, as in the menu, it leads to the board.
    bool ShowProgressRoad(bool withPlayButton);
    static void EnterCoreState();

    // Whether one of the pop-ups below should open by itself.
    bool IsPopUpDue() const;
    void ShowDuePopUp();
    void ShowComingSoonPopUp();
    /// Tells the player that the stage's time is over, and with it the event.
    void ShowStageFailPopUp();
    void HidePopUps();
    void UpdateTimeText(const std::string& text) { _popUps.UpdateTimeTextInPopUps(text); }

    /// Never available to players for whom there is no road.
    live::UniqueEventState State() const override;
    bool IsCanCreateView() const override { return State() != live::UniqueEventState::NotAvailable; }
    bool IsCanSetStarted() const override { return State() == live::UniqueEventState::Available; }
    bool IsHasReward() const override;
    bool CalculateIsNotificationActive() const override { return IsHasReward(); }
    void SetDuration(int seconds) override;
    void GiveUnfinished() override;
    void Dispose() override { _bookCompleted.Disconnect(); }

  private:
    bool IsStagePlayable() const;
    void LoadRoad();
    /// Stores the stage's reward as claimed and goes on to the next stage, or ends the event. The caller
    /// pays.
    std::optional<economy::IAPPayout> ClaimReward();
    std::unique_ptr<ProgressRoadModel> _road;
    engine::Connection _bookCompleted;
    live::EventPopUps _popUps;
    frame::LastTime _lastStartedPopUp{"progress_road_event_last_time_show_start_popup"};
    frame::LastTime _lastComingSoonPopUp{"progress_road_event_last_time_show_coming_soon_popup"};
};

/// Tells that the time was too short.
class ProgressRoadFailPopUp : public ui::WindowPopUp {
  public:
    void Build() override;
};

/// Explains the road.
class ProgressRoadInfoPopUp : public live::FadeOutInfoPopUp {
  public:
    void Build() override;
};

live::EventKind ProgressRoadKind();

}  // namespace events
