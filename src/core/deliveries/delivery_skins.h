#pragma once

#include <string_view>

#include "board/drops/deliveries.h"

namespace core {

/// The look of one delivery: its items, stage by stage, its colour, its van and what the van brings home.
struct DeliverySkin {
    struct Stage {
        const char* Sprite;
        float TargetWorldSize;
    };
    const char* Id;
    std::vector<Stage> Stages;
    engine::Color StickerMapColor;
    const char* ButtonView;
    const char* TakeRewardsView;

    /// The picture of a finished item.
    engine::Sprite ReadyIcon() const { return engine::Sprites::Get(Stages.back().Sprite); }
    board::DeliveryStickerData Unpack() const;
};

/// Deliveries take the skins in turn.
const DeliverySkin& GetDeliverySkin(int deliveryIndex);
/// The first skin when none has this id.
const DeliverySkin& GetDeliverySkin(std::string_view skinId);

}  // namespace core
