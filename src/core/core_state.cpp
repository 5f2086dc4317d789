/*
 * Runs a visit to the main board from loading its books to leaving for a sticker book or the menu.
 * Enter chooses the books and starts a global routine, which loads them and then calls Initialize.
 * Initialize finds the board in the scene, connects its signals and only then starts it. The
 * choice made on entering is kept in the members, because loading, the board, analytics and Exit
 * all work from it. Exit stops whatever is still being set up before it stores the board.
 */
#include "core/core_state.h"

#include <algorithm>

#include "board/deliveries/delivery_model.h"
#include "board/onboarding.h"
#include "board/sticker.h"
#include "config/error_events.h"
#include "config/gameplay_access.h"
#include "config/general_params.h"
#include "config/player_attributes.h"
#include "config/remote_settings.h"
#include "content/catalogue/sticker_books_informer.h"
#include "content/packs/memory_free_up.h"
#include "core/board_feedback.h"
#include "core/core_entry_point.h"
#include "core/core_pop_up.h"
#include "core/ids_controller.h"
#include "core/leave_books.h"
#include "core/pop_ups/rate_us_pop_up.h"
#include "core/sticker_book_payload.h"
#include "core/tutorials/tutor_constants.h"
#include "economy/boosters_config.h"
#include "economy/paying.h"
#include "economy/purchases/iap_service.h"
#include "economy/shop/not_enough_energy_config.h"
#include "engine/stage.h"
#include "frame/constants.h"
#include "frame/global_actions_service.h"
#include "frame/popups/pop_up_service.h"
#include "frame/rotate_phone_monitor.h"
#include "frame/scene_opening.h"
#include "live/events_system.h"
#include "services/ads/ad_service.h"
#include "services/analytics/analytics_service.h"
#include "ui/loading_pop_ups.h"
#include "ui/notice_pop_ups.h"
#include "ui/notifications.h"
#include "ui/turns.h"

