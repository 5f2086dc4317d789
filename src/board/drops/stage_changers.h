#pragma once

namespace board {

struct StickerKind;

// Stickers of a book that are finished later or sooner than the others. The book itself knows nothing of it.

/// One stage more: the last but one shows the finished picture under lines, with a coloured rim.
extern const StickerKind StickerPlusOneStage;
/// One stage less: the finished picture follows the one in lines.
extern const StickerKind StickerMinusOneStage;
/// Only one stage, the finished picture: the first merge completes the sticker.
extern const StickerKind StickerMinusTwoStage;

}  // namespace board
