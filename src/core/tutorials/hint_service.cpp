#include "core/tutorials/hint_service.h"

#include "content/catalogue/changed_catalogue.h"
#include "core/tutorials/tutor_constants.h"
#include "engine/stage.h"

namespace core {

bool HintService::TryStartStickerBookTutor() {
    constexpr char StickerBookTutor[] = "StickerBookTutor";
    if (TutorConstants::IsStickerBookHardTutorComplete() && !content::IsNewcomer(_levelConfigsContainer))
        return false;
    return engine::Stage::HasTemplate(StickerBookTutor) &&
           engine::Stage::Build(StickerBookTutor, engine::Stage::Scene());
}

}  // namespace core
