#include "events/race/racers.h"

#include <fmt/format.h>

#include <algorithm>

#include "frame/time_utils.h"

namespace events {

using frame::TimeSave;

int IRacerProgress::CompareTo(const IRacerProgress* other) const {
    return RacerProgressComparer::DefaultCompare(*this, other);
}

int RacerProgressComparer::DefaultCompare(const IRacerProgress& current, const IRacerProgress* other) {
    if (!other) return 1;
    if (const int score = current.Score(), others = other->Score(); score != others)
        return others < score ? -1 : 1;
    const TimeSave date = current.AddedScoreDate(), others = other->AddedScoreDate();
    return date == others ? 0 : date < others ? -1 : 1;
}

std::string RaceEntity::IconKey(int id) {
    return fmt::format("race_event_bot_icon_id_{}", id);
}

RaceEntity::RaceEntity(Data data)
    : Id(data.Id),
      _newcomer(std::move(data)),
      _score(fmt::format("race_event_bot_score_{}", Id)),
      _name(fmt::format("race_event_bot_name_{}", Id), _newcomer.Name),
      _iconId(IconKey(Id), _newcomer.IconId),
      _addedScoreDate(fmt::format("race_event_bot_added_score_date_{}", Id), {1, 1, 1}) {}

void RaceEntity::StoreScore(int score) {
    _score = score;
    _addedScoreDate = frame::TimeUtils::NowTime();
    OnScoreChanged.Raise();
}

void RaceEntity::StoreAsNewcomer() {
    _score.Delete();
    _addedScoreDate.Delete();
    _name = _newcomer.Name;
    _iconId = _newcomer.IconId;
}

void RaceEntity::AddScore(int delta) {
    if (delta > 0) StoreScore(int(std::min(int64_t(Score()) + delta, int64_t(_newcomer.TargetScore))));
}

void RaceEntity::FastAddScore(int delta) {
    StoreScore(int(std::min(int64_t(Score()) + delta, int64_t(_newcomer.TargetScore))));
}

void RaceBot::AddScore(int delta) {
    RaceEntity::AddScore(std::min(std::max(delta, 0), _maxScore - Score()));
}

void RaceBot::LoadData() {
    // The bot has scored in the future, so the clock was ahead.
    if (AddedScoreDate() > frame::TimeUtils::NowTime()) Restart();
}

void RaceBot::CreateNewData() {
    StoreAsNewcomer();
    LoadData();
}

}  // namespace events
