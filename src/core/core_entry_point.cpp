/*
 * Sets up the main board for one visit and lays out its first stickers. Initialize fills the
 * options, has the base class assemble the scene from them, connects the deliveries and only then
 * lays out stickers. A restored board, the first board and the second book's wave all end in
 * Ready, which allows saving and raises OnInitialized. That can happen before Initialize returns,
 * so subscriptions have to be in place by then. Later waves come through DoOnboardingSpawn and
 * raise the signal again, so its handlers must bear being called repeatedly.
 */
#include "core/core_entry_point.h"

#include <algorithm>
#include <limits>

#include "board/drops/custom_emitter.h"
#include "board/drops/droppable_items.h"
#include "board/drops/pinata.h"
#include "board/emitters/emit_calculator.h"
#include "board/merge_count.h"
#include "board/onboarding.h"
#include "board/sticker.h"
#include "config/remote_settings.h"
#include "content/catalogue/sticker_books_informer.h"
#include "core/deliveries/delivery_engine.h"
#include "core/deliveries/delivery_tutor.h"
#include "core/deliveries/delivery_view.h"
#include "core/tutorials/collectable_tutor.h"
#include "core/tutorials/core_tutor.h"
#include "core/tutorials/tutor_constants.h"
#include "economy/shop/not_enough_energy_pop_up.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"

