#pragma once

#include <string>
#include <vector>

#include "frame/data_collection.h"
#include "ui/theme.h"

namespace events {

/// How a race looks; pictures by their names.
struct RaceSkinSkinData {
    std::string Id;
    ui::Theme::Candy Candy;
    ui::Theme::Candy Ground;  ///< Of the race screen, above and below.
    std::string Icon;         ///< The event's.
    std::string HintIcon;     ///< Flies up from a merge with the points.
    std::vector<std::string> PlayerIcons;

    /// One that is out of range gives the nearest.
    const std::string& PlayerIcon(int iconId) const;
};

/// An unknown skin gives the first one.
const RaceSkinSkinData& GetRaceSkin(const std::string& id);

}  // namespace events
