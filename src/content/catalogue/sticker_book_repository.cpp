#include "content/catalogue/sticker_book_repository.h"

#include <algorithm>

#include "engine/time.h"
#include "frame/constants.h"

namespace content {

static constexpr int MostStickers = 1000;
/// The limit leaves room for further counting without an overflow.
static constexpr frame::Limits<int> Countable{0, 2'000'000'000};

StickerBookRepository::StickerBookRepository(const std::string& id)
    : _id(id),
      _openedStem(id + "_Sticker_Opened_"),
      _pastedStem(id + "_Sticker_Pasted_"),
      _opened(id + "_StickerBook_Opened"),
      _complete(id + "_StickerBook_Complete"),
      _wandStickers(id + "_Wand_Stickers"),
      _maxOpenedIndex(id + "_MaxOpenedIndex", -1, {-1, MostStickers - 1}),
      _maxPastedIndex(id + "_MaxPastedIndex", -1, {-1, MostStickers - 1}),
      _storedCount(id + "_Stickers_Count_", 1, {1, MostStickers}),
      _stickersCount(_storedCount) {
    // Older versions stored no highest indexes.
    if (_opened && !_complete && _maxOpenedIndex < 0) {
        _maxOpenedIndex = OpenedStickersCount() - 1;
        _maxPastedIndex = PastedStickersCount() - 1;
    }
    // A restored profile has only the highest indexes.
    const bool hasFlags = OpenedStickersCount() > 0 || IsStickerOpened(_maxOpenedIndex);
    if ((_maxOpenedIndex >= 0 || _maxPastedIndex >= 0) && !hasFlags) {
        for (int i = 0, last = _maxOpenedIndex; i <= last; ++i) SetStickerOpened(i);
        for (int i = 0, last = _maxPastedIndex; i <= last; ++i) SetStickerPasted(i);
    }
}

int StickerBookRepository::CountFlags(const std::string& stem) const {
    int count = 0;
    for (int i = 0; i < _stickersCount; ++i) count += Flag(stem, i);
    return count;
}

void StickerBookRepository::Mark(const std::string& stem, const frame::SavedIntWrapper& highest, int index) {
    Flag(stem, index) = true;
    if (highest < index) highest = index;
}

bool StickerBookRepository::HasUnpastedStickers() const {
    int pasted = PastedStickersCount();
    return pasted < OpenedStickersCount() && pasted < _stickersCount;
}

void StickerBookRepository::SetStickerBookComplete() {
    _complete = true;
    frame::Constants::IncrementActualNumberOfLevelsComplete();
}

void StickerBookRepository::SilentSetStickerBookComplete() {
    SetStickerBookOpened();
    _complete = true;
}

void StickerBookRepository::SetStickersCount(int count) {
    if (!_storedCount.IsHasSaves() || _storedCount != count) _storedCount = count;
    _stickersCount = _storedCount;
}

int StickerBookRepository::MostStickersEver() const {
    return std::max({_stickersCount, _maxOpenedIndex + 1, _maxPastedIndex + 1});
}

void StickerBookRepository::ClearAll() {
    for (int i = 0, count = MostStickersEver(); i < count; ++i) {
        Flag(_openedStem, i) = false;
        Flag(_pastedStem, i) = false;
    }
    ForgetWand();
    _complete = false;
    _opened = false;
    _maxOpenedIndex = -1;
    _maxPastedIndex = -1;
}

StickerBookProgress StickerBookRepository::Progress() const {
    StickerBookProgress progress{_opened, _complete, {}, {}, WandStickers()};
    for (int i = 0, count = MostStickersEver(); i < count; ++i) {
        if (IsStickerOpened(i)) progress.OpenedStickers.push_back(i);
        if (IsStickerPasted(i)) progress.PastedStickers.push_back(i);
    }
    return progress;
}

void StickerBookRepository::SetProgress(const StickerBookProgress& progress) {
    ClearAll();
    auto isSticker = [](int index) { return index >= 0 && index < MostStickers; };
    for (const int i : progress.OpenedStickers)
        if (isSticker(i)) SetStickerOpened(i);
    for (const int i : progress.PastedStickers)
        if (isSticker(i)) SetStickerPasted(i);
    if (!progress.WandStickers.empty()) SetWandStickers(progress.WandStickers);
    _opened = progress.IsOpened;
    _complete = progress.IsComplete;
}

StickerBookAnalyticRepository::StickerBookAnalyticRepository(const std::string& id)
    : _secondsInMerge("StickerBookSecondsInMerge_" + id, 0, Countable),
      _secondsInStickerBook("StickerBookSecondsInStickerBook_" + id, 0, Countable),
      _dealCount("StickerBookDealCount_" + id, 0, Countable),
      _mergeCount("StickerBookMergeCount_" + id, 0, Countable) {
    SecondsInMerge = float(_secondsInMerge);
    SecondsInStickerBook = float(_secondsInStickerBook);
    DealCount = _dealCount;
    MergeCount = _mergeCount;
}

void StickerBookAnalyticRepository::TickMerge() {
    SecondsInMerge += engine::Time::Delta();
}
void StickerBookAnalyticRepository::TickStickerBook() {
    SecondsInStickerBook += engine::Time::Delta();
}

void StickerBookAnalyticRepository::Save() const {
    _secondsInMerge = int(SecondsInMerge);
    _secondsInStickerBook = int(SecondsInStickerBook);
    _dealCount = DealCount;
    _mergeCount = MergeCount;
}

}  // namespace content
