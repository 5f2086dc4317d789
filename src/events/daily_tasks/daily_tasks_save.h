#pragma once

#include <string>
#include <vector>

#include "economy/iap_payout.h"
#include "engine/signal.h"
#include "frame/saved.h"
#include "frame/time_save.h"

namespace events {

struct DailyTaskState {
    int TaskId = 0;
    int Progress = 0;  ///< Never falls and never exceeds the target.
    bool IsClaimed = false;
    int Target = 0;  ///< That of the moment when the task was dealt. 0 in older records.
    // What the task is worth, kept for the end of the week: by then the settings may not have it any more.
    int ProgressPoints = 0;
    economy::IAPPayout Reward;
    RECORD(TaskId, Progress, IsClaimed, Target, ProgressPoints, Reward)
};

struct DailyTasksDaySaveData {
    int DayIndex = 0;
    std::vector<DailyTaskState> Tasks;
    RECORD(DayIndex, Tasks)
};

struct DailyTasksDifficultyProgress {
    int DifficultyId = 0;
    int LastResult = -1;  ///< 0 low, 1 medium, 2 high.
    int ResultStreak = 0;
    RECORD(DifficultyId, LastResult, ResultStreak)
};

/// The week in play.
struct DailyTasksSaveData {
    std::string EventId;
    int ConfigurationId = 0;
    bool IsEventStartPayoutGranted = false;
    frame::TimeSaveObject CycleStartedAt;  ///< None before the first week.
    frame::TimeSaveObject LastLoginAt;
    int ProgressPoints = 0;
    std::vector<DailyTasksDaySaveData> Days;
    DailyTasksDifficultyProgress DifficultyProgress;
    /// The mark of the last paid reward on the week's bar. It is stored, since settings may move the marks or
    /// change their number. -1: all rewards within the points' reach are paid.
    float PaidPercentage = -1;
    int FirstDay = 0;  ///< The day on which the week was dealt; 0 is Monday.
    RECORD(EventId, ConfigurationId, IsEventStartPayoutGranted, CycleStartedAt, LastLoginAt, ProgressPoints,
           Days, DifficultyProgress, PaidPercentage, FirstDay)
};

/// Stores the week, and how often the finger has pointed at a task.
class DailyTasksRepository {
  public:
    static constexpr char SaveKey[] = "daily_tasks_save_data";
    static constexpr char RewardTutorSaveKey[] = "daily_tasks_reward_tutor_claims";
    static constexpr char LastPopUpShowTimeSaveKey[] = "daily_tasks_last_time_show_popup";
    static constexpr int RewardTutorClaimLimit = 5;

    /// The event's record. If there is none or it can't be read, a new one is stored at once.
    DailyTasksSaveData Load(const std::string& eventId) const;
    void Save(DailyTasksSaveData& data, const std::string& eventId) const;
    void ChangeWeek(const frame::TimeSave& from, const frame::TimeSave& to) const;

    bool CanShowRewardTutor() const { return _rewardTutorClaims < RewardTutorClaimLimit; }
    void RecordRewardTutorClaim() const {
        if (CanShowRewardTutor()) _rewardTutorClaims += 1;
    }

  private:
    frame::SavedStringWrapper _data{SaveKey};
    frame::SavedIntWrapper _rewardTutorClaims{RewardTutorSaveKey};
};

/// The present record. Important changes are stored at once, all others once a second and when the game goes
/// to the background.
class DailyTasksSaveController {
  public:
    explicit DailyTasksSaveController(std::string eventId);
    ~DailyTasksSaveController() { Flush(); }

    DailyTasksSaveData& Data() { return _data; }
    const DailyTasksSaveData& Data() const { return _data; }
    void MarkDirty() { _isDirty = true; }
    void Flush();
    /// Puts the week aside and brings back the one that begins on this day. False when there is none; then
    /// the data is fresh.
    bool ChangeWeek(const frame::TimeSave& monday);

  private:
    DailyTasksRepository _repository;
    std::string _eventId;
    DailyTasksSaveData _data;
    bool _isDirty = false;
    engine::Connection _pause;
};

}  // namespace events
