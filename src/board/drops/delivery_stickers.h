#pragma once

namespace board {

class Sticker;
struct StickerKind;

/// Items for the deliveries: merged to their last stage they leave the board. They look as the present
/// delivery does, and don't exist without one.
extern const StickerKind DeliverySticker, DeliveryStickerInBubble;
/// The stickers of the delivery's own book, in the delivery's colour until they are finished.
extern const StickerKind DeliveryDefaultSticker;

/// An item, in a bubble or not.
bool IsDeliveryItem(const StickerKind& kind);
/// One that has reached its last stage.
bool IsFinishedDeliveryItem(const Sticker& sticker);

}  // namespace board
