#include "core/tutorials/tutor_constants.h"

#include "board/onboarding.h"
#include "config/remote_settings.h"
#include "frame/constants.h"

namespace core::TutorConstants {

namespace {

const frame::SavedBoolWrapper mergeHardTutorComplete("ClickerMergeTutorComplete");
const frame::SavedBoolWrapper stickerBookHardTutorComplete("IsStickerBookHardTutorComplete");
const frame::SavedBoolWrapper stickerBookMoveMapTutorComplete("IsStickerBookMoveMapTutorComplete");

int LevelsComplete() {
    return frame::Constants::ActualNumberOfLevelsComplete();
}

int MoveMapTutorLevel() {
    return config::GetConfig<board::OnboardingConfig>()->IsStartFromStickerBookABEnabled ? 1 : 0;
}

}  // namespace

bool IsMergeHardTutorComplete() {
    return mergeHardTutorComplete || LevelsComplete() > 0;
}
void SetMergeHardTutorComplete() {
    mergeHardTutorComplete = true;
}

bool IsStickerBookHardTutorComplete() {
    return stickerBookHardTutorComplete || LevelsComplete() > 0;
}
void SetStickerBookHardTutorComplete() {
    stickerBookHardTutorComplete = true;
}

bool IsStickerBookMoveMapTutorComplete() {
    return stickerBookMoveMapTutorComplete || LevelsComplete() > MoveMapTutorLevel();
}
void SetStickerBookMoveMapTutorComplete() {
    stickerBookMoveMapTutorComplete = true;
}
bool CanShowStickerBookMoveMapTutor() {
    return !IsStickerBookMoveMapTutorComplete() && LevelsComplete() == MoveMapTutorLevel();
}

}  // namespace core::TutorConstants
