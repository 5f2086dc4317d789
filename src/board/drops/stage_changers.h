#pragma once

namespace board {

struct StickerKind;

// Stickers of a book that are finished later or sooner than the others. The book itself knows nothing of it.

/// Has its finished picture twice: at first with a rim in a colour of its own, and still in lines.
extern const StickerKind StickerPlusOneStage;
/// Goes from lines to the finished picture at once.
extern const StickerKind StickerMinusOneStage;
/// Finished from the start: the first merge completes it.
extern const StickerKind StickerMinusTwoStage;

}  // namespace board
