#pragma once

#include <string>
#include <vector>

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

    /// An id out of range gives the nearest icon.
    const std::string& PlayerIcon(int iconId) const;
};

/// An unknown skin gives the first one.
const RaceSkinSkinData& GetRaceSkin(const std::string& id);

}  // namespace events
