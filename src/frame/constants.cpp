#include "frame/constants.h"

#include "frame/saved.h"

namespace frame::Constants {

static const SavedIntWrapper levelsComplete("ActualLevelIndex"), pastedStickers("PastedStickersCount");

int ActualNumberOfLevelsComplete() {
    return levelsComplete;
}
void IncrementActualNumberOfLevelsComplete() {
    levelsComplete = levelsComplete + 1;
    OnLevelsCompleteCount().Raise(levelsComplete);
}
engine::Signal<int>& OnLevelsCompleteCount() {
    static engine::Signal<int> signal;
    return signal;
}

int PastedStickersCount() {
    return pastedStickers;
}
void IncrementPastedStickersCount() {
    pastedStickers = pastedStickers + 1;
}

}  // namespace frame::Constants
