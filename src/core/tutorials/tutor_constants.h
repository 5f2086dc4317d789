#pragma once

#include "frame/saved.h"

/// How far the player is with the tutorials. A finished lesson stays finished, and a player who has finished
/// a book needs no beginner's lessons any more.
namespace core::TutorConstants {

/// The first merges on the board.
bool IsMergeHardTutorComplete();
void SetMergeHardTutorComplete();

// Rewards that are merged on the board.
inline const frame::SavedBoolWrapper IsCollectableMergeHardTutorComplete("CollectableMergeHardTutorComplete");
inline const frame::SavedBoolWrapper IsCollectableMergeHardTutorStarted("CollectableMergeHardTutorStarted");

/// The first sticker pasted into a book.
bool IsStickerBookHardTutorComplete();
void SetStickerBookHardTutorComplete();

/// Moving and zooming a book: shown in the first book, or in the second for players who begin inside the
/// first.
bool IsStickerBookMoveMapTutorComplete();
void SetStickerBookMoveMapTutorComplete();
bool CanShowStickerBookMoveMapTutor();

}  // namespace core::TutorConstants
