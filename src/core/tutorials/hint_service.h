#pragma once

#include "content/catalogue/level_configs_container.h"
#include "frame/all_services.h"

namespace core {

class IHintService : public frame::IService {
  public:
    /// Begins the lesson of pasting stickers, for players who have not learned it or not finished the first
    /// book yet. Returns whether it has begun.
    virtual bool TryStartStickerBookTutor() = 0;
};

/// Finds the lesson among the stage's templates, under "StickerBookTutor"; it runs by itself in the present
/// scene. While there is no such template there is no lesson.
class HintService : public IHintService {
  public:
    explicit HintService(const content::ILevelConfigsContainer& levelConfigsContainer)
        : _levelConfigsContainer(levelConfigsContainer) {}
    bool TryStartStickerBookTutor() override;

  private:
    const content::ILevelConfigsContainer& _levelConfigsContainer;
};

}  // namespace core
