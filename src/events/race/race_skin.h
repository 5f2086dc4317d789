#pragma once

#include <array>
#include <string>
#include <vector>

#include "economy/chests_config.h"
#include "frame/data_collection.h"
#include "ui/theme.h"

namespace events {

/// The look of a race; pictures are given by name.
struct RaceSkinSkinData {
    std::string Id;
    ui::Theme::Candy Candy;
    ui::Theme::Candy Ground;  ///< The colours of the race screen, above and below.
    std::string Icon;         ///< The event's picture.
    std::string HintIcon;     ///< Flies up from a merge with the points.
    std::vector<std::string> PlayerIcons;
    /// The chests of the prize places, the first place's first.
    std::array<economy::ChestSkin, 3> ChestPlaceIcons{
        economy::ChestSkin::chest_skin_1, economy::ChestSkin::chest_skin_3, economy::ChestSkin::chest_skin_4};

    /// An id out of range gives the nearest icon.
    const std::string& PlayerIcon(int iconId) const;
};

/// An unknown skin gives the first one.
const RaceSkinSkinData& GetRaceSkin(const std::string& id);

}  // namespace events
