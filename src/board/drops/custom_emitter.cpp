/*
 * Holds the table of stickers that come from no book and spawns them on a board by id. The
 * position of a row is the sticker index that boards use, and the lookups lead from that index to
 * a kind or to its data. After a merge, TrySpawnWhileSideMerge first offers a reward through
 * MergeRewards and then tries a delivery item; both ways end in TrySpawn, which needs the board
 * from Initialize.
 */
#include "board/drops/custom_emitter.h"

#include <algorithm>

#include "board/drops/bubble.h"
#include "board/drops/collectables.h"
#include "board/drops/custom_stickers.h"
#include "board/drops/deliveries.h"
#include "board/drops/delivery_stickers.h"
#include "board/drops/pinata.h"
#include "config/remote_settings.h"
#include "content/catalogue/sticker_book_repository.h"
#include "frame/data_extensions.h"

namespace board {

using content::StickerInitializeData;

namespace {

struct TemplateData {
    std::string Id;
    const StickerKind* Kind;
    /// The stage with which the sticker comes.
    int StageIndex;
    // A function, so that pictures are fetched when a description is asked for and not while the
    // table is being built.
    std::function<StickerInitializeData()> Describe;
    /// Whether rewards can name it: see DroppableItemsStorage.
    bool IsReward = false;
};
// Gives the last column of the table a readable word; rows that leave it out are no rewards.
constexpr bool IsReward = true;

StickerInitializeData DescribeEnergyBall() {
    return EnergyBalls.Describe();
}
StickerInitializeData DescribeHardBall() {
    return HardBalls.Describe();
}
/// The delivery's own data replaces this when an item is made.
StickerInitializeData DescribeDelivery() {
    return {.Id = "delivery", .Stages = {nullptr}};
}
StickerInitializeData DescribeChick() {
    return {.Id = "chick",
            .TargetWorldSize = 0.8f,
            .Stages = {engine::Sprites::Get("chick_1_sticker"), engine::Sprites::Get("chick_2_sticker"),
                       engine::Sprites::Get("chick_3_sticker")}};
}
// The lambda copies the pointers and not the texts, so id and sprite must be literals or live as
// long as the table.
auto Picture(const char* id, const char* sprite, float size) {
    return [=]() -> StickerInitializeData {
        return {.Id = id, .TargetWorldSize = size, .Stages = {engine::Sprites::Get(sprite)}};
    };
}

/// Stored boards name these rows by their position: only ever add at the end.
const std::vector<TemplateData>& Templates() {
    // Built at the first call. Rows take only the addresses of kinds defined in other files, so
    // the order in which those are built doesn't matter here.
    static const std::vector<TemplateData> templates{
        {"energy_ball_1", &EnergyBall, 0, DescribeEnergyBall, IsReward},
        {"energy_ball_2", &EnergyBall, 1, DescribeEnergyBall, IsReward},
        {"energy_ball_3", &EnergyBall, 2, DescribeEnergyBall, IsReward},
        {"energy_ball_4", &EnergyBall, 3, DescribeEnergyBall, IsReward},
        {"energy_ball_5", &EnergyBall, 4, DescribeEnergyBall, IsReward},
        {"hard_ball_1", &HardBall, 0, DescribeHardBall, IsReward},
        {"hard_ball_2", &HardBall, 1, DescribeHardBall, IsReward},
        {"hard_ball_3", &HardBall, 2, DescribeHardBall, IsReward},
        {"hard_ball_4", &HardBall, 3, DescribeHardBall, IsReward},
        {"hard_ball_5", &HardBall, 4, DescribeHardBall, IsReward},
        {"pinata_key", &PinataKeySticker, 0, Picture("pinata_key", "pinata_key_sticker", 1), IsReward},
        {"pinata_chest", &OpenableChestSticker, 0, Picture("pinata_chest", "pinata_sticker", 1.3f), IsReward},
        {"delivery", &DeliverySticker, 0, DescribeDelivery},
        {"bubble_delivery_1", &DeliveryStickerInBubble, 0, DescribeDelivery},
        {"bubble_delivery_2", &DeliveryStickerInBubble, 1, DescribeDelivery},
        {"bubble_energy_ball_2", &EnergyBallInBubble, 1, DescribeEnergyBall},
        {"bubble_energy_ball_3", &EnergyBallInBubble, 2, DescribeEnergyBall},
        {"bubble_energy_ball_4", &EnergyBallInBubble, 3, DescribeEnergyBall},
        {"bubble_hard_ball_2", &HardBallInBubble, 1, DescribeHardBall},
        {"bubble_hard_ball_3", &HardBallInBubble, 2, DescribeHardBall},
        {"bubble_hard_ball_4", &HardBallInBubble, 3, DescribeHardBall},
        {"chest", &ChestSticker, 0, Picture("chest", "chest_sticker", 1.1f)},
        {"bubble_chick", &CustomStickerInBubble, 0, DescribeChick},
    };
    return templates;
}

}  // namespace

CustomEmitter::CustomEmitter(Options options)
    : _options(std::move(options)), _settings(config::GetConfig<CustomEmitterSettings>()) {
    // Keeps the order of the table, so that one sticker index fits both _data and Templates.
    for (const TemplateData& one : Templates()) _data.push_back(one.Describe());
}

std::vector<std::string> CustomEmitter::Ids() {
    std::vector<std::string> ids;
    for (const TemplateData& one : Templates()) ids.push_back(one.Id);
    return ids;
}

std::vector<std::string> CustomEmitter::RewardIds() {
    std::vector<std::string> ids;
    for (const TemplateData& one : Templates())
        if (one.IsReward) ids.push_back(one.Id);
    return ids;
}

const StickerKind* CustomEmitter::OwnedKind(const ActiveStickerInfo& stored) {
    const TemplateData* own =
        stored.IsOfNoBook() ? frame::GetOrNull(Templates(), stored.StickerIndex) : nullptr;
    // A sticker that came in a bubble counts as owned once it has been opened, and its kind is
    // still the bubbled one.
    return own && !IsInBubble(stored) ? own->Kind : nullptr;
}

// Looks for a reward row with the same described Id and the stored stage, not the stage of the
// original row. An opened bubble_energy_ball_2 merged up to stage index 2 therefore gives
// energy_ball_3. A chest or a chick has no such row and gives an empty id.
std::string CustomEmitter::RewardId(const ActiveStickerInfo& stored) {
    if (!OwnedKind(stored)) return "";
    // The index needs no check of its own, since OwnedKind has already found a row for it.
    const std::string family = Templates()[size_t(stored.StickerIndex)].Describe().Id;
    for (const TemplateData& one : Templates())
        if (one.IsReward && one.StageIndex == stored.StageIndex && one.Describe().Id == family) return one.Id;
    return "";
}

const StickerKind* CustomEmitter::GetKind(int stickerIndex) {
    const TemplateData* one = frame::GetOrNull(Templates(), stickerIndex);
    return one ? one->Kind : nullptr;
}

const StickerInitializeData* CustomEmitter::GetStickerInitializeData(int stickerIndex) {
    return frame::GetOrNull(_data, stickerIndex);
}

bool CustomEmitter::TrySpawn(const std::string& droppableId, engine::Vec2 position) {
    const auto found = std::ranges::find(Templates(), droppableId, &TemplateData::Id);
    // A draw that chose nothing ends here as well, because no row matches it.
    if (found == Templates().end()) return false;
    // The row's position becomes the sticker index: hard_ball_1 is spawned with index 5 and stage
    // 0.
    return _board->SpawnCustomSticker(int(found - Templates().begin()), found->StageIndex, position);
}

void CustomEmitter::TrySpawnWhileSideMerge(const MergedSticker& merged) {
    if (_options.areRewardsKnown())
        MergeRewards().HandleMerge(*_settings,
                                   [&](const std::string& id) { return TrySpawn(id, merged.position); });
    // Doesn't depend on areRewardsKnown, so one merge can bring both a reward and a delivery item.
    TrySpawnDelivery(merged);
}

void CustomEmitter::TrySpawnDelivery(const MergedSticker& merged) {
    if (!_options.deliveries || !_options.deliveries->IsWantingItems()) return;
    if (!IsDeliveryItem(*merged.kind)) {
        const content::StickerBookRepository book(merged.stickerBookId);
        // Once every sticker of the book is opened, its merges bring no more delivery items.
        if (book.OpenedStickersCount() < book.StickersCount())
            TrySpawn(_settings->DeliverySpawnConfig.GetRandomSideMergeId(), merged.position);
        return;
    }
    constexpr int MostBubbles = 2;
    // Only bubbles that are still closed count: with two of them on the board no third comes,
    // while opened ones leave room.
    if (std::ranges::count_if(_board->Stickers().GetStickers(DeliveryStickerInBubble),
                              [](const Sticker* item) { return IsInBubble(*item); }) < MostBubbles)
        TrySpawn(_settings->DeliverySpawnConfig.GetRandomBubbleId(merged.stageIndex), merged.position);
}

}  // namespace board
