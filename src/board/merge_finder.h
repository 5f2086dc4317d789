#pragma once

#include <vector>

#include "config/general_params.h"
#include "engine/math.h"

namespace board {

/// What a finder has to know of a sticker under the drop.
struct MergeCandidate {
    engine::Vec2 center;
    float size;
    bool isCanMerge;
};

/// The sticker a drop aims at: an index into the candidates, or -1. The nearest one within reach, where the
/// reach is a part of the two stickers' common half size, or a fixed distance for the overlap method, whose
/// candidates touch the circle around the drop. Only the default method lets one that doesn't fit hide one
/// that does.
int TryFindMerge(config::MergeFinderMethod method, engine::Vec2 drop, float pickedSize, float reach,
                 const std::vector<MergeCandidate>& candidates);

}  // namespace board
