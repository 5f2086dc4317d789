#pragma once

#include "content/catalogue/sticker_book_repository.h"
#include "frame/saved.h"

namespace content {

/// How a new player enters the game. The first book is opened with some stickers already pasted. Players of
/// the experiment begin inside that book, with a few more to paste. The code that enters the game asks this
/// class and opens the scene.
class FirstStickerBookStart {
  public:
    static constexpr char FlowCompletedKey[] = "FirstStickerBookStartABCompleted";
    static constexpr char IsFirstGameStartKey[] = "IsFirstGameStart";

    /// Call it once, while the book is unopened.
    static void OpenFirstBook(StickerBookRepository& firstBook, int pastedStickersCount);

    /// Whether this player begins inside the first book; `openedStickersCount` is the experiment's number.
    bool CanEnter(const StickerBookRepository& firstBook, bool isExperimentEnabled,
                  int openedStickersCount) const;
    /// Makes the next stickers after the pasted ones ready to paste.
    static void OpenNextStickers(StickerBookRepository& firstBook, int openedStickersCount);
    /// The player left the book through its buttons and never begins there again.
    void Complete() { _flowCompleted = true; }

  private:
    frame::SavedBoolWrapper _flowCompleted{FlowCompletedKey};
    frame::SavedIntWrapper _isFirstGameStart{IsFirstGameStartKey, 1};
};

}  // namespace content
