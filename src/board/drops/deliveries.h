#pragma once

#include <vector>

#include "board/deliveries/delivery_config.h"
#include "content/catalogue/level_data.h"

namespace board {

class Sticker;

/// How the items of the present delivery look and what their bubbles cost.
struct DeliveryStickerData {
    content::StickerInitializeData StickerInitializeData;
    std::vector<float> TargetWorldSizes;  ///< By stage.
    board::BubbleSettings BubbleSettings;
    engine::Color OutlineColor;
};

/// What a board's stickers need of the deliveries, whose rules are in board/deliveries/. A board without them
/// has neither delivery items nor stickers of a delivery's book.
class IDeliveries {
  public:
    virtual ~IDeliveries() = default;
    /// Whether there are deliveries now.
    virtual bool IsReady() const = 0;
    /// Whether the present book still has stickers to give, so that more items are worth merging.
    virtual bool IsWantingItems() const = 0;
    /// Call it only while IsReady.
    virtual DeliveryStickerData FetchActualDeliveryStickerData() const = 0;
    /// An item that has reached its last stage is taken off the board and counted.
    virtual void HandleStickerMerge(Sticker& sticker) = 0;
};

}  // namespace board
