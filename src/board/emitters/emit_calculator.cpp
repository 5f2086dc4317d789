/*
 * Works out the next sticker of a book by building a pool of all its stickers, removing what lies
 * on the board or is collected, and drawing at random from the rest. The kind decides the lowest
 * stage, the merging of pairs and which stickers have four stages. Only the template ids are kept
 * between calls, so a changed board or collection shows in the next draw without any notice.
 */
#include "board/emitters/emit_calculator.h"

#include <algorithm>

#include "board/emitters/double_game_mode.h"
#include "board/emitters/sticker_test_mode.h"
#include "board/sticker.h"
#include "board/stickers_list.h"
#include "content/catalogue/sticker_books_informer.h"

namespace board {

using PlusOneStage = EmitCalculatorKind::PlusOneStage;

// A calculator keeps only a reference to its kind, so the kinds are constants that live as long as
// the program.
const EmitCalculatorKind CoreDeliveryEmitCalculator{.Name = "CoreDeliveryEmitCalculator"};
const EmitCalculatorKind CoreDeliveryPurchasedEmitCalculator{.Name = "CoreDeliveryPurchasedEmitCalculator",
                                                             .StageIndex = 1};
const EmitCalculatorKind CoreDeliveryUpgradedEmitCalculator{.Name = "CoreDeliveryUpgradedEmitCalculator",
                                                            .IsMergingPairs = true};
const EmitCalculatorKind FourStagesEmitCalculator{.Name = "FourStagesEmitCalculator",
                                                  .Fresh = PlusOneStage::SomeFresh};
const EmitCalculatorKind FourStagesUpgradedEmitCalculator{
    .Name = "FourStagesUpgradedEmitCalculator", .IsMergingPairs = true, .Fresh = PlusOneStage::AllFresh};

// The informer and the random source are kept by reference and must outlive the calculator.
EmitCalculator::EmitCalculator(const EmitCalculatorKind& kind, content::IStickerBooksInformer& informer,
                               BoardStickers boardStickers, engine::Random& random)
    : _kind(kind), _informer(informer), _boardStickers(std::move(boardStickers)), _random(random) {}

EmitCalculator::EmitCalculator(const EmitCalculatorKind& kind, content::IStickerBooksInformer& informer,
                               const StickersListWrapper& stickers)
    : EmitCalculator(kind, informer, [&stickers](const std::string& stickerBookId) {
          // Read from the list at each call, not copied at construction, so the list must outlive
          // the calculator too.
          std::vector<IdData> found;
          for (const Sticker* sticker : stickers.GetStickers(stickerBookId))
              found.push_back({sticker->StickerIndex(), sticker->TemplateId(), sticker->CurrentStageIndex()});
          return found;
      }) {}

const EmitCalculatorKind& EmitCalculator::CoreKind() {
    // Availability is asked first: a player who is offered the mode and has also bought it gets
    // the merging of pairs, not the raised first stage.
    if (DoubleGameModeConstants::IsAvailable()) return CoreDeliveryUpgradedEmitCalculator;
    return DoubleGameModeConstants::IsDoubleGameModePurchased ? CoreDeliveryPurchasedEmitCalculator
                                                              : CoreDeliveryEmitCalculator;
}

const EmitCalculatorKind& EmitCalculator::EventKind() {
    return DoubleGameModeConstants::IsAvailable() ? FourStagesUpgradedEmitCalculator
                                                  : FourStagesEmitCalculator;
}

std::optional<IdData> EmitCalculator::CalculateEmitIdData(const std::string& stickerBookId) {
    const int depth =
        StickerTestMode::IsEnabled ? 1 : _informer.GetEmitterSettings(stickerBookId).EmitterMechanics.Depth;
    const bool isDelivery = stickerBookId == _deliveryId;
    // Three conditions must hold. The mode is read at each draw, so the switch takes effect with
    // the next sticker, without a new calculator.
    const bool isMergingPairs =
        _kind.IsMergingPairs && !isDelivery && DoubleGameModeConstants::IsDoubleGameModeActive();
    auto unit = GeneratePool(stickerBookId).GetRandomIdData(depth, isMergingPairs, _random);
    // Only raises: with a StageIndex of 1 a drawn 0 becomes 1, and a drawn 2 stays 2. The
    // delivery's stickers keep the stage they were drawn with.
    if (unit && !isDelivery) unit->StageIndex = std::max(unit->StageIndex, _kind.StageIndex);
    return unit;
}

bool EmitCalculator::IsEmpty(const std::string& stickerBookId) {
    // Uses the same pool as a draw, so both agree on what is left. Like a draw, it may be the call
    // that fixes the template ids of a book.
    return GeneratePool(stickerBookId).IsPoolEmpty();
}

UnitPool EmitCalculator::GeneratePool(const std::string& stickerBookId) {
    const auto repository = _informer.GetRepository(stickerBookId);
    // Leaves before FreshTemplateIds, so no stages are drawn for a book that is still closed.
    if (!repository.IsStickerBookOpened() || repository.IsStickerBookComplete()) return UnitPool({});
    const auto& templateIds = FreshTemplateIds(stickerBookId);
    UnitPool pool(templateIds);
    for (const IdData& sticker : _boardStickers(stickerBookId)) pool.TakeOut(sticker);
    // A collected sticker is cleared by its index, whether or not any of it still lies on the
    // board.
    for (int i = 0; i < int(templateIds.size()); ++i)
        if (repository.IsStickerOpened(i)) pool.Clear(i);
    return pool;
}

const std::vector<std::string>& EmitCalculator::FreshTemplateIds(const std::string& stickerBookId) {
    using namespace StickerTemplateIdConventions;
    // A negative count becomes 0; cast directly to size_t it would turn into a huge number.
    const size_t count = size_t(std::max(0, _informer.GetStickersCount(stickerBookId)));
    // The reference stays valid when other books are added, since an unordered_map doesn't move
    // its elements.
    std::vector<std::string>& templateIds = _freshTemplateIds[stickerBookId];
    // A list is made anew only when the number of stickers changes. That is why SetDeliveryId has
    // to come first: a list made before it would keep the default templates.
    if (templateIds.size() == count) return templateIds;
    templateIds.assign(count,
                       std::string(stickerBookId == _deliveryId ? DeliveryTemplateId : DefaultTemplateId));
    if (_kind.Fresh == PlusOneStage::None) return templateIds;

    // The number of stages is only drawn for stickers that the player has not begun.
    std::vector<size_t> fresh;
    const auto repository = _informer.GetRepository(stickerBookId);
    const auto begun = _boardStickers(stickerBookId);
    for (size_t i = 0; i < count; ++i)
        if (!repository.IsStickerOpened(int(i)) && std::ranges::none_of(begun, [&](const IdData& sticker) {
                return size_t(sticker.IndexInPool) == i;
            }))
            fresh.push_back(i);
    if (_kind.Fresh == PlusOneStage::SomeFresh) {
        const float share = _informer.GetEmitterSettings(stickerBookId).EmitterMechanics.PlusOneStagePercent;
        // Shuffled before the cut, or the lowest indices would get the extra stage each time.
        _random.Shuffle(fresh);
        // The cast rounds down: a share of 0.25 of 10 fresh stickers gives 2.5, so 2 remain. The
        // clamp keeps resize from growing the list with zeros.
        fresh.resize(size_t(std::clamp(share, 0.0f, 1.0f) * float(fresh.size())));
    }
    for (size_t index : fresh) templateIds[index] = PlusOneStageTemplateId;
    return templateIds;
}

}  // namespace board
