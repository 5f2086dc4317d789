#include "content/catalogue/first_sticker_book_start.h"

#include "frame/constants.h"

namespace content {

void FirstStickerBookStart::OpenFirstBook(StickerBookRepository& firstBook, int pastedStickersCount) {
    if (firstBook.IsStickerBookOpened()) return;
    firstBook.SetStickerBookOpened();
    for (int i = 0; i < pastedStickersCount; ++i) {
        firstBook.SetStickerOpened(i);
        firstBook.SetStickerPasted(i);
    }
}

bool FirstStickerBookStart::CanEnter(const StickerBookRepository& firstBook, bool isExperimentEnabled,
                                     int openedStickersCount) const {
    return frame::Constants::ActualNumberOfLevelsComplete() <= 0 && !_flowCompleted &&
           _isFirstGameStart != 0 && isExperimentEnabled && openedStickersCount > 0 &&
           !firstBook.IsStickerBookComplete();
}

void FirstStickerBookStart::OpenNextStickers(StickerBookRepository& firstBook, int openedStickersCount) {
    // PastedStickersCount doesn't help here: it needs the book's content, which may not be loaded yet.
    int pasted = 0;
    while (firstBook.IsStickerPasted(pasted)) ++pasted;
    for (int i = 0; i < openedStickersCount; ++i) firstBook.SetStickerOpened(pasted + i);
}

}  // namespace content
