#pragma once

#include "content/catalogue/levels_configuration.h"

/// Helps those who write the catalogue.
namespace core::CoreUtils {

/// Gives every book the same way of drawing its stickers.
inline void SetMechanicsToAll(content::LevelsConfiguration& configuration,
                              const content::EmitterMechanics& mechanics) {
    for (auto* books :
         {&configuration.LevelInfos, &configuration.AdditionalInfos, &configuration.FruitMergeInfos,
          &configuration.StoryInfos, &configuration.DeliveryInfos})
        for (content::LevelInfo& book : *books) book.EmitterSettings.EmitterMechanics = mechanics;
}

}  // namespace core::CoreUtils
