#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "events/progress_road/progress_road_config.h"
#include "frame/saved.h"
#include "frame/time_save.h"

namespace content {
class ILevelConfigsContainer;
}

namespace events {

using frame::TimeSave;

/// What the game remembers of the road. Its times are ticks: see SerializableDateTime.
struct ProgressRoadSaveData {
    std::string _eventId;
    int _configId = 0;
    int64_t _lastShowTicks = 0;
    bool _isRewardClaimed = false;
    int _completedStages = 0;
    int _miniPresentedCount = 0;
    int64_t _stageStartTicks = 0;  ///< 0 before the first stage.
    std::vector<std::string> _selectedCoreIds;
    std::vector<std::string> _presentedStickerBookIds;
    std::optional<ProgressRoadStageData> _stage;  ///< As it was when it began. None in older records.
    bool _isStageWon = false;                     ///< Its books were finished in time.
    RECORD(_eventId, _configId, _lastShowTicks, _isRewardClaimed, _completedStages, _miniPresentedCount,
           _stageStartTicks, _selectedCoreIds, _presentedStickerBookIds, _stage, _isStageWon)
};

enum class ProgressRoadCellState { Locked, Available, Completed };

struct ProgressRoadCellData {
    int Number = 0;
    std::string StickerBookId;
    std::string PreviewId;  ///< The book whose pictures and name are shown.
    std::string LevelName;
    ProgressRoadCellState State = ProgressRoadCellState::Locked;
};

/// The rules of a road of books, stage by stage. The player finishes the books as always; the road only
/// checks whether they are finished, and pays each stage that was finished in time.
class ProgressRoadModel {
  public:
    static constexpr char SaveKey[] = "progress_road_save";

    /// Goes on with the event's road or begins it.
    ProgressRoadModel(const std::string& eventId, std::shared_ptr<const ProgressRoadEventConfig> config,
                      const content::ILevelConfigsContainer& levels, const TimeSave& now);
    /// False when there is no road for this player.
    bool HasStages() const { return _info && !_info->Stages.empty(); }
    static void ClearSaves() { frame::SavedStringWrapper(SaveKey).Delete(); }

    // The stage.
    TimeSave StageStart() const;
    TimeSave StageEndTime() const;
    int StageNumber() const { return std::min(_data._completedStages + 1, StageCount()); }
    /// 0 once the settings have no road any more. What was won before is paid all the same.
    int StageCount() const { return _info ? int(_info->Stages.size()) : 0; }
    const economy::IAPPayout& GetFinalReward() const { return _data._stage->Reward; }
    bool IsEventComplete() const { return _data._isRewardClaimed && _data._completedStages >= StageCount(); }

    // Its books.
    int CellCount() const { return int(_data._selectedCoreIds.size()); }
    int CompletedCount() const;
    bool IsComplete() const { return CompletedCount() == CellCount(); }
    ProgressRoadCellData GetCell(int index) const;

    /// Call it whenever a book may have been finished: a stage that is complete by then is won, and its
    /// reward waits for the player even after its end.
    void NoticeWin(const TimeSave& now);
    bool IsStageWon() const { return _data._isStageWon; }
    bool HasReward(const TimeSave& now) const;
    bool IsRewardClaimed() const { return _data._isRewardClaimed; }
    /// Stores the reward as claimed, together with the beginning of the next stage. The caller pays it. None
    /// for a stage that wasn't finished in time.
    std::optional<economy::IAPPayout> TryClaimReward(const TimeSave& now);

    // Whether the player has already seen this book celebrated.
    bool IsPresentationAcknowledged(const std::string& stickerBookId) const;
    void AcknowledgePresentation(const std::string& stickerBookId);
    int MiniPresentedCount() const { return _data._miniPresentedCount; }
    void AcknowledgeMiniPresentation();
    void RecordShow(const TimeSave& now);

  private:
    /// In the present settings.
    const ProgressRoadStageData& NextStage() const;
    /// Chooses the books, unless that was done already.
    void StartStage(std::vector<std::string> ids, const TimeSave& now);
    /// A new catalogue may bring books that the board opens before those of the stage that weren't begun.
    /// They take their place, or the stage couldn't be finished in time.
    void FollowBoard();
    /// Nobody can finish a book that was withdrawn, so that counts, too.
    bool IsBookComplete(const std::string& id) const;
    /// The book whose pictures it has.
    std::string PreviewOf(const std::string& id) const;
    void Save() { _save.SetValue(_data); }

    std::shared_ptr<const ProgressRoadEventConfig> _config;
    const content::ILevelConfigsContainer& _levels;
    const ProgressRoadInfo* _info = nullptr;
    frame::SavedRecord<ProgressRoadSaveData> _save{SaveKey};
    ProgressRoadSaveData _data;
};

/// The next main books in the order in which the board opens them. After the last book the list continues
/// with its repetitions.
std::vector<std::string> SelectRoadBooks(const content::ILevelConfigsContainer& levels, int count);

}  // namespace events
