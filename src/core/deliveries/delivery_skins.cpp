#include "core/deliveries/delivery_skins.h"

#include <algorithm>

namespace core {

namespace {

const std::vector<DeliverySkin>& Skins() {
    using engine::Color;
    static const std::vector<DeliverySkin> skins{
        {"flowers",
         {{"delivery_flowers_1_sticker", 0.68f},
          {"delivery_flowers_2_sticker", 0.8f},
          {"delivery_flowers_3_sticker", 0.95f}},
         Color::Hex(0xf58ac0),
         "delivery_flowers_van_sticker",
         "delivery_flowers_box_sticker"},
        {"pizza",
         {{"delivery_pizza_1_sticker", 0.68f},
          {"delivery_pizza_2_sticker", 0.8f},
          {"delivery_pizza_3_sticker", 0.95f}},
         Color::Hex(0xff9a4d),
         "delivery_pizza_van_sticker",
         "delivery_pizza_box_sticker"},
        {"presents",
         {{"delivery_presents_1_sticker", 0.68f},
          {"delivery_presents_2_sticker", 0.8f},
          {"delivery_presents_3_sticker", 0.95f}},
         Color::Hex(0x9d7bea),
         "delivery_presents_van_sticker",
         "delivery_presents_box_sticker"},
    };
    return skins;
}

}  // namespace

const DeliverySkin& GetDeliverySkin(int deliveryIndex) {
    return Skins()[size_t(deliveryIndex) % Skins().size()];
}

const DeliverySkin& GetDeliverySkin(std::string_view skinId) {
    const auto found = std::ranges::find(Skins(), skinId, &DeliverySkin::Id);
    return found == Skins().end() ? Skins().front() : *found;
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
