#include "events/race/race_skin.h"

#include <algorithm>

namespace events {

const std::string& RaceSkinSkinData::PlayerIcon(int iconId) const {
    return PlayerIcons[size_t(std::clamp(iconId, 0, int(PlayerIcons.size()) - 1))];
}

const RaceSkinSkinData& GetRaceSkin(const std::string& id) {
    static const frame::DataCollection<RaceSkinSkinData> skins{
        {{"farm",
          ui::Theme::Coral,
          "race",
          "race",
          {"avatar_1", "avatar_2", "avatar_3", "avatar_4", "avatar_5", "avatar_6", "avatar_7", "avatar_8",
           "avatar_9", "avatar_10", "avatar_11", "avatar_12"}}}};
    return *skins.GetByIdOrDefault(id);
}

}  // namespace events
