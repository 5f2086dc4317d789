/*
 * Keeps two stored counters, for completed levels and pasted stickers, behind plain functions that
 * read and change the saved value directly. Only the level count raises a signal, after the
 * change, so listeners can read the new count.
 */
#include "frame/constants.h"

namespace frame {

static const SavedIntWrapper levelsComplete("ActualLevelIndex");
static const SavedIntWrapper pastedStickers(Constants::PastedStickersCountKey);

int Constants::ActualNumberOfLevelsComplete() {
    return levelsComplete;
}

void Constants::IncrementActualNumberOfLevelsComplete() {
    levelsComplete += 1;
    OnLevelsCompleteCount().Raise(levelsComplete);
}

engine::Signal<int>& Constants::OnLevelsCompleteCount() {
    static engine::Signal<int> event;
    return event;
}

int Constants::PastedStickersCount() {
    return pastedStickers;
}

void Constants::IncrementPastedStickersCount() {
    pastedStickers += 1;
}

}  // namespace frame
