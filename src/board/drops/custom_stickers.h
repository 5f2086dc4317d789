#pragma once

namespace board {

struct StickerKind;

/// Belongs to no book and is merged like a book's sticker all the same; the last two leave together. It comes
/// in a bubble.
extern const StickerKind CustomStickerInBubble;

}  // namespace board
