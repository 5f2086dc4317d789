#pragma once

namespace board {

class Sticker;
struct StickerKind;

/// Items for the deliveries. They leave the board when they are merged to their last stage. Their look comes
/// from the present delivery; without one they don't exist.
extern const StickerKind DeliverySticker, DeliveryStickerInBubble;
/// The stickers of the delivery's own book, in the delivery's colour until they are finished.
extern const StickerKind DeliveryDefaultSticker;

/// Whether this is an item for a delivery, in a bubble or not.
bool IsDeliveryItem(const StickerKind& kind);
/// Whether this is such an item at its last stage.
bool IsFinishedDeliveryItem(const Sticker& sticker);

}  // namespace board
