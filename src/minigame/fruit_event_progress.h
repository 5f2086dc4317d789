#pragma once

#include <string>

#include "frame/saved.h"

namespace minigame {

/// What a player has reached in one run of the event. It outlives scene and event; the next event begins
/// anew.
class FallStickersEventRepository {
  public:
    FallStickersEventRepository(std::string stickerBookId, const std::string& eventId)
        : _id(std::move(stickerBookId)),
          _prefix("fall_stickers_save_" + eventId),
          _starsCount(_prefix + "stars"),
          _missionAttempt(_prefix + "_mission_attempt", 1) {}

    /// The event's book.
    const std::string& Id() const { return _id; }
    /// The points of the event's pass.
    int StarsCount() const { return _starsCount; }
    void AddStars(int countStars) const { _starsCount += countStars; }
    int MissionAttempt() const { return _missionAttempt; }
    void IncrementMissionAttempt() const { _missionAttempt += 1; }
    /// A fruit of this stage was dropped or merged at least once.
    bool IsStickerOpened(int stageIndex) const { return Opened(stageIndex); }
    void SetStickerOpened(int stageIndex) const { Opened(stageIndex) = true; }

  private:
    frame::SavedBoolWrapper Opened(int stageIndex) const {
        return frame::SavedBoolWrapper(_prefix + "opened_" + std::to_string(stageIndex));
    }
    std::string _id, _prefix;
    frame::SavedIntWrapper _starsCount, _missionAttempt;
};

}  // namespace minigame
