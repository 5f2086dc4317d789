/*
 * Changes how many stages a sticker has by rewriting the Stages list in Prepare; StageShown then
 * works with the new list. At least one stage must be there, as the last picture is read or kept
 * without a check.
 */
#include "board/drops/stage_changers.h"

#include <algorithm>
#include <string>
#include <unordered_map>

#include "board/sticker.h"

namespace board {

using namespace engine;

namespace {

/// All copies of a sticker have the same colour, the next sticker has another one.
Color ColorOf(const std::string& stickerId) {
    constexpr Color Colors[] = {Color::Hex(0xffb52e), Color::Hex(0x5cc8f5), Color::Hex(0xff7da8),
                                Color::Hex(0x8fd65a), Color::Hex(0xa98bf0)};
    static std::unordered_map<std::string, size_t> given;
    // An id keeps the number it got when first asked for, and numbers wrap round: the sixth id
    // gets 5 % 5 = 0, the first colour again.
    return Colors[given.emplace(stickerId, given.size()).first->second % std::size(Colors)];
}

/// Takes `count` stages away, beginning with `first`; the last one stays in any case.
auto Without(size_t first, size_t count) {
    return [=](Sticker&, content::StickerInitializeData& data) {
        // Of four stages, Without(1, 1) erases index 1 and Without(0, 2) erases 0 and 1. A single
        // stage gives last = 0 and loses nothing.
        const size_t last = data.Stages.size() - 1, from = std::min(first, last);
        data.Stages.erase(data.Stages.begin() + long(from),
                          data.Stages.begin() + long(std::min(from + count, last)));
        return true;
    };
}

}  // namespace

const StickerKind StickerPlusOneStage{
    .Name = "StickerPlusOneStage",
    .Build =
        [](Sticker& sticker) {
            sticker.MainSpriteView().AddChild("Lines", false).Add<Picture>(Sprite(), White.WithAlpha(0.5f));
        },
    .Prepare =
        [](Sticker&, content::StickerInitializeData& data) {
            // Three stages a, b, c become a, b, c, c; the added stage is index 2, which StageShown
            // covers with the first picture.
            data.Stages.push_back(data.Stages.back());
            return true;
        },
    .StageShown =
        [](Sticker& sticker) {
            const bool isAddedStage = sticker.CurrentStageIndex() == sticker.MaxStageIndex() - 1;
            sticker.SetRim(isAddedStage ? Effect{Effect::Kind::Outline, ColorOf(sticker.Id()), 0.045f}
                                        : Effect{});
            Node& lines = *sticker.MainSpriteView().Find("Lines");
            lines.Get<Picture>()->SetSprite(sticker.StickerInitializeData().Stages.front());
            lines.SetActive(isAddedStage);
        },
};

const StickerKind StickerMinusOneStage{.Name = "StickerMinusOneStage", .Prepare = Without(1, 1)};
const StickerKind StickerMinusTwoStage{.Name = "StickerMinusTwoStage", .Prepare = Without(0, 2)};

}  // namespace board