namespace core {

using namespace engine;
using board::ActiveStickerInfo;
using Infos = std::vector<ActiveStickerInfo>;

namespace {

// Used for the delivery view's distance from the right edge and for the room the emitters leave
// there, so both move together.
constexpr float RowMargin = 36;

Infos GetInfos(const board::OnboardingSpawnOrderConfig& order, const std::string& stickerBookId) {
    const auto book = content::Catalogue().GetRepository(stickerBookId);
    return order.GetInfos(stickerBookId, book.OpenedStickersCount(), book.StickersCount());
}

}  // namespace

void CoreEntryPoint::Initialize(bool isFirstGameStart, std::vector<std::string> stickerBookIds,
                                std::string deliveryId) {
    // Comes first because the size function below takes its own share of the config and the spawn
    // routines read their delay from it.
    _onboarding = config::GetConfig<board::OnboardingConfig>();
    Options options;
    options.stickerBookIds = std::move(stickerBookIds);
    options.calculator = &board::EmitCalculator::CoreKind();
    // The function is called after the options have been moved away, so it holds the config and
    // the first book's id by value. An entry with Index 3 and multiplier 1.5 enlarges sticker 3 of
    // the first book to 1.5; stickers without an entry, and those of other books, keep 1.
    if (frame::Constants::ActualNumberOfLevelsComplete() == 0 && !options.stickerBookIds.empty())
        options.board.sizeFactor = [onboarding = _onboarding, first = options.stickerBookIds.front()](
                                       const std::string& stickerBookId, int stickerIndex) {
            if (stickerBookId == first)
                for (const auto& size : onboarding->GetOverrideSizes())
                    if (size.Index == stickerIndex) return size.TargetWorldSizeMultiplier;
            return 1.0f;
        };
    // Must run before Assemble, since it still writes into the options that Assemble takes over.
    DeliveryEngine& deliveries = BuildDeliveries(options, std::move(deliveryId));
    Assemble(std::move(options));
    ConnectDeliveries(deliveries);
    // Subscribed before the stickers are laid out, because restoring a board can raise
    // OnInitialized within the next call.
    Keep(OnInitialized.Subscribe([this] { TakeDroppableItems(); }));
    SpawnFirstStickers(isFirstGameStart);
    CoreTutor::Create(*this);
    // A player who leaves during the lesson is not taught again.
    if (TutorConstants::IsCollectableMergeHardTutorStarted)
        TutorConstants::IsCollectableMergeHardTutorComplete = true;
    auto& energyPopUp = frame::Service<frame::IPopUpService>().GetPopUp<economy::NotEnoughEnergyPopUp>();
    // The pop-up belongs to a service and serves other kinds of energy too, hence the kept
    // subscription and the check for Base.
    Keep(energyPopUp.OnEnergyBuy.Subscribe([this, &energyPopUp] {
        if (energyPopUp.EnergyType() == economy::EnergyType::Base) CollectableTutor::TryStart(*this);
    }));
    DeliveryTutor::TryStart(*this, deliveries);
    deliveries.TryDeleteDeliveryStickers();
}

// --- Beside the books ---

DeliveryEngine& CoreEntryPoint::BuildDeliveries(Options& options, std::string deliveryId) {
    auto& deliveries = GetNode().AddChild("Deliveries").Add<DeliveryEngine>(std::move(deliveryId));
    options.deliveries = &deliveries;
    // The delivery view takes the emitter's width plus 36 from the right edge; the other 10 keep
    // the row clear of it.
    options.emitters.rightMargin = board::Emitter::Size.x + RowMargin + 10;
    return deliveries;
}

void CoreEntryPoint::ConnectDeliveries(DeliveryEngine& deliveries) {
    const Vec2 size = board::Emitter::Size;
    // Half the height is added so that the view's middle, not its top, lies on the emitters' line:
    // with a height of 200 the top is at -120 for a line at -220, and likewise for
    // EmittersFromTop.
    auto& view = DeliveryView::Create(Interface(),
                                      Place::At({1, 1}, {-RowMargin, size.y / 2 - EmittersFromTop}, size));
    deliveries.Initialize(Board(), Emitters(), Calculator(), view);
    deliveries.PayForItemsLeft(GetOptions().board.saveKey);
    deliveries.OnSend.SubscribeForever([this] { DeliveryElementSent.Raise(); });
    Keep(OnInitialized.Subscribe([&deliveries] { deliveries.GiveWaitingStickers(); }));
}

void CoreEntryPoint::TakeDroppableItems() {
    // OnInitialized comes after each wave, so a spawner already on the node marks a later call.
    // Surplus bats are cleaned up only on the first one.
    if (auto* spawner = GetNode().Get<board::DroppableItemsAutoSpawner>())
        return spawner->SpawnPendingItems();
    GetNode().Add<board::DroppableItemsAutoSpawner>(Board(), CustomEmitter(), Vec2(0));
    board::CleanUpSurplusBats(Board());
}

// --- The first stickers ---

void CoreEntryPoint::SpawnFirstStickers(bool isFirstGameStart) {
    // Nothing is restored here. If the book is not loaded, or the player leaves during the wave,
    // Ready is not reached, CoreState's first-start flag stays 1 and the next visit begins this
    // board anew.
    if (isFirstGameStart && !GetOptions().stickerBookIds.empty()) {
        const std::string& first = GetOptions().stickerBookIds.front();
        // The board cannot begin without its book. The player comes back here once the book is loaded.
        if (content::Books().IsStickerBookDownloaded(first))
            Run(SpawnOneAfterAnother(GetInfos(_onboarding->FirstBoard(), first), {}));
        return;
    }
    // Has to precede the check below, which looks for the second book's stickers on the board.
    RestoreBoard();
    if (IsSecondBookUntouched())
        Run(SpawnForLevelTwo());
    else
        Ready();
}

// Index 1 is the second book. One sticker of it, opened or on the board, is enough to keep the
// free wave from being given again.
bool CoreEntryPoint::IsSecondBookUntouched() const {
    if (frame::Constants::ActualNumberOfLevelsComplete() != 1) return false;
    auto& catalogue = content::Catalogue();
    const std::string second = catalogue.GetId(1);
    return catalogue.GetRepository(second).OpenedStickersCount() == 0 && !Board().HasStickersOf(second);
}

void CoreEntryPoint::Ready() {
    // Allowed before the signal, so that handlers already find a board that may be stored.
    Board().SetCanSave(true);
    OnInitialized.Raise();
}

// The list is taken by value because the routine needs it across its waits. An empty list still
// leads to Ready and onComplete.
Routine CoreEntryPoint::SpawnOneAfterAnother(Infos infos, std::function<void()> onComplete) {
    // Keeps a half laid out wave from being stored.
    Board().SetCanSave(false);
    for (const ActiveStickerInfo& info : infos) {
        Board().SpawnElementFromEmitter(info.EmitterId, info.StickerIndex, info.TemplateId, info.StageIndex);
        co_await Seconds(_onboarding->DelayBetweenAutoSpawn);
    }
    Ready();
    if (onComplete) onComplete();
}

// Counts attempts, not stickers: with a count of 5 and two failed attempts, three stickers drop
// and only those three are followed by a wait.
Routine CoreEntryPoint::AutoSpawn(int count) {
    for (int i = 0; i < count; ++i)
        if (Emitters().TryAutoSpawn()) co_await Seconds(_onboarding->DelayBetweenAutoSpawn);
}

Routine CoreEntryPoint::SpawnForLevelTwo() {
    co_await AutoSpawn(_onboarding->AutoSpawnCountOnLevel2);
    Ready();
}

void CoreEntryPoint::DoOnboardingSpawn(const Infos& activeStickerInfos, std::function<void()> onComplete) {
    auto& catalogue = content::Catalogue();
    // An opened sticker counts as owned without limit, so it is never missing. Otherwise merges
    // are added to the copies, since a merge leaves one sticker of two: 2 copies with a merge
    // count of 1 make 3.
    auto getOwnedCount = [&](const std::string& book, int index) {
        if (catalogue.GetRepository(book).IsStickerOpened(index)) return std::numeric_limits<int>::max();
        auto copies = Board().Stickers().GetStickers(book);
        // Removes pointers from the local list only; the stickers stay on the board.
        std::erase_if(copies, [=](const auto* one) { return one->StickerIndex() != index; });
        return int(copies.size()) + board::CalculateMergeCount(copies);
    };
    // The missing stickers are worked out before the routine starts, while the locals that
    // getOwnedCount refers to still exist.
    Run(SpawnOneAfterAnother(board::GetMissingStickers(activeStickerInfos, getOwnedCount),
                             std::move(onComplete)));
}

Infos CoreEntryPoint::SecondWave() const {
    return GetInfos(_onboarding->FirstLevelConfig, content::Catalogue().GetFirstRepository().Id());
}

}  // namespace core
