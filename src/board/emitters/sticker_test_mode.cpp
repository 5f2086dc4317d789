#include "board/emitters/sticker_test_mode.h"

#include <algorithm>

#include "board/board.h"
#include "board/sticker.h"

namespace board {

void StickerTestMode::AutoMergeIfNeeded(ICanEmitInformer& canEmitInformer,
                                        const StickersListWrapper& stickers, bool isEmitterEmpty) {
    if (!IsEnabled || (!isEmitterEmpty && !canEmitInformer.IsNoSpace(CleanupThreshold))) return;
    std::vector<Sticker*> kept;
    if (!isEmitterEmpty) {
        kept = stickers.GetActiveStickers();
        std::ranges::stable_sort(kept, std::greater(),
                                 [](const Sticker* sticker) { return sticker->GetNode().WorldPosition().y; });
        if (kept.size() > StickersToKeep) kept.resize(StickersToKeep);
    }
    while (TryMergeNext(stickers, kept)) {
    }
}

bool StickerTestMode::TryMergeNext(const StickersListWrapper& stickers, const std::vector<Sticker*>& kept) {
    std::vector<Sticker*> free;
    for (Sticker* sticker : stickers.GetActiveStickers())
        if (CanAutoMerge(*sticker, kept)) free.push_back(sticker);
    for (auto first = free.begin(); first != free.end(); ++first)
        for (auto second = std::next(first); second != free.end(); ++second)
            if (((*second)->IsCanDragAndDrop() && (*first)->TryMerge(**second)) ||
                ((*first)->IsCanDragAndDrop() && (*second)->TryMerge(**first)))
                return true;
    return false;
}

bool StickerTestMode::CanAutoMerge(const Sticker& sticker, const std::vector<Sticker*>& kept) {
    return std::ranges::none_of(kept, [&](const Sticker* other) {
        return other == &sticker || other->IsCanMerge(sticker) || sticker.IsCanMerge(*other) ||
               (!sticker.IsNextStageAvailable() && other->StickerBookId() == sticker.StickerBookId() &&
                other->StickerIndex() == sticker.StickerIndex());
    });
}

}  // namespace board