namespace core {

using namespace frame;
namespace Placements = config::AttributePlacementNames;
using content::LevelInfoPtr;
using services::LevelMission;

namespace {

LevelMission Mission(const std::string& stickerBookId, LevelTypes levelType) {
    return {levelType, content::Books().GetLevelName(stickerBookId),
            content::Catalogue().GetAnalyticLevelNumber(stickerBookId), stickerBookId};
}

// A failure is reported and goes no further, so the visit continues without the freed memory.
void DeletePreviews() {
    try {
        content::MemoryFreeUpWrapper(Service<content::IBundleLoader>(), content::Catalogue(),
                                     Service<content::IPreviewLoaderService>())
            .DeletePreviews(Service<IRotatePhoneMonitor>().IsTablet());
    } catch (const std::exception& error) {
        config::ForceSendErrorEvent(config::ErrorEventType::Error,
                                    std::string("ERROR FREE UP PREVIEWS: ") + error.what());
    }
}

}  // namespace

const SceneEnum* CoreState::Scene() const {
    // Static, so that the returned address stays valid after the call.
    static constexpr SceneEnum scene = SceneEnum::Core;
    return &scene;
}

bool CoreState::IsActive() const {
    return GameStateMachine::Instance().ActiveState() == this;
}

bool CoreState::IsFirstGameStart() const {
    // The saved flag starts at 1 and drops to 0 once the board has raised OnInitialized. A player
    // who has completed a level is no beginner, even if the flag is still 1.
    return _isFirstGameStart == 1 && Constants::ActualNumberOfLevelsComplete() == 0;
}

// --- Coming ---

void CoreState::Enter() {
    ShowCurrencyBar();
    Service<IPopUpService>().ShowPopUp<ui::SoftLoadingPopUp>();
    DeletePreviews();
    // Must come before the routine, which reads the chosen books and the delivery's id.
    ChooseBooks();
    // The handle is kept so that Exit can stop a visit that is still loading.
    _initRoutine = engine::RunGlobal(OpenScene(InitRoutine()));
}

void CoreState::ChooseBooks() {
    const BaseIdsController ids(content::Catalogue());
    // The ids become the board's row of emitters; the infos below are the books to load, to report
    // and to leave at the end.
    _actualIds = ids.ActualIds();
    _activeInfos = ids.GetNeedToDownloadInfos();

    board::DeliveryModel deliveries(config::GetConfig<board::DeliveryConfig>(), content::Catalogue());
    // The selection is brought up to date before the state and the id are read from it.
    deliveries.UpdateSelectedDelivery();
    using enum board::DeliveryState;
    const board::DeliveryState state = deliveries.DeliveryState();
    // The empty id stands for no delivery in loading, on the board and in analytics alike.
    _deliveryId = state == Locked || state == DeliveriesEnd ? "" : deliveries.SelectedStickerBookId();
}

engine::Routine CoreState::InitRoutine() {
    // Works on a copy, so that the delivery does not get into _activeInfos. This is why
    // SendLevelStarts treats it separately.
    std::vector<LevelInfoPtr> books = _activeInfos;
    if (!_deliveryId.empty()) books.push_back(content::Catalogue().GetInfo(_deliveryId));
    // Name the routine before the wait: GCC 12 destroys one that is made inside `co_await` twice.
    engine::Routine loading = _books.Load(std::move(books));
    co_await std::move(loading);
    Initialize();
}

void CoreState::Initialize() {
    try {
        _entryPoint = engine::Stage::Scene().GetInChildren<CoreEntryPoint>();
        // Thrown inside the try block, so a scene without a board is reported like other failures
        // of the set-up.
        if (!_entryPoint) throw std::logic_error("the scene has no board");
        // Connected first because Initialize may raise OnInitialized before it returns. The
        // handler then clears the first-start flag, but IsFirstGameStart has already been
        // evaluated as an argument.
        Connect(*_entryPoint);
        Service<economy::IIAPService>().ActivateOffersByPlacement(Placements::NoAds);
        live::Events().BringHome();
        _entryPoint->Initialize(IsFirstGameStart(), _actualIds, _deliveryId);
        SendLevelStarts();
        Service<content::ILevelDataLoader>().PreDownloadLevelsSilent();
        // The level is captured by value, since the callback may run after this block has ended.
        if (const int level = Constants::ActualNumberOfLevelsComplete(); RateUsPopUp::IsDue(level))
            ui::ShowFirst(*_entryPoint,
                          [level] { Service<IPopUpService>().GetPopUp<RateUsPopUp>().TryShowRateUs(level); });
    } catch (const std::exception& error) {
        config::ForceSendErrorEvent(config::ErrorEventType::Error,
                                    std::string("CoreState InitRoutine Error: ") + error.what());
        // The error is passed on after the report, so the routine does not carry on as if the
        // board were ready.
        throw;
    }
}

void CoreState::SendLevelStarts() {
    // Books that are not on the device yet are left out, so no start is reported for a level that
    // cannot be played.
    for (const LevelInfoPtr& info : _activeInfos)
        if (content::Books().IsStickerBookDownloaded(info->Id))
            services::Analytics().SendLevelStart(Mission(info->Id, LevelTypes::Merge));
    if (!_deliveryId.empty() && content::Books().IsStickerBookDownloaded(_deliveryId))
        services::Analytics().SendLevelStart(Mission(_deliveryId, LevelTypes::Merge));
}

// --- What happens on the board ---

void CoreState::Connect(CoreEntryPoint& scene) {
    // The handlers below capture this reference by reference, which binds them to the service
    // itself and not to a local that ends with this method.
    auto& actions = Service<IGlobalActionsService>();
    scene.OnGoToStickerBook.SubscribeForever([this](const std::string& book) { GoToStickerBook(book); });
    scene.BackButtonClicked.SubscribeForever([this] { GoToMenu(); });
    ConnectFeedback(scene, Placements::CoreMergeInter);
    scene.OnMergeCallback.SubscribeForever([&actions](board::Sticker& sticker) {
        actions.MergeCore();
        services::Analytics().SendStickerMerged(Mission(sticker.StickerBookId(), LevelTypes::Merge));
    });
    scene.OnFullMerge.SubscribeForever([&actions](board::Sticker&) { actions.CollectCoreSticker(); });
    scene.OnEmitterComplete.SubscribeForever([](const std::string& book) {
        services::Analytics().SendLevelEnd(Mission(book, LevelTypes::Merge));
        services::Analytics().SendLevelCompleteCount(LevelTypes::Merge);
    });
    scene.OnMoveToTrash.SubscribeForever([] { services::Analytics().SendStickerMoveToTrash(); });
    scene.DeliveryElementSent.SubscribeForever([&actions] { actions.SendDeliveryElement(); });
    scene.OnNotEnoughGems.SubscribeForever([] {
        // The limit is read from the settings of Base energy, although gems are what is missing.
        // Without a limit OfferGems deals with it; with one, the matching offers are activated
        // before the shop opens.
        const bool areAdsLimited = config::GetConfig<economy::NotEnoughEnergyConfig>()
                                       ->GetData(economy::EnergyType::Base)
                                       .EnergyRewardedAdLimitData.IsEnabled;
        if (!areAdsLimited) return void(economy::OfferGems());
        Service<economy::IIAPService>().ActivateOffersByPlacement(Placements::NotEnoughHard);
        economy::OpenShop();
    });
    // Later waves raise the signal again, which merely writes the same 0. It is not cleared
    // earlier, so a first visit that is broken off still counts as the first.
    scene.OnInitialized.SubscribeForever([this] { _isFirstGameStart = 0; });
}

void CoreState::GoToMenu() {
    auto& machine = GameStateMachine::Instance();
    // The menu may not be registered as a state; the player is then told that it is coming soon.
    if (machine.Has(StateName::menu)) return machine.Enter(StateName::menu);
    Service<IPopUpService>().ShowPopUp<ui::ComingSoonPopUp>();
}

// --- Into a book ---

void CoreState::GoToStickerBook(const std::string& stickerBookId) {
    if (!GameStateMachine::Instance().Has(StateName::stickerbook)) {
        Service<IPopUpService>().ShowPopUp<ui::ComingSoonPopUp>();
        return;
    }
    // Without an ad the answer may come seconds later.
    auto enter = [this, stickerBookId] {
        if (IsActive()) EnterStickerBook(stickerBookId);
    };
    Service<config::IGameplayAccessController>().GoOn(Placements::StickerBookEnterInter, enter);
}

void CoreState::EnterStickerBook(const std::string& stickerBookId) {
    Service<services::IAdService>().HideBanner();
    const LevelInfoPtr info = content::Catalogue().GetInfo(stickerBookId);
    // Decides both the level type that is reported and which completion action is raised at the
    // end.
    const bool isDelivery =
        std::ranges::count(content::Catalogue().GetIds(content::IdsKey::Delivery), stickerBookId) > 0;
    // Fixed at entry, for comparison on the way back. If the first book was unfinished here and is
    // complete then, the player has just finished it and the config may send them to the menu. A
    // book left unfinished, or one already complete at entry, leads back to the board.
    const bool isFirstAttempt = stickerBookId == content::Catalogue().GetFirstRepository().Id() &&
                                !content::Catalogue().GetRepository(stickerBookId).IsStickerBookComplete();
    const LevelMission mission =
        Mission(stickerBookId, isDelivery ? LevelTypes::Delivery_StickerBook : LevelTypes::StickerBook);

    StickerBookStatePayload payload{.StickerBookId = stickerBookId};
    // The callbacks run in the next state, after this method has returned, so they hold copies and
    // do not use this object.
    payload.OnBackButtonClickedCallback = [stickerBookId, isFirstAttempt] {
        const bool goesToMenu =
            isFirstAttempt && content::Catalogue().GetRepository(stickerBookId).IsStickerBookComplete() &&
            config::GetConfig<board::OnboardingConfig>()->GoToMenuAfterFirstStickerBookComplete;
        GameStateMachine::Instance().Enter(goesToMenu ? StateName::menu : StateName::core);
    };
    payload.OnAllStickersPastedCallback = [mission, isDelivery] {
        services::Analytics().SendLevelEnd(mission);
        services::Analytics().SendLevelCompleteCount(LevelTypes::StickerBook);
        // Marked complete before the action is raised, so whoever reacts to it sees a finished
        // book. The back button's callback reads the same mark.
        content::Catalogue().GetRepository(mission.StickerBookId).SetStickerBookComplete();
        auto& actions = Service<IGlobalActionsService>();
        isDelivery ? actions.CompleteDeliveryBook() : actions.CompleteClassicStickerBook();
    };
    payload.OnStart = [mission] { services::Analytics().SendLevelStart(mission); };
    payload.OnStickerPasted = [] { Service<IGlobalActionsService>().PasteCoreSticker(); };

    const auto boosters = config::GetConfig<economy::BoostersConfig>();
    // A switch above both boosters: hint and auto paste each need it as well as their own setting.
    const bool areBoostersActive = boosters->IsBoostersActiveInCore.IsTrue();
    payload.ConfigurationFlags = {
        .AddHardBySticker = !config::GetConfig<config::GeneralParams>()->IsChestForCompleteLevel ||
                            info->RewardsForComplete.empty(),
        .IsHintAvailable = areBoostersActive && boosters->IsHintActiveInCore,
        .IsAutoPasteAvailable = areBoostersActive && boosters->IsAutoPasteActiveInCore};
    // The payload is moved away here and must be complete by this point.
    GameStateMachine::Instance().Enter(StateName::stickerbook, std::move(payload));
    Service<content::ILevelDataLoader>().PreDownloadLevelsSilent();
}

// --- Going ---

void CoreState::Exit() {
    // A set-up that still runs would go on in the next visit's scene.
    _initRoutine.Stop();
    _books.Stop();
    // Null when the player leaves before the books are loaded. Save itself holds back a board that
    // is not complete.
    if (_entryPoint) _entryPoint->Save();
    // Cleared so that a next visit broken off while loading does not store through this one's
    // board.
    _entryPoint = nullptr;
    std::vector<std::string> ids;
    for (const LevelInfoPtr& info : _activeInfos) ids.push_back(info->Id);
    LeaveBooks(ids);
}

}  // namespace core
