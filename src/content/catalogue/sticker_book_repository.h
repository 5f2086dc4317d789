#pragma once

#include <string>
#include <vector>

#include "frame/saved.h"

namespace content {

/// All that a player has done in a book, to be put aside.
struct StickerBookProgress {
    bool IsOpened = false, IsComplete = false;
    std::vector<int> OpenedStickers, PastedStickers, WandStickers;
    RECORD(IsOpened, IsComplete, OpenedStickers, PastedStickers, WandStickers)
};

/// The player's progress in one book: which stickers were collected (opened) and which are pasted, whether
/// the book was started and finished. It is a light view on the preferences; all objects of one book see the
/// same state.
class StickerBookRepository {
  public:
    /// Also completes progress that an older version has stored, or that was restored without its single
    /// flags.
    explicit StickerBookRepository(const std::string& id);
    virtual ~StickerBookRepository() = default;

    const std::string& Id() const { return _id; }
    /// 1 until the book's content was loaded once.
    int StickersCount() const { return _stickersCount; }
    bool IsStickerBookOpened() const { return _opened; }
    bool IsStickerBookComplete() const { return _complete; }

    int OpenedStickersCount() const { return CountFlags(_openedStem); }
    int PastedStickersCount() const { return CountFlags(_pastedStem); }
    bool HasUnpastedStickers() const;
    bool IsStickerOpened(int index) const { return Flag(_openedStem, index); }
    bool IsStickerPasted(int index) const { return Flag(_pastedStem, index); }
    void SetStickerOpened(int index) { Mark(_openedStem, _maxOpenedIndex, index); }
    void SetStickerPasted(int index) { Mark(_pastedStem, _maxPastedIndex, index); }

    /// The stickers that a magic wand still has to paste. It continues after the game was closed.
    std::vector<int> WandStickers() const { return _wandStickers.Value(); }
    void SetWandStickers(const std::vector<int>& indexes) { _wandStickers.SetValue(indexes); }
    void ForgetWand() { _wandStickers.Delete(); }

    virtual void SetStickerBookOpened() { _opened = true; }
    /// Every call counts one more finished book for the whole game, so check IsStickerBookComplete first.
    void SetStickerBookComplete();
    /// Marks the book as finished without counting it.
    void SilentSetStickerBookComplete();
    /// Call it with the count of the loaded content: a revised book may have more or fewer stickers than
    /// before.
    void SetStickersCount(int count);
    /// Makes this a book that was never started.
    void ClearAll();

    StickerBookProgress Progress() const;
    /// Replaces all that was done in the book.
    void SetProgress(const StickerBookProgress& progress);

  private:
    static frame::SavedBoolWrapper Flag(const std::string& stem, int index) {
        return frame::SavedBoolWrapper(stem + std::to_string(index));
    }
    /// The book may have had more stickers once.
    int MostStickersEver() const;
    int CountFlags(const std::string& stem) const;
    static void Mark(const std::string& stem, const frame::SavedIntWrapper& highest, int index);

    std::string _id, _openedStem, _pastedStem;
    frame::SavedBoolWrapper _opened, _complete;
    frame::SavedRecord<std::vector<int>> _wandStickers;
    frame::SavedIntWrapper _maxOpenedIndex, _maxPastedIndex, _storedCount;
    int _stickersCount;
};

/// How a book is played, for analytics. Counts in memory until Save.
class StickerBookAnalyticRepository {
  public:
    explicit StickerBookAnalyticRepository(const std::string& id);

    float SecondsInMerge, SecondsInStickerBook;
    int DealCount, MergeCount;

    /// Call it once a frame: TickMerge while the book's emitter is on the board, the other while the book is
    /// open.
    void TickMerge();
    void TickStickerBook();
    void IncreaseDealCount(int value) { DealCount += value; }
    void IncreaseMergeCount(int value) { MergeCount += value; }
    /// Stores whole seconds only.
    void Save() const;

  private:
    frame::SavedIntWrapper _secondsInMerge, _secondsInStickerBook, _dealCount, _mergeCount;
};

}  // namespace content
