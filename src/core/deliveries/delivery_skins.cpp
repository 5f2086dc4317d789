#include "core/deliveries/delivery_skins.h"

namespace core {

const DeliverySkin& DeliverySkin::Get(int deliveryIndex) {
    using engine::Color;
    static const std::vector<DeliverySkin> skins{
        {"flowers",
         {{"delivery_flowers_1_sticker", 0.68f},
          {"delivery_flowers_2_sticker", 0.8f},
          {"delivery_flowers_3_sticker", 0.95f}},
         Color::Hex(0xf58ac0)},
        {"pizza",
         {{"delivery_pizza_1_sticker", 0.68f},
          {"delivery_pizza_2_sticker", 0.8f},
          {"delivery_pizza_3_sticker", 0.95f}},
         Color::Hex(0xff9a4d)},
        {"presents",
         {{"delivery_presents_1_sticker", 0.68f},
          {"delivery_presents_2_sticker", 0.8f},
          {"delivery_presents_3_sticker", 0.95f}},
         Color::Hex(0x9d7bea)},
    };
    return skins[size_t(deliveryIndex) % skins.size()];
}

board::DeliveryStickerData DeliverySkin::Unpack() const {
    board::DeliveryStickerData data{.StickerInitializeData = {.Id = Id}, .OutlineColor = StickerMapColor};
    for (const Stage& stage : Stages) {
        data.StickerInitializeData.Stages.push_back(engine::Sprites::Get(stage.Sprite));
        data.TargetWorldSizes.push_back(stage.TargetWorldSize);
    }
    return data;
}

}  // namespace core
