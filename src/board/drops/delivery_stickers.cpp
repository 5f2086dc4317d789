/*
 * Defines the stickers that belong to a delivery by filling in callbacks of StickerKind. Build
 * hangs a DeliveryItem on the sticker's node, Prepare fills its Data from the present delivery,
 * and the callbacks for size, price and effects then read that copy. So Prepare has to succeed
 * before any of them is of use. The book's sticker keeps no copy and asks the deliveries again
 * whenever a stage is shown.
 */
#include "board/drops/delivery_stickers.h"

#include <fmt/format.h>

#include <algorithm>

#include "board/drops/bubble.h"
#include "board/drops/custom_emitter.h"
#include "board/drops/deliveries.h"
#include "board/effects_pool.h"

namespace board {

using content::StickerInitializeData;

namespace {

/// Null while there are no deliveries, and on boards that never have any.
IDeliveries* ReadyDeliveries(const Sticker& sticker) {
    const auto* emitter = sticker.GetNode().GetInParents<CustomEmitter>();
    IDeliveries* deliveries = emitter ? emitter->Deliveries() : nullptr;
    return deliveries && deliveries->IsReady() ? deliveries : nullptr;
}

class DeliveryItem : public IInfoProvider {
  public:
    explicit DeliveryItem(Sticker& sticker) : _sticker(sticker) {}
    DeliveryStickerData Data;

    std::string Title() const override {
        // Stage indices begin at 0, levels at 1: an item with the id "rose" at index 0 is called
        // "ROSE(1lvl)".
        return fmt::format("{}({}lvl)", Name(), _sticker.CurrentStageIndex() + 1);
    }
    std::string Description() const override {
        return "<style=BalooDefault>MERGE</style> MORE TO GET THE\nDELIVERY " + Name();
    }
    std::vector<engine::Sprite> MergeStages() const override { return Data.StickerInitializeData.Stages; }

  private:
    std::string Name() const {
        std::string name = Data.StickerInitializeData.Id;
        std::ranges::transform(name, name.begin(), [](char c) { return char(std::toupper(c)); });
        return name;
    }
    Sticker& _sticker;
};

// Reads the component without a check, so it may be called only for kinds whose Build adds a
// DeliveryItem.
const DeliveryStickerData& DataOf(const Sticker& sticker) {
    return sticker.GetNode().Get<DeliveryItem>()->Data;
}

bool PrepareItem(Sticker& sticker, StickerInitializeData& data) {
    const IDeliveries* deliveries = ReadyDeliveries(sticker);
    if (!deliveries) return false;
    auto& own = sticker.GetNode().Get<DeliveryItem>()->Data;
    // A whole copy is kept, since size, bubble price and colour are asked for later, through
    // DataOf, when only the sticker is at hand.
    own = deliveries->FetchActualDeliveryStickerData();
    data = own.StickerInitializeData;
    return true;
}

void ShowItemStage(Sticker& sticker) {
    const auto& sizes = DataOf(sticker).TargetWorldSizes;
    const size_t stage = size_t(sticker.CurrentStageIndex());
    // A stage without a size of its own keeps the one set before: with three sizes, index 3
    // changes nothing.
    if (stage < sizes.size()) sticker.SetTargetWorldSize(sizes[stage]);
}

void HandOver(Sticker& sticker) {
    IDeliveries* deliveries = ReadyDeliveries(sticker);
    // Needs both running deliveries and a finished item, so it can be called at any stage.
    if (deliveries && IsFinishedDeliveryItem(sticker)) deliveries->HandleStickerMerge(sticker);
}

bool IsUnfinished(const Sticker& sticker) {
    return sticker.IsNextStageAvailable();
}

bool PrepareBookSticker(Sticker& sticker, StickerInitializeData&) {
    return ReadyDeliveries(sticker) != nullptr;
}

void ShowBookStickerStage(Sticker& sticker) {
    constexpr int FinishedStage = 2;
    const IDeliveries* deliveries = ReadyDeliveries(sticker);
    // Indices 0 and 1 get the outline. From 2 on, or without deliveries, an empty rim replaces the
    // one an earlier stage may have left.
    if (!deliveries || sticker.CurrentStageIndex() >= FinishedStage) return sticker.SetRim({});
    const engine::Color color = deliveries->FetchActualDeliveryStickerData().OutlineColor;
    sticker.SetRim({engine::Effect::Kind::Outline, color, 0.035f});
}

}  // namespace

const StickerKind DeliverySticker{
    .Name = "DeliverySticker",
    .IsCustom = true,
    .IsReshapedByStage = true,
    .Build = [](Sticker& sticker) { sticker.GetNode().Add<DeliveryItem>(sticker); },
    .Prepare = PrepareItem,
    .StageShown = ShowItemStage,
    .IsCanDragAndDrop = IsUnfinished,
    .IsCanDelete = IsUnfinished,
    .IsCanMerge =
        [](const Sticker& sticker, const Sticker& other) {
            return IsUnfinished(sticker) && !IsInBubble(sticker) && !IsInBubble(other);
        },
    .SpawnParticle =
        [](Sticker& item) {
            item.GetNode().GetInParents<Board>()->Effects().SpawnNewMergeEffectInColor(
                item.TargetWorldSize(), DataOf(item).OutlineColor, item.MainPicture());
        },
    .HandleUniquesSaves = [](Sticker& sticker, const std::string&) { HandOver(sticker); },
};

// An item at its last stage doesn't count as finished while it is in a bubble, so opening the
// bubble has to call HandOver itself.
const StickerKind DeliveryStickerInBubble = InBubble(
    "DeliveryStickerInBubble", DeliverySticker,
    {.Seconds = [](const Sticker& sticker) { return DataOf(sticker).BubbleSettings.TimeForDestroy; },
     .OpenPrice =
         [](const Sticker& sticker) {
             return DataOf(sticker).BubbleSettings.GetOpenBubblePrice(sticker.CurrentStageIndex());
         },
     .AnalyticName = [](const Sticker&) { return std::string("delivery"); },
     .IsForReward = [](const Sticker& sticker) { return DataOf(sticker).BubbleSettings.IsReward.IsTrue(); },
     .Opened = HandOver});

const StickerKind DeliveryDefaultSticker{
    .Name = "DeliveryDefaultSticker",
    .Prepare = PrepareBookSticker,
    .StageShown = ShowBookStickerStage,
};

bool IsDeliveryItem(const StickerKind& kind) {
    return &kind == &DeliverySticker || &kind == &DeliveryStickerInBubble;
}

bool IsFinishedDeliveryItem(const Sticker& sticker) {
    return IsDeliveryItem(sticker.Kind()) && !sticker.IsNextStageAvailable() && !IsInBubble(sticker);
}

}  // namespace board
