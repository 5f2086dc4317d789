#pragma once

namespace board {

struct StickerKind;

/// A sticker that belongs to no book but merges like one that does; the last two leave the board together. It
/// comes in a bubble.
extern const StickerKind CustomStickerInBubble;

}  // namespace board
