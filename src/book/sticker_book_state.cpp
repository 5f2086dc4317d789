/*
 * Runs a visit to one sticker book, from loading its content to leaving. Enter keeps the payload
 * and starts InitRoutine, which waits for the download and then either opens the book through
 * TryInitialize or asks the player in OfferRetry. Once open, the scene's signals drive everything
 * through the handlers made in Connect. The end comes in two steps that share _completeRewards:
 * SetLevelAsPassed creates and grants the rewards, and ShowRewards plays them later. Exit stops
 * the routines and lets go of the scene and the book.
 */
#include "book/sticker_book_state.h"

#include "board/emitters/sticker_test_mode.h"
#include "book/complete_rewards_routine.h"
#include "book/sticker_book_entry_point.h"
#include "book/sticker_book_tutor.h"
#include "config/gameplay_access.h"
#include "config/general_params.h"
#include "config/player_attributes.h"
#include "config/remote_settings.h"
#include "content/catalogue/sticker_books_informer.h"
#include "core/core_pop_up.h"
#include "core/tutorials/hint_service.h"
#include "economy/currency/currency_storage.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/shop/not_enough_energy_pop_up.h"
#include "engine/stage.h"
#include "engine/time.h"
#include "frame/audio_service.h"
#include "frame/constants.h"
#include "frame/global_actions_service.h"
#include "frame/scene_opening.h"
#include "frame/vibration_service.h"
#include "services/ads/ad_service.h"
#include "services/analytics/analytics_service.h"
#include "ui/loading_pop_ups.h"
#include "ui/notice_pop_ups.h"
#include "ui/turns.h"

