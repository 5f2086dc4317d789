/*
 * Holds the fixed table of race skins and finds entries in it by id or by icon number.
 */
#include "events/race/race_skin.h"

#include <algorithm>

namespace events {

// PlayerIcons must not be empty. With 12 icons, id 12 is clamped to index 11 and gives
// "avatar_12", while -3 gives "avatar_1".
const std::string& RaceSkinSkinData::PlayerIcon(int iconId) const {
    return PlayerIcons[size_t(std::clamp(iconId, 0, int(PlayerIcons.size()) - 1))];
}

namespace {

// Names count from 1 while icon ids count from 0, so id 0 belongs to "avatar_1".
std::vector<std::string> Numbered(const std::string& name, int count) {
    std::vector<std::string> names;
    for (int i = 1; i <= count; ++i) names.push_back(name + std::to_string(i));
    return names;
}

}  // namespace

const RaceSkinSkinData& GetRaceSkin(const std::string& id) {
    namespace Theme = ui::Theme;
    using Theme::Color;
    // Built once, at the first call, and kept until the program ends, so callers may hold on to
    // the returned reference.
    static const frame::DataCollection<RaceSkinSkinData> skins{
        {{.Id = "farm",
          .Candy = Theme::Coral,
          .Ground = {Theme::MintLight, Theme::MintDark},
          .Icon = "race",
          .HintIcon = "race",
          .PlayerIcons = Numbered("avatar_", 12)},
         {.Id = "reef",
          .Candy = Theme::Blue,
          .Ground = {Color::Hex(0xc4ecff), Color::Hex(0x74bde8)},
          .Icon = "race_reef",
          .HintIcon = "race_reef",
          .PlayerIcons = Numbered("avatar_reef_", 8)},
         {.Id = "space",
          .Candy = Theme::Purple,
          .Ground = {Color::Hex(0xd9d2ff), Color::Hex(0x9c8fe0)},
          .Icon = "race_space",
          .HintIcon = "race_space",
          .PlayerIcons = Numbered("avatar_space_", 8)}}};
    return *skins.GetByIdOrDefault(id);
}

}  // namespace events
