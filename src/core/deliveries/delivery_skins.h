#pragma once

#include "board/drops/deliveries.h"

namespace core {

/// The look of one delivery: its items, stage by stage, and its colour.
struct DeliverySkin {
    struct Stage {
        const char* Sprite;
        float TargetWorldSize;
    };
    const char* Id;
    std::vector<Stage> Stages;
    engine::Color StickerMapColor;

    /// The picture of a finished item.
    engine::Sprite ReadyIcon() const { return engine::Sprites::Get(Stages.back().Sprite); }
    board::DeliveryStickerData Unpack() const;
    /// Deliveries take the skins in turn.
    static const DeliverySkin& Get(int deliveryIndex);
};

}  // namespace core
