#pragma once

#include <memory>

#include "config/condition.h"
#include "live/battle_pass.h"
#include "minigame/fruit_settings.h"

namespace minigame {

/// The contents of one fruit drop event.
struct FallStickersEventInfo {
    std::string UniqueId;
    std::string StickerBookId;  ///< Its stickers are the stages of the fruit.
    content::SmartBundleDownloadRequest SkinBundle;
    live::BattlePassConfig BattlePassConfig;
    config::ConditionWrapper AvailableCondition;
    FallStickersEventSettings EventSettings;
    RECORD(UniqueId, StickerBookId, SkinBundle, BattlePassConfig, AvailableCondition, EventSettings)
};

struct FallStickersEventConfig {
    static constexpr char ConfigKey[] = "FallStickersEventConfig";
    std::vector<FallStickersEventInfo> Infos;
    RECORD(Infos)

    /// Null when nothing is planned under that id. A theme without a pass or rules of its own takes those of
    /// the first event.
    std::shared_ptr<FallStickersEventInfo> Find(std::string_view uniqueId) const;
};

}  // namespace minigame
