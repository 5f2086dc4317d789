/*
 * Builds a book's picture and carries out the pasting. Initialize lays out the backgrounds, the
 * frame and a sticker for each place, and collects the empty places in _activeStickers. Pasting
 * goes through TryDoAutoPaste with an index, which takes the place off that list, starts the
 * animation and tells the listeners. When the list runs empty, it also starts the finale.
 */
#include "book/stickers_map.h"

#include <algorithm>

#include "economy/currency/currency_storage.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards_service.h"
#include "ui/widgets.h"

namespace book {

using namespace engine;

StickersMap& StickersMap::Create(Node& scene) {
    // Created inactive. Initialize switches it on.
    Node& node = scene.AddChild("Map", false);
    node.SetLayer(Layer::Board);
    return node.Add<StickersMap>();
}

void StickersMap::Initialize(const content::LevelData& levelData,
                             const content::StickerBookRepository& repository, const Options& options) {
    _options = options;
    GetNode().SetActive(true);
    const content::StickerBookData& book = levelData.StickerBookData;
    // Without background info both pictures are still created, since Picture() and the frame need
    // the coloured one.
    AddBackground(book.BackgroundInfo.value_or(content::StickerBookStickerInfo()));
    AddFrame();

    for (size_t i = 0; i < book.StickerBookStickers.size(); ++i) {
        // The position in the level data is the sticker's identity, also for the repository and
        // the palette.
        const int index = int(i);
        auto& sticker = StickerBookMapSticker::Create(GetNode(), book.StickerBookStickers[i], index,
                                                      repository.IsStickerPasted(index));
        _instantiatedStickers.push_back(&sticker);
        if (!sticker.IsPasted()) _activeStickers.push_back(&sticker);
    }
    if (!_activeStickers.empty()) _pasteAnimations.Initialize(GetNode());
}

void StickersMap::AddBackground(const content::StickerBookStickerInfo& info) {
    auto add = [&](const char* name, const Sprite& sprite) -> engine::Picture& {
        Node& node = GetNode().AddChild(name);
        // Below the stickers.
        node.SetOrder(-1);
        return node.Add<engine::Picture>(sprite);
    };
    _paleBackground = add("PaleBackground", info.WhiteAndBlackBorder);
    _coloredBackground = add("ColoredBackground", info.Color);
    ShowColor(_options.isAllStickersPasted);
}

void StickersMap::ShowColor(bool isColored) {
    _paleBackground->GetNode().SetActive(!isColored);
    _coloredBackground->GetNode().SetActive(isColored);
}

void StickersMap::AddFrame() {
    // Wide enough to hide the picture's corners behind its own round ones.
    constexpr float Rim = 0.15f, Inner = 0.33f;
    constexpr int Above = 900;
    const Box picture = Picture();
    // The rim lies outside the picture: 0.15 on each side makes the frame 0.3 larger, and the
    // outer radius 0.33 + 0.15 leaves 0.33 inside.
    auto& frame = ui::AddPanel(GetNode(), Place::Center(picture.Center(), picture.Size() + 2 * Rim),
                               {.top = Clear,
                                .bottom = Clear,
                                .radius = Inner + Rim,
                                .rim = Rim,
                                .edge = 0.13f,
                                .edgeColor = ui::Theme::EdgeShade});
    // The panel covers the whole picture and would otherwise take the touches meant for it.
    frame.SetCatchesInput(false);
    frame.GetNode().SetName("Frame");
    frame.GetNode().SetOrder(Above);
}

StickerBookMapSticker* StickersMap::FindActive(int index) const {
    // Null for a pasted sticker as well as for an unknown index.
    auto found = std::ranges::find(_activeStickers, index, &StickerBookMapSticker::Index);
    return found == _activeStickers.end() ? nullptr : *found;
}

bool StickersMap::TryDoAutoPaste() {
    // The list keeps the order of the level data, so the front is the empty place with the lowest
    // index.
    return !_activeStickers.empty() && TryDoAutoPaste(_activeStickers.front()->Index());
}

bool StickersMap::TryDoAutoPaste(int index, std::optional<Vec2> from) {
    StickerBookMapSticker* sticker = FindActive(index);
    if (!sticker) return false;
    // Removed before anything else happens: listeners already see the place as taken, and a second
    // call during the animation returns false.
    std::erase(_activeStickers, sticker);
    _pasteAnimations.DoPasteAnimationSticker(*sticker, from, [sticker] { sticker->ShowMainSticker(); });
    if (_options.addHardBySticker) AddHard(*sticker);
    OnStickerPasted.Raise(index);
    if (_activeStickers.empty()) {
        // Raised after the last OnStickerPasted, so that sticker is stored by then. Listeners hear
        // it at once, while the finale waits until the last sticker has landed.
        OnAllStickersPasted.Raise();
        Run(FinishAnimation(_pasteAnimations.LastDuration()));
    }
    return true;
}

void StickersMap::AddHard(const StickerBookMapSticker& sticker) {
    const economy::IAPPayout gem{.Type = economy::IAPPayoutType::hard_curr, .Amount = 1};
    // The gem is granted here; the pop-up shows it coming from the sticker's place.
    economy::Rewards().HandlePayouts({gem}, economy::CurrencyPlacements::StickerPasted);
    economy::RewardsPopUp().Show(gem, sticker.GetNode().WorldPosition());
}

}  // namespace book