namespace book {

using namespace frame;
namespace Placements = config::AttributePlacementNames;

namespace {

void Call(const std::function<void()>& callback) {
    // Callbacks in the payload are optional, and calling an empty std::function would throw.
    if (callback) callback();
}

}  // namespace

void BuildStickerBookScene(engine::Node& root) {
    StickerBookTutor::Define();
    root.AddChild("StickerBookEntryPoint").Add<StickerBookEntryPoint>();
}

const SceneEnum* StickerBookState::Scene() const {
    // Static, because the caller gets a pointer that must outlive this call.
    static constexpr SceneEnum scene = SceneEnum::StickerBook;
    return &scene;
}

// --- Coming ---

void StickerBookState::Enter(core::StickerBookStatePayload payload) {
    _payload = std::move(payload);
    Service<IPopUpService>().ShowPopUp<ui::SoftLoadingPopUp>();
    // May be null. Then nothing is downloaded, TryInitialize fails and the player is offered a
    // retry.
    _activeLevelInfo = content::Books().GetInfo(_payload.StickerBookId);
    Constants::LastActiveStickerBookId = _payload.StickerBookId;
    Constants::LastActiveLevelType = LevelTypes::StickerBook;
    economy::RewardsPopUp().SmartCurrencyView().SetInteractToAll(true);
    _initRoutine = engine::RunGlobal(OpenScene(InitRoutine()));
}

engine::Routine StickerBookState::InitRoutine() {
    if (_activeLevelInfo) {
        // A server may stay silent. The download goes on while the player decides. What only has to be read
        // from the device comes, however slow the phone is.
        constexpr double Patience = 20;
        _download =
            engine::RunGlobal(Service<content::ILevelDataLoader>().DownloadLevels({_activeLevelInfo}, {}));
        // The deadline is fixed when the lambda is made. Begun at second 100, the wait ends at 120
        // if the content still isn't on the device; if it is, the wait lasts until the loader has
        // finished.
        std::function<bool()> isDecided = [this, deadline = engine::Time::RealNow() + Patience] {
            if (!_download.IsRunning()) return true;
            return engine::Time::RealNow() > deadline &&
                   !Service<content::ILevelDataLoader>().IsOnDevice(*_activeLevelInfo);
        };
        co_await engine::Until(isDecided);
        _download.Stop();
    }
    // The end of the wait doesn't mean success, so only the presence of the level data decides.
    if (!TryInitialize()) OfferRetry();
}

bool StickerBookState::TryInitialize() {
    const auto levelData =
        _activeLevelInfo ? Service<content::ILevelDataLoader>().TryGetLevelData(*_activeLevelInfo) : nullptr;
    // Fails before the scene is touched, so a failed attempt leaves no subscriptions behind.
    if (!levelData) return false;
    _entryPoint = engine::Stage::Scene().GetInChildren<StickerBookEntryPoint>();
    // Connected before Initialize, so that signals raised while the book opens are heard.
    Connect(*_entryPoint);
    Service<services::IAdService>().TryShowBanner(Placements::Stickerbook_banner_show);
    // Replaces whatever the payload brought. The flag is stored in the payload because
    // SetLevelAsPassed hands the same flags to the rewards.
    _payload.ConfigurationFlags.IsAutoPasteAnimationOn =
        config::GetConfig<config::GeneralParams>()->IsAutoPasteAnimationOn.IsTrue();
    const bool isAutoPasting =
        _entryPoint->Initialize(_payload.StickerBookId, levelData, _payload.ConfigurationFlags);
    Call(_payload.OnStart);
    if (!isAutoPasting) Service<core::IHintService>().TryStartStickerBookTutor();
    ui::HideLoading();
    // A new pack may lack the last stickers that were missing.
    if (_entryPoint->IsAllStickersPasted() &&
        !content::Books().GetRepository(_payload.StickerBookId).IsStickerBookComplete()) {
        // No sticker is left whose pasting could raise the signals, so both steps are done here.
        // This order matters, since ShowRewards plays what SetLevelAsPassed creates. A book
        // already marked complete doesn't get here, and so isn't rewarded again on each visit.
        SetLevelAsPassed();
        ShowRewards();
    }
    return true;
}

/// The book's content can't be loaded: the player tries again or goes back.
void StickerBookState::OfferRetry() {
    ui::HideLoading();
    // Hide this window: it says the same, and would cover the book that opens in the end.
    auto& noInternet = Service<IPopUpService>().GetPopUp<ui::NoInternetPopUp>();
    if (noInternet.IsOpen()) noInternet.HidePopUp();
    Service<IPopUpService>().GetPopUp<ui::AreYouSurePopUp>().ShowPopUp(
        "This book could not be opened. Try again?", [this](bool isSure) {
            // The answer may come after the player has left this state.
            if (GameStateMachine::Instance().ActiveState() != this) return;
            // Yes enters this same state anew with the same payload, which repeats the whole
            // loading. No takes the way back that the payload gives.
            isSure ? GameStateMachine::Instance().Enter(StateName::stickerbook, _payload)
                   : Call(_payload.OnBackButtonClickedCallback);
        });
}

void StickerBookState::Connect(StickerBookEntryPoint& scene) {
    // The subscriptions are never taken back, so connect a scene only once, or each reaction would
    // run twice.
    scene.OnAllStickersPasted.SubscribeForever([this] { SetLevelAsPassed(); });
    scene.OnNextLevelButtonClicked.SubscribeForever([this] { Leave(); });
    scene.OnHomeButtonClicked.SubscribeForever([this] { Leave(); });
    scene.OnSettingsButtonClicked.SubscribeForever([] { core::ShowPopUpOrComingSoon("SettingsPopUp"); });
    scene.FinishAnimationEnd.SubscribeForever([this] { ShowRewards(); });
    scene.OnStickerPasted.SubscribeForever([this] {
        frame::Vibrate();
        Service<IAudioService>().PlaySound(KindOfSound::PasteSticker);
        Call(_payload.OnStickerPasted);
        if (board::StickerTestMode::IsEnabled) _entryPoint->FocusNextSticker();
    });
    scene.HintActivated.SubscribeForever([this](economy::CurrencyType type) {
        services::Analytics().SendPowerUpUsage(
            {LevelTypes::StickerBook, content::Books().GetLevelName(_payload.StickerBookId),
             content::Catalogue().GetAnalyticLevelNumber(_payload.StickerBookId), _payload.StickerBookId},
            Service<economy::IMultiCurrencyStorage>().Get(type).Type(), 1);
        Service<IGlobalActionsService>().UseHint();
    });
    economy::NotEnoughEnergyPopUp::OfferGemsIn(scene);
}

// --- The end of the book ---

void StickerBookState::SetLevelAsPassed() {
    // The book is marked last. As long as the mark is missing, TryInitialize treats a book full of
    // stickers as one that still has to be rewarded.
    _completeRewards = std::make_shared<StickerBookCompleteRewardsRoutine>(
        *_entryPoint, _payload.StickerBookId, _entryPoint->StickersCount(), _payload.ConfigurationFlags);
    _completeRewards->GrantImmediateRewards();
    Call(_payload.OnAllStickersPastedCallback);
    MarkComplete();
}

void StickerBookState::MarkComplete() const {
    auto repository = content::Books().GetRepository(_payload.StickerBookId);
    if (!repository.IsStickerBookComplete()) repository.SetStickerBookComplete();
}

void StickerBookState::ShowRewards() {
    // A magic wand also ends the book while the player looks at the settings.
    if (_completeRewards)
        ui::ShowInTurn(*_entryPoint, [scene = _entryPoint, rewards = _completeRewards] {
            scene->Run(StickerBookCompleteRewardsRoutine::PlayAnimationsRoutine(rewards));
        });
    Call(_payload.OnFinishAnimationEnd);
}

// --- Going ---

void StickerBookState::Leave() {
    using services::TutorStep;
    services::Analytics().SendTutorMissionEnd(TutorStep::click_play);
    services::Analytics().SendTutorMissionStart(TutorStep::click_buy_energy);
    // Both the home and the next button lead here. The state isn't changed directly: the payload's
    // callback decides where to go, once the access controller lets the player go on.
    Service<config::IGameplayAccessController>().GoOn(Placements::StickerBookExitInter, [this] {
        // The button may have been tapped twice.
        if (GameStateMachine::Instance().ActiveState() != this) return;
        Service<economy::IIAPService>().TriggerOffersOnArrival(Placements::EnterLevelFromStickerBook);
        Call(_payload.OnBackButtonClickedCallback);
    });
}

void StickerBookState::Exit() {
    // Stopped first, so that a book can't open any more while the state is being left.
    _initRoutine.Stop();
    _download.Stop();
    Service<services::IAdService>().HideBanner();
    Service<IPopUpService>().ShowPopUp<ui::SoftLoadingPopUp>();
    // Null if the content was never loaded.
    if (_entryPoint) _entryPoint->StopAutoPasteAnimation();
    _entryPoint = nullptr;
    _completeRewards.reset();
    if (_activeLevelInfo) content::Books().Unload(_payload.StickerBookId);
}

}  // namespace book
