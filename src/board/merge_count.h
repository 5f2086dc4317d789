#pragma once

#include <vector>

#include "board/sticker.h"

namespace board {

/// The merges that made these stickers out of such of the first stage. Together with their number it tells
/// how many there were at first.
inline int CalculateMergeCount(const std::vector<Sticker*>& stickers) {
    int merges = 0;
    for (const Sticker* sticker : stickers) merges += (1 << sticker->CurrentStageIndex()) - 1;
    return merges;
}

}  // namespace board
