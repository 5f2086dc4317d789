/*
 * Counts each merge towards a bubble and a side reward, and lets the caller's trySpawn place what
 * is due.
 */
#include "board/drops/merge_rewards.h"

#include "frame/time_utils.h"

namespace board {

bool MergeRewards::HandleMerge(const CustomEmitterSettings& settings, const TrySpawn& trySpawn,
                               engine::Random& random) {
    _mergesForBubbling += 1;
    _mergesForSideMerge += 1;
    const frame::TimeSave now = frame::TimeUtils::NowTime();
    // The first merge of another day clears the day's count, whether or not a bubble comes.
    if (_lastBubble.Value().StartOfDay() != now.StartOfDay()) {
        _bubblesToday = 0;
        _lastBubble = now;
    }

    const bool isBubbleCounted = _mergesForBubbling >= settings.MergesForBubbling;
    const bool isRewardCounted = _mergesForSideMerge >= settings.MergesForSideMerge;
    const bool isBubbleDue =
        isBubbleCounted && _bubblesToday < settings.MaxBubblingPerDay && settings.IsBubbleOn;
    const bool isRewardDue = isRewardCounted && settings.IsSideMergeOn;
    // Both counts restart before anything is spawned. With MergesForBubbling at 5, every fifth
    // merge empties the count, even when the day's limit is reached or bubbles are off.
    if (isBubbleCounted) _mergesForBubbling = 0;
    if (isRewardCounted) _mergesForSideMerge = 0;
    if (!isBubbleDue && !isRewardDue) return false;

    const std::string id =
        GetRandomId(isBubbleDue ? settings.BubblingWeights : settings.SideMergeWeights, random);
    if (id.empty() || !trySpawn(id)) return false;
    if (isBubbleDue) {
        _bubblesToday += 1;
        _lastBubble = now;
    }
    return true;
}

}  // namespace board
