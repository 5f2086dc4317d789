/*
 * Defines a sticker kind whose bubble lasts 300 seconds and opens for 3 gems or an ad, whatever
 * the stage.
 */
#include "board/drops/custom_stickers.h"

#include "board/drops/bubble.h"

namespace board {

const StickerKind CustomStickerInBubble =
    InBubble("StickerInBubble", {.Name = "CustomSticker", .IsCustom = true},
             {.Seconds = [](const Sticker&) { return 300.0f; },
              .OpenPrice = [](const Sticker&) { return 3; },
              .AnalyticName = [](const Sticker&) { return std::string("bubble"); }});

}  // namespace board
