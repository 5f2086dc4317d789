#include "minigame/fruit_event_config.h"

#include <algorithm>

namespace minigame {

namespace {

template <class Member>
void Complete(Member& own, const Member& shared) {
    if (own.empty()) own = shared;
}

}  // namespace

std::shared_ptr<FallStickersEventInfo> FallStickersEventConfig::Find(std::string_view uniqueId) const {
    const auto found = std::ranges::find(Infos, uniqueId, &FallStickersEventInfo::UniqueId);
    if (found == Infos.end()) return nullptr;
    auto info = std::make_shared<FallStickersEventInfo>(*found);
    const FallStickersEventInfo& first = Infos.front();
    Complete(info->BattlePassConfig.ProductId, first.BattlePassConfig.ProductId);
    Complete(info->BattlePassConfig.Levels, first.BattlePassConfig.Levels);
    FallStickersEventSettings& own = info->EventSettings;
    const FallStickersEventSettings& shared = first.EventSettings;
    Complete(own.SpawnSettings.Groups, shared.SpawnSettings.Groups);
    Complete(own.StarsRewardsSettings.RewardsByStage, shared.StarsRewardsSettings.RewardsByStage);
    Complete(own._fallStickers.Sizes, shared._fallStickers.Sizes);
    Complete(own._fallStickers.Colors, shared._fallStickers.Colors);
    return info;
}

}  // namespace minigame
