#pragma once

#include <functional>
#include <string>

#include "board/drops/custom_emitter_settings.h"
#include "frame/time_save.h"

namespace board {

/// Counts merges, over all boards, until the next one brings a reward or a bubble to light.
class MergeRewards {
  public:
    /// Returns whether the reward now lies on the board.
    using TrySpawn = std::function<bool(const std::string& droppableId)>;

    /// Call it at every merge. When both are due, only the bubble comes. A full count always starts again,
    /// even if its reward could not come; then the next one takes a whole new count.
    bool HandleMerge(const CustomEmitterSettings& settings, const TrySpawn& trySpawn,
                     engine::Random& random = engine::Random::Shared());

  private:
    frame::SavedIntWrapper _mergesForBubbling{"MergesCountForBubblingKey"};
    frame::SavedIntWrapper _mergesForSideMerge{"MergesCountForSideMergeKey"};
    frame::SavedIntWrapper _bubblesToday{"BubblingSpawnedCountKey"};
    frame::SavedTimeSaveWrapper _lastBubble{"LastSpawnedBubblingTimeSaveKey"};
};

}  // namespace board
