#include "board/merge_finder.h"

#include <glm/geometric.hpp>
#include <limits>

namespace board {

int TryFindMerge(config::MergeFinderMethod method, engine::Vec2 drop, float pickedSize, float reach,
                 const std::vector<MergeCandidate>& candidates) {
    using Method = config::MergeFinderMethod;
    const bool needsMatch = method == Method::Upgraded || method == Method::Overlap;
    int found = -1;
    float nearest = std::numeric_limits<float>::max();
    for (size_t i = 0; i < candidates.size(); ++i) {
        const MergeCandidate& candidate = candidates[i];
        if (needsMatch && !candidate.isCanMerge) continue;
        const float distance = glm::distance(drop, candidate.center);
        const bool isInReach =
            method == Method::Overlap || distance <= reach * (pickedSize / 2 + candidate.size / 2);
        if (!isInReach || distance >= nearest) continue;
        nearest = distance;
        found = int(i);
    }
    return found;
}

}  // namespace board
