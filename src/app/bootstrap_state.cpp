#include "app/bootstrap_state.h"

#include "app/game_load_state.h"
#include "app/live_events.h"
#include "app/notification_sources.h"
#include "app/scenes.h"
#include "board/drops/droppable_items.h"
#include "board/emitters/double_game_mode.h"
#include "book/sticker_book_state.h"
#include "config/gameplay_access.h"
#include "config/general_params.h"
#include "config/network_monitor.h"
#include "config/player_attributes.h"
#include "config/remote_config_service.h"
#include "config/remote_settings_service.h"
#include "config/remote_time_service.h"
#include "content/catalogue/changed_catalogue.h"
#include "content/catalogue/sticker_books_informer.h"
#include "content/packs/remote_sprite_provider.h"
#include "content/packs/smart_bundle_loader.h"
#include "core/core_state.h"
#include "core/deliveries/delivery_engine.h"
#include "core/tutorials/hint_service.h"
#include "core/tutorials/maskable_tutor.h"
#include "debug/debug_controls.h"
#include "debug/hidden_entry.h"
#include "economy/connect_services.h"
#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "economy/paying.h"
#include "economy/purchases/iap_data.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "engine/game_loop.h"
#include "engine/preferences.h"
#include "events/daily_tasks/pinata_links.h"
#include "events/event_board/event_board_state.h"
#include "frame/audio_service.h"
#include "frame/global_actions_service.h"
#include "frame/popups/pop_up_service.h"
#include "frame/rotate_phone_monitor.h"
#include "frame/tickable_service.h"
#include "frame/vibration_service.h"
#include "live/events_system.h"
#include "menu/menu_state.h"
#include "menu/settings_pop_up.h"
#include "minigame/fruit_state.h"
#include "minigame/leaderboard/local_leaderboard_screen.h"
#include "platform/local_ads.h"
#include "platform/local_games_service.h"
#include "platform/local_leaderboards.h"
#include "platform/local_store.h"
#include "profile/player_info_provider.h"
#include "services/ads/ad_service.h"
#include "services/cloud/authenticator_service.h"
#include "services/cloud/remote_cloud_service.h"
#include "services/leaderboard_service.h"
#include "services/notifications/push_notifications_service.h"
#include "ui/hints/universal_hint_service.h"
#include "ui/loading_pop_ups.h"
#include "ui/notice_pop_ups.h"
#include "ui/notifications.h"
#include "ui/preview_fetcher.h"
#include "ui/publisher/privacy_policy_update_ui.h"
#include "ui/test_ads.h"
#include "ui/turns.h"

namespace app {

using namespace frame;

namespace {

std::vector<SceneInformation> Scenes() {
    using engine::LoadMode;
    return {{SceneEnum::FallStickerMerge, LoadMode::Single, "FallStickerMerge"},
            {SceneEnum::GameLoadState, LoadMode::Single, "GameLoad"},
            {SceneEnum::Core, LoadMode::Single, "Core"},
            {SceneEnum::Menu, LoadMode::Single, "Menu"},
            {SceneEnum::StickerBook, LoadMode::Single, "StickerBook"},
            {SceneEnum::StoryLineEvent, LoadMode::Single, "StoryLineEvent"},
            {SceneEnum::BigStickerBookEvent, LoadMode::Single, "BigStickerBookEvent"}};
}

/// The access controller's window is one of the interface's pop-ups.
class NoInternetScreen : public config::INoInternetScreen {
  public:
    void Show(std::function<void()> retry) override { PopUp().Show(std::move(retry)); }
    void ShowBlocking(std::function<void()> retry, bool isRetryFailure) override {
        PopUp().ShowBlocking(std::move(retry), isRetryFailure);
    }
    void Hide() override { PopUp().HidePopUp(); }

