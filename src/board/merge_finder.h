#pragma once

#include <vector>

#include "config/general_params.h"
#include "engine/math.h"

namespace board {

/// A sticker that lies under the dropped one.
struct MergeCandidate {
    engine::Vec2 center;
    float size;
    bool isCanMerge;
};

/// Finds the sticker that a drop aims at: the nearest one within reach. Returns its index in the candidates,
/// or -1. `reach` is a part of the two stickers' common half size. For the overlap method it is a distance
/// instead, and the candidates touch the circle around the drop. Only in the default method can a sticker
/// that doesn't fit hide a farther one that does.
int TryFindMerge(config::MergeFinderMethod method, engine::Vec2 drop, float pickedSize, float reach,
                 const std::vector<MergeCandidate>& candidates);

}  // namespace board
