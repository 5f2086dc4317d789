/*
 * Keeps one player's way along the road in a saved record: the chosen configuration, the current
 * stage with its books and start time, and what has been won, claimed and shown. The constructor
 * restores that record or begins the first stage. After that NoticeWin marks a stage finished in
 * time, and TryClaimReward hands out its reward and starts the next one. Whether a book is
 * complete is not stored but asked from its repository each time.
 */
#include "events/progress_road/progress_road_model.h"

#include "config/shipped_only.h"
#include "content/catalogue/changed_catalogue.h"
#include "content/catalogue/level_configs_container.h"
#include "frame/moments.h"
#include "live/saved_of_run.h"

namespace events {

using content::StickerBookRepository;
using frame::SerializableDateTime;

namespace {

/// How many repetitions are searched for unfinished books.
constexpr int MostLoops = 100;

// The run is changed before the record is read, so the value returned already reflects the change.
ProgressRoadSaveData Load(const std::string& eventId) {
    live::ChangeRun(frame::SavedStringWrapper(ProgressRoadModel::SaveKey), &ProgressRoadSaveData::_eventId,
                    eventId);
    return frame::SavedRecord<ProgressRoadSaveData>(ProgressRoadModel::SaveKey).Value();
}

// The order of the configurations decides, as the first match wins. The result points into the
// config, which the model keeps alive through its shared pointer; null if no condition holds.
const ProgressRoadInfo* Choose(const ProgressRoadEventConfig& config) {
    auto found = std::ranges::find_if(config.Configurations,
                                      [](const auto& info) { return info.ExpressionCondition.IsTrue(); });
    return found == config.Configurations.end() ? nullptr : &*found;
}

}  // namespace

// Takes unfinished books first and then unfinished repetitions, loop by loop, until there are
// enough. A loop is added whole and the surplus cut off: with 4 of 7 found and 10 more added, 14
// are cut to 7. If all loops together hold too few, the list stays shorter.
std::vector<std::string> SelectRoadBooks(const content::ILevelConfigsContainer& levels, int count) {
    std::vector<std::string> selected = content::UnfinishedBooks(levels);
    for (int loop = 1; loop <= MostLoops && int(selected.size()) < count; ++loop)
        std::ranges::copy_if(
            levels.GetNextCoreLoopIds(loop), std::back_inserter(selected),
            [&levels](const auto& id) { return !levels.GetRepository(id).IsStickerBookComplete(); });
    if (int(selected.size()) > count) selected.resize(size_t(std::max(count, 0)));
    return selected;
}

ProgressRoadModel::ProgressRoadModel(const std::string& eventId,
                                     std::shared_ptr<const ProgressRoadEventConfig> config,
                                     const content::ILevelConfigsContainer& levels, const TimeSave& now)
    : _config(std::move(config)), _levels(levels), _data(Load(eventId)) {
    if (_data._eventId != eventId) {
        _data = {};
        _data._eventId = eventId;
    } else {
        // Found by its id and not by its condition, so a player keeps the configuration even if
        // the condition no longer holds.
        auto found = std::ranges::find(_config->Configurations, _data._configId, &ProgressRoadInfo::Id);
        if (found != _config->Configurations.end()) _info = &*found;
    }
    // Reached by a new event, and by an old one whose configuration has been removed.
    if (!_info) _info = Choose(*_config);
    // A player without stages leaves the saved record as it is.
    if (!HasStages()) return;
    _data._configId = _info->Id;
    // Zero ticks mean that no stage has begun. Book ids that are already in the record are used
    // for it.
    if (_data._stageStartTicks == 0)
        StartStage(std::move(_data._selectedCoreIds), now);
    else if (!config::UseShippedOnly)
        FollowBoard();
    // The stage itself is saved, so a changed config affects a player's time only from the next
    // stage on.
    if (!_data._stage) _data._stage = NextStage();
    Save();
}

const ProgressRoadStageData& ProgressRoadModel::NextStage() const {
    // After the last of three stages the completed count is 3, and the limit gives index 2 again.
    // There must be at least one stage.
    return _info->Stages[size_t(std::clamp(_data._completedStages, 0, StageCount() - 1))];
}

// Empty ids mean a fresh choice of books, and the new stage must be set first because it holds
// their number. The stored win is not reset here; TryClaimReward does that beforehand.
void ProgressRoadModel::StartStage(std::vector<std::string> ids, const TimeSave& now) {
    _data._stage = NextStage();
    _data._selectedCoreIds = ids.empty() ? SelectRoadBooks(_levels, _data._stage->Count) : std::move(ids);
    _data._presentedStickerBookIds.clear();
    _data._miniPresentedCount = 0;
    _data._isRewardClaimed = false;
    _data._stageStartTicks = SerializableDateTime(now).m_ticks;
}

// Books that were neither opened nor finished are dropped and replaced by what the board offers
// now; the others keep their order and new ones go to the end.
void ProgressRoadModel::FollowBoard() {
    auto& ids = _data._selectedCoreIds;
    // Remembered before the removal, so the stage keeps its length.
    const size_t count = ids.size();
    std::erase_if(ids, [this](const std::string& id) {
        return !StickerBookRepository(id).IsStickerBookOpened() && !IsBookComplete(id);
    });
    // As many candidates as places are enough, since at most the kept books are skipped as
    // duplicates.
    for (const std::string& id : SelectRoadBooks(_levels, int(count)))
        if (ids.size() < count && !std::ranges::count(ids, id)) ids.push_back(id);
}

TimeSave ProgressRoadModel::StageStart() const {
    return frame::ReadEnd(SerializableDateTime(_data._stageStartTicks).DateTime(),
                          "progress_road_stage_start", 0);
}

TimeSave ProgressRoadModel::StageEndTime() const {
    // Runs from the stored start, so the time also passes while the game is closed.
    return StageStart().AddSeconds(_data._stage->Seconds);
}

bool ProgressRoadModel::IsBookComplete(const std::string& id) const {
    // A withdrawn book counts as complete; otherwise a stage that holds one could never be
    // finished.
    return StickerBookRepository(id).IsStickerBookComplete() || content::IsWithdrawn(_levels, PreviewOf(id));
}

std::string ProgressRoadModel::PreviewOf(const std::string& id) const {
    // A repetition that the catalogue does not have yet looks like its original.
    return _levels.IsContains(id) ? id : id.substr(0, id.rfind(' '));
}

int ProgressRoadModel::CompletedCount() const {
    return int(
        std::ranges::count_if(_data._selectedCoreIds, [this](const auto& id) { return IsBookComplete(id); }));
}

ProgressRoadCellData ProgressRoadModel::GetCell(int index) const {
    // The cell's number starts at 1, the index at 0; an index out of range throws.
    ProgressRoadCellData cell{index + 1, _data._selectedCoreIds.at(size_t(index))};
    const bool isOpened = StickerBookRepository(cell.StickerBookId).IsStickerBookOpened();
    using enum ProgressRoadCellState;
    // Completion is tested first, because a withdrawn book may never have been opened.
    cell.State = IsBookComplete(cell.StickerBookId) ? Completed : isOpened ? Available : Locked;
    cell.PreviewId = PreviewOf(cell.StickerBookId);
    if (const auto info = _levels.GetInfo(cell.PreviewId)) cell.LevelName = info->LevelName;
    return cell;
}

void ProgressRoadModel::NoticeWin(const TimeSave& now) {
    // Without a stored win HasReward demands that the time still runs, so a late finish is never
    // marked.
    if (_data._isStageWon || !HasReward(now)) return;
    _data._isStageWon = true;
    Save();
}

bool ProgressRoadModel::HasReward(const TimeSave& now) const {
    // A stage finished and noticed an hour before its end can still be claimed the next day.
    // Without the mark, the reward is gone when the time is up.
    return !_data._isRewardClaimed && (_data._isStageWon || (now < StageEndTime() && IsComplete()));
}

std::optional<economy::IAPPayout> ProgressRoadModel::TryClaimReward(const TimeSave& now) {
    if (!HasReward(now)) return {};
    // Taken before StartStage puts the next stage in place of this one.
    const economy::IAPPayout reward = GetFinalReward();
    ++_data._completedStages;
    _data._isStageWon = false;
    if (_data._completedStages < StageCount())
        StartStage({}, now);
    else
        _data._isRewardClaimed = true;
    Save();
    return reward;
}

bool ProgressRoadModel::IsPresentationAcknowledged(const std::string& stickerBookId) const {
    return std::ranges::count(_data._presentedStickerBookIds, stickerBookId) > 0;
}

void ProgressRoadModel::AcknowledgePresentation(const std::string& stickerBookId) {
    // Keeps each id in the list once and spares a needless save.
    if (IsPresentationAcknowledged(stickerBookId)) return;
    _data._presentedStickerBookIds.push_back(stickerBookId);
    Save();
}

void ProgressRoadModel::AcknowledgeMiniPresentation() {
    // Jumps to the present count instead of adding one: from 2 shown to 4 finished takes a single
    // call.
    _data._miniPresentedCount = CompletedCount();
    Save();
}

void ProgressRoadModel::RecordShow(const TimeSave& now) {
    _data._lastShowTicks = SerializableDateTime(now).m_ticks;
    Save();
}

}  // namespace events