  private:
    static ui::GameLoadNoInternetPopUp& PopUp() {
        return Service<IPopUpService>().GetPopUp<ui::GameLoadNoInternetPopUp>();
    }
};

content::LevelLoadingMessages LoadingMessages(IPopUpService& popUps) {
    auto showCantLoad = [&popUps] {
        auto show = [&popUps] {
            popUps.GetPopUp<ui::NoInternetPopUp>().ShowCantLoadLevels();
            return true;
        };
        // Books also load while the player does something else.
        const bool isAwaited =
            popUps.GetPopUp<ui::LoadingPopUp>().IsOpen() || popUps.GetPopUp<ui::SoftLoadingPopUp>().IsOpen();
        isAwaited ? void(show()) : ui::OfferInBreak("can't load levels", show);
    };
    return {.SetLoadingText =
                [&popUps](const std::string& levelName) {
                    popUps.GetPopUp<ui::LoadingPopUp>().SetLoadingText(levelName);
                    popUps.GetPopUp<ui::SoftLoadingPopUp>().SetLoadingText(levelName);
                },
            .ShowCantLoadLevels = showCantLoad};
}

std::unique_ptr<profile::PlayerInfoProvider> MakeProfile() {
    auto load = [](const std::string& stem) {
        std::vector<engine::Sprite> sprites;
        for (int i = 1; engine::Sprites::Has(stem + std::to_string(i)); ++i)
            sprites.push_back(engine::Sprites::Get(stem + std::to_string(i)));
        return sprites;
    };
    return std::make_unique<profile::PlayerInfoProvider>(load("avatar_"), load("frame_"));
}

/// Tells analytics about books.
void ConnectAnalytics(content::IStickerBooksInformer& books, content::ILevelConfigsContainer& catalogue) {
    auto& sources = services::Sources;
    sources.Activity = [&books](const std::string& id) -> services::AnalyticsSources::BookActivity {
        auto book = books.GetStickerBookAnalyticRepository(id);
        return {book->MergeCount, book->DealCount, book->SecondsInMerge, book->SecondsInStickerBook};
    };
    sources.Progress = [&books](const std::string& id) -> services::AnalyticsSources::BookProgress {
        auto book = books.GetRepository(id);
        return {book.OpenedStickersCount(), book.PastedStickersCount()};
    };
    sources.Level = [&](const std::string& id) -> services::AnalyticsSources::BookLevel {
        return {books.GetLevelName(id), catalogue.GetAnalyticLevelNumber(id)};
    };
    sources.CountMerge = [&books](const std::string& id) {
        books.GetStickerBookAnalyticRepository(id)->IncreaseMergeCount(1);
    };
}

GameLoadState& LoadState() {
    return static_cast<GameLoadState&>(GameStateMachine::Instance().GetState(StateName::gameload));
}

/// Makes the player a new one. Values that the old game writes while it ends are forgotten, too. Downloads
/// stay, since they belong to the device.
void EraseProgress() {
    Service<services::IRemoteCloudService>().ClearAll();
    engine::GameLoop::Restart([] {
        engine::Preferences::DeleteAll();
        StartGame();
    });
}

void ConnectDebugTools() {
    // The place where other games show their version; players find nothing here.
    menu::SettingsPopUp::Extras = [](engine::Node& sheet) {
        debug::HiddenEntry::Create(sheet, engine::Place::At({0, 0}, {0, 0}, {130, 130}));
    };
    debug::DebugLinks::RestartGame = [] { engine::GameLoop::Restart(StartGame); };
    debug::DebugLinks::ReloadGame = GameLoadState::ReloadGameAfterLongAFK;
    debug::DebugLinks::RegisterPushNotifications = [] {
        services::RegisterNotificationsWrapper(Service<services::IPushNotificationsService>())
            .RegisterPushNotifications();
    };
    debug::DebugLinks::FreeMemory = [] { LoadState().FreeMemory(); };
}

/// The order is fixed: it is also that of the ticks, and each service may use those before it.
void RegisterServices(engine::Component& host, engine::Node& popUpParent) {
    auto& all = AllServices::Container();
    auto games = std::make_shared<platform::LocalGamesService>(engine::GameLoop::DataFolder() / "cloud");

    all.RegisterSingle<IRotatePhoneMonitor>(std::make_unique<RotatePhoneMonitor>(host));
    if (!all.Single<IRemoteTimeService>())  // After a day away, the one with the time is there.
        all.RegisterSingle<IRemoteTimeService>(std::make_unique<config::RemoteTimeService>());
    auto& popUps = all.RegisterSingle<IPopUpService>(
        std::make_unique<PopUpService>(PopUpServiceData{.Parent = popUpParent}));
    all.RegisterSingle<ISceneLoaderService>(std::make_unique<SceneLoader>(Scenes()));
    auto& analytics = all.RegisterSingle<services::IAnalyticsService>(
        std::make_unique<services::AnalyticsService>(std::make_unique<platform::LocalAnalytics>()));
    auto& bundles = all.RegisterSingle<content::IBundleLoader>(std::make_unique<content::BundleLoader>());
    all.RegisterSingle<IVibrationService>(std::make_unique<VibrationService>());
    auto& currencies = all.RegisterSingle<economy::IMultiCurrencyStorage>(
        std::make_unique<economy::MultiCurrencyStorage>(analytics));
    auto& catalogue = all.RegisterSingle<content::ILevelConfigsContainer>(
        std::make_unique<content::LevelConfigsContainer>());
    auto& previews = all.RegisterSingle<content::IPreviewLoaderService>(
        std::make_unique<content::PreviewLoaderService>(bundles, catalogue));
    all.RegisterSingle<core::IHintService>(std::make_unique<core::HintService>(catalogue));
    auto& energy = all.RegisterSingle<economy::IEnergyService>(
        std::make_unique<economy::EnergyService>(analytics, economy::OfferInBreak));
    auto& ads = all.RegisterSingle<services::IAdService>(
        std::make_unique<services::AdService>(analytics, std::make_unique<platform::LocalAds>()));
    all.RegisterSingle<config::IRemoteSettingsService>(std::make_unique<config::RemoteSettingsService>());
    all.RegisterSingle<config::IGameplayAccessController>(std::make_unique<config::GameplayAccessController>(
        ads,
        []() -> config::INoInternetScreen& {
            static NoInternetScreen screen;
            return screen;
        },
        config::CheckInternetConnection::CheckSilently));
    all.RegisterSingle<content::ISmartBundleLoader>(std::make_unique<content::SmartBundleLoader>(bundles));
    all.RegisterSingle<config::INetworkMonitor>(std::make_unique<config::NetworkMonitor>());
    all.RegisterSingle<economy::IIAPService>(std::make_unique<economy::IAPService>(
        currencies, energy, analytics, std::make_unique<platform::LocalStore>()));
    all.RegisterSingle<profile::IPlayerInfoProvider>(MakeProfile());
    all.RegisterSingle<IAudioService>(std::make_unique<AudioService>(
        AudioServiceData::Default(), engine::GameLoop::ContentFolder() / "sounds",
        [] { return config::GetConfig<config::GeneralParams>()->IsMusicEnabled; }));
    auto& authenticator = all.RegisterSingle<services::IAuthenticatorService>(
        std::make_unique<services::AuthenticatorService>(games));
    all.RegisterSingle<services::IRemoteCloudService>(
        std::make_unique<services::RemoteSavedValuesService>(games, authenticator));
    auto& levels = all.RegisterSingle<content::ILevelDataLoader>(
        std::make_unique<content::LevelDataLoader>(bundles, catalogue, LoadingMessages(popUps)));
    all.RegisterSingle<content::IStickerBooksInformer>(
        std::make_unique<content::StickerBooksInformer>(catalogue, levels, previews));
    all.RegisterSingle<IUniqueEventsSystem>(std::make_unique<live::UniqueEventsSystem>());
    AddLiveEvents();
    all.RegisterSingle<ui::IUniversalHintService>(std::make_unique<ui::UniversalHintService>());
    all.RegisterSingle<services::IPushNotificationsService>(
        std::make_unique<services::PushNotificationsService>(
            std::make_unique<platform::LocalNotifications>()));
    config::CheckDocument<content::LevelsConfiguration>(
        [](const content::LevelsConfiguration& catalogue) { return !catalogue.LevelInfos.empty(); });
    config::CheckDocument<economy::IAPDataConfig>([](const economy::IAPDataConfig& store) {
        return !store.ShopProducts.empty() || !store.AllOffers().empty();
    });
    all.RegisterSingle<config::IRemoteConfigService>(std::make_unique<config::RemoteConfigService>());
    all.RegisterSingle<ILeaderboardService>(std::make_unique<services::LeaderboardService>(
        std::make_unique<platform::LocalLeaderboards>(engine::GameLoop::DataFolder() / "leaderboards")));
    all.RegisterSingle<content::IRemoteSpriteProvider>(
        std::make_unique<content::RemoteSpriteProvider>(bundles));
    all.RegisterSingle<ITickableService>(std::make_unique<TickableService>());
    all.RegisterSingle<IGlobalActionsService>(std::make_unique<GlobalActionsService>());
}

/// Fills in the functions that lower layers leave to higher ones.
void ConnectServices() {
    auto& popUps = Service<IPopUpService>();
    auto& ads = Service<services::IAdService>();
    auto& catalogue = content::Catalogue();
    auto& books = content::Books();
    auto& payouts = economy::Rewards().PayoutKinds();

    economy::ConnectServices();
    board::GrantDroppableItems(payouts);
    profile::ConnectProfile(Service<profile::IPlayerInfoProvider>(), payouts);
    core::ConnectDeliveries(payouts);
    board::DoubleGameModeConstants::ConnectPurchase();
    events::ConnectPinata();
    ConnectAnalytics(books, catalogue);
    ads.NoAdsOfferDue.SubscribeForever([] {
        const std::string placement = config::AttributePlacementNames::InterstitialClosed;
        auto tryShow = [placement] { return Service<economy::IIAPService>().CheckPopUpTrigger(placement); };
        // The offer comes during play, or on the way to a board.
        ui::IsOnBoard() ? ui::OfferInBreak(placement, tryShow) : ui::OfferInTurn(placement, tryShow);
    });
    ui::IsLessonLocking = core::MaskableTutor::IsLocking;
    ui::ScaleButton::PlayClickSound = [] { PlaySound(KindOfSound::ButtonClick); };
    ui::IconFetcher::Source = [&books](ui::IconFetcher::Kind kind, const std::string& id, auto answer) {
        switch (kind) {
            case ui::IconFetcher::Kind::StickerBookIcon:
                return books.GetIcon(id, answer);
            case ui::IconFetcher::Kind::StickerBookWhitePreview:
                return books.GetWhitePreview(id, answer);
            case ui::IconFetcher::Kind::StickerBookColorPreview:
                return books.GetColorPreview(id, answer);
        }
    };
    ConnectNotificationSources();
    ui::DrawTestAds();
    ui::DrawNotificationsDialog();
    ui::DrawPrivacyPolicyNotice();
    PopUpSurroundings::Banner = [&ads] { return &ads; };
    economy::SetUpRewards();
    minigame::SetUpLeaderboardScreen();
    DefinePopUp<menu::SettingsPopUp>();
    menu::SettingsPopUp::EraseProgress = EraseProgress;
    ConnectDebugTools();
    economy::CurrencyBarLinks::IsFirstStickerBookComplete = [&catalogue] {
        return !content::IsNewcomer(catalogue);
    };
    config::CheckInternetConnection::ReadPage();
    config::CheckInternetConnection::ShowNoInternet = [&popUps] {
        popUps.GetPopUp<ui::NoInternetPopUp>().ShowNoInternet();
    };
}

void AddStates() {
    auto& machine = GameStateMachine::Instance();
    machine.Add(StateName::fallStickerMerge, std::make_unique<minigame::FallStickerMergeEventState>());
    machine.Add(StateName::bootstrap, std::make_unique<BootstrapState>());
    machine.Add(StateName::gameload, std::make_unique<GameLoadState>());
    machine.Add(StateName::core, std::make_unique<core::CoreState>());
    machine.Add(StateName::menu, std::make_unique<menu::MenuState>());
    machine.Add(StateName::stickerbook, std::make_unique<book::StickerBookState>());
    events::AddEventBoards();
}

}  // namespace

void BuildGame(engine::Component& host, engine::Node& popUps) {
    RegisterServices(host, popUps);
    ConnectServices();
    AddStates();
}

}  // namespace app
