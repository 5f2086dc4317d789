#include "core/tutorials/hint_service.h"

#include "core/tutorials/tutor_constants.h"
#include "engine/stage.h"

namespace core {

bool HintService::TryStartStickerBookTutor() {
    constexpr char StickerBookTutor[] = "StickerBookTutor";
    if (TutorConstants::IsStickerBookHardTutorComplete() &&
        _levelConfigsContainer.GetFirstRepository().IsStickerBookComplete())
        return false;
    return engine::Stage::HasTemplate(StickerBookTutor) &&
           engine::Stage::Build(StickerBookTutor, engine::Stage::Scene());
}

}  // namespace core
