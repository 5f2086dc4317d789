#include "app/game_load_state.h"

#include <algorithm>

#include "app/careful_start.h"
#include "app/enter_game.h"
#include "app/game_bootstrapper.h"
#include "app/scenes.h"
#include "config/attribution.h"
#include "config/general_params.h"
#include "config/loading_time.h"
#include "config/player_attributes.h"
#include "config/player_history.h"
#include "config/remote_config.h"
#include "config/remote_time_service.h"
#include "config/segmentation.h"
#include "content/packs/memory_free_up.h"
#include "economy/connect_services.h"
#include "economy/currency/currency_storage.h"
#include "economy/purchases/iap_data.h"
#include "economy/purchases/iap_service.h"
#include "economy/purchases/purchase_history.h"
#include "economy/rewards/currency_pop_up.h"
#include "engine/game_loop.h"
#include "engine/preferences.h"
#include "engine/stage.h"
#include "engine/time.h"
#include "frame/app_events.h"
#include "frame/audio_service.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "frame/remote_time.h"
#include "frame/rotate_phone_monitor.h"
#include "frame/scene_opening.h"
#include "frame/time_calculates.h"
#include "frame/time_utils.h"
#include "live/events_system.h"
#include "menu/stories_page.h"
#include "platform/vesk_core.h"
#include "profile/player_info_provider.h"
#include "services/ads/ad_service.h"
#include "services/ads/ads_constants.h"
#include "services/cloud/authenticator_service.h"
#include "services/cloud/remote_cloud_service.h"
#include "services/notifications/push_notifications_service.h"
#include "services/publisher/vesk_user_data.h"
#include "ui/hints/universal_hint_service.h"
#include "ui/loading_pop_ups.h"
#include "ui/notice_pop_ups.h"
#include "ui/notifications.h"
#include "ui/turns.h"

namespace app {

using namespace frame;
using config::ErrorEventType;
using config::GetConfig;
using economy::CurrencyType;

namespace {

/// How long loading waits for the publisher's package.
constexpr float VeskInitializationTimeout = 10;

ui::LoadingPopUp& LoadingScreen() {
    return Service<IPopUpService>().GetPopUp<ui::LoadingPopUp>();
}

/// Attributes are in lower case, but the segment goes by its name.
std::string PlayerProperty(const std::string& name) {
    if (name != config::AttributeNames::SegmentationSubGroup)
        return config::GameAttributeValues::GetParameterValue(name);
    const std::string segment = config::GetSegmentationSubGroup();
    return segment.empty() ? "Unsegmented" : segment;
}
void SendPlayerProperty(const std::string& name) {
    Service<config::IRemoteSettingsService>().SetCustomDefinitions(name, PlayerProperty(name));
}

/// Ends a search that is under way: its answer would move the clock during play.
void PrepareTimeSearch() {
    Service<IRemoteTimeService>().Initialize(
        [](const std::string& error) { config::SendErrorEvent(ErrorEventType::Error, error); });
}
void ReportNoTime() {
    config::ForceSendErrorEvent(ErrorEventType::Error,
                                "All Remote Time providers failed! Falling back to local device time.");
}

void ReadPurchases() {
    services::AdsConstants::Initialize();
    economy::IAPSaveData::InitializePaymentTimes(economy::IAPSaveData::Save());
}

/// A disk may be full from the start, or fill up while the game is played, again and again.
engine::Routine TellWhenNothingIsStored() {
    const auto isFailing = [] { return !engine::Preferences::IsStoring(); };
    for (;;) {
        co_await engine::Until(isFailing);
        ui::TellOnBoard("nothing is stored", [isFailing] {
            if (isFailing()) Service<IPopUpService>().ShowPopUp<ui::NothingStoredPopUp>();
        });
        co_await engine::Until(engine::Preferences::IsStoring);
    }
}

}  // namespace

GameLoadState::GameLoadState()
    : _memoryFreeUp(std::make_unique<content::MemoryFreeUpWrapper>(
          Service<content::IBundleLoader>(), content::Catalogue(),
          Service<content::IPreviewLoaderService>())) {
    _memoryFreeUp->AddRule(live::DecideEventPacks);
    _memoryFreeUp->AddRule(menu::Stories::KeepArt);
}

GameLoadState::~GameLoadState() {
    config::LoadingTime::End();
    _initializationRoutine.Stop();
    _documents.Stop();
}

const SceneEnum* GameLoadState::Scene() const {
    static constexpr SceneEnum scene = SceneEnum::GameLoadState;
    return &scene;
}

void GameLoadState::Enter() {
    Service<IPopUpService>().ShowPopUp<ui::LoadingPopUp>().StartLoading();
    _loadingStartedAt = engine::Time::RealNow();
    config::LoadingTime::Begin();
    services::Analytics().AddDeveloperData("player_profile_id", Service<profile::IPlayerInfoProvider>().Id());

    auto progress = std::make_shared<Progress>();
    _initializationRoutine = engine::RunGlobal(OpenScene(Load(progress)));
    InitializeRemoteStorage(progress);
}

void GameLoadState::Exit() {
    _initializationRoutine.Stop();
    _documents.Stop();
    config::LoadingTime::End();
    LoadingScreen().StopLoading();
}

engine::Routine GameLoadState::Load(ProgressPtr progress) {
    auto settings = InitializeRemoteSettings(progress);
    co_await std::move(settings);
    // Settings and documents have deadlines of their own, which end within that time.
    auto isComplete = [progress] {
        return progress->remoteSettingsFetchComplete &&
               (progress->IsComplete() || config::LoadingTime::IsOver());
    };
    co_await engine::Until(isComplete);
    if (!progress->remoteTimeFetched) {
        PrepareTimeSearch();  // for the retries
        ReportNoTime();
    }
    if (!progress->remoteDataFetched) ReadPurchases();

    try {
        if (!InitializeServices()) co_return;
    } catch (const std::exception& error) {
        const std::string message = fmt::format("CRITICAL LOAD ERROR: {}", error.what());
        engine::log::Error("{}", message);
        config::ForceSendErrorEvent(ErrorEventType::Error, message);
        throw;
    }

    auto& screen = LoadingScreen();
    double left = screen.LoadingDuration() - (engine::Time::RealNow() - _loadingStartedAt);
    float duration = std::min(screen.AcceleratedLoadingDuration(), float(left));
    if (duration > 0) {
        screen.AccelerateLoading(duration);
        co_await engine::RealSeconds(duration);
    }
    screen.ShowCheckpoint();
    double deadline = engine::Time::RealNow() + config::LoadingTime::AtMost(VeskInitializationTimeout);
    auto isPublisherReady = [deadline] {
        return platform::VeskCore().IsInitialized() || engine::Time::RealNow() >= deadline;
    };
    co_await engine::Until(isPublisherReady);
    screen.CompleteLoading();
    co_await engine::RealSeconds(screen.CompletionDuration());
    screen.ShowCompleted();

    Service<IAudioService>().PlayMusic();
    _firstScene = engine::Stage::Loaded().Subscribe([this](const std::string&, engine::LoadMode) {
        _firstScene.Disconnect();
        services::Analytics().SendGameStart();
        config::SessionsAmountRepository().IncrementSessionsAmount();
    });
    EnterGame();
}

engine::Routine GameLoadState::InitializeRemoteSettings(ProgressPtr progress) {
    auto& settings = Service<config::IRemoteSettingsService>();
    // One flag for each request. An error doesn't stop loading, since there are the shipped values.
    auto initialized = std::make_shared<bool>(false), fetched = std::make_shared<bool>(false);
    settings.Initialize([initialized](const std::string&) { *initialized = true; });
    auto isInitialized = [initialized] { return *initialized; };
    co_await engine::Until(isInitialized);

    InitializeRemoteTimeService(progress);
    settings.FetchRemoteConfig([fetched](const std::string&) { *fetched = true; });
    auto isFetched = [fetched] { return *fetched; };
    co_await engine::Until(isFetched);

    config::AttributionFetcher::Fetch([progress] { progress->attributionFetched = true; });
    auto isAttributed = [progress] { return progress->attributionFetched; };
    co_await engine::Until(isAttributed);
    if (auto gems = config::GetStartingGems())
        economy::CurrencyRepository::TrySetInitialValue(CurrencyType::Hard, *gems);
    SendPlayerProperty(config::AttributeNames::SegmentationSubGroup);

    settings.FetchRemoteConfig([this, progress](const std::string&) {
        auto& settings = Service<config::IRemoteSettingsService>();
        services::Analytics().SendAbCohortEvent(settings.GetString(config::ExperimentCohortKey),
                                                settings.GetString(config::ExperimentNameKey));
        _documents = engine::RunGlobal(OpenScene(DownloadRemoteConfigs(progress)));
    });
}

engine::Routine GameLoadState::DownloadRemoteConfigs(ProgressPtr progress) {
    auto& documents = Service<config::IRemoteConfigService>();
    documents.Initialize();
    auto manifests = Service<config::IRemoteSettingsService>().GetConfigs<config::RemoteConfigManifest>(
        config::RemoteConfigManifests);
    auto complete = [progress] { progress->remoteSettingsFetchComplete = true; };
    auto download = documents.DownloadConfigs(std::move(manifests), complete);
    co_await std::move(download);
}

void GameLoadState::InitializeRemoteTimeService(ProgressPtr progress) {
    auto& time = Service<IRemoteTimeService>();
    if (!time.IsLastTryUpdateTimeSuccess()) PrepareTimeSearch();
    if (time.IsLastTryUpdateTimeSuccess()) {
        progress->remoteTimeFetched = true;
        return;
    }
    time.TryUpdateTime([progress](bool isSuccess) {
        if (!isSuccess) ReportNoTime();
        progress->remoteTimeFetched = true;
    });
}

void GameLoadState::InitializeRemoteStorage(ProgressPtr progress) {
    services::AdsConstants::IsRestored = true;
    Service<services::IAuthenticatorService>().Authenticate([progress](bool) {
        if (auto* bootstrapper = GameBootstrapper::Instance()) bootstrapper->SetCanSaveExitTime();
        Service<services::IRemoteCloudService>().Initialize([progress](bool isOk) {
            if (isOk) economy::DoubleGameModePurchase::Reload();
            progress->remoteDataFetched = true;
            ReadPurchases();
        });
    });
}

bool GameLoadState::InitializeServices() {
    config::GameAttributeValues::Initialize();
    if (!Service<config::IGameplayAccessController>().TryAllowGameplay(ReloadGameAfterLongAFK)) return false;

    economy::InitializeCurrencies();
    // The profile comes first: events ask for the player's level, and purchases may bring stars.
    Service<profile::IPlayerInfoProvider>().Initialize(*GetConfig<profile::PlayerInfoConfig>());
    content::Catalogue().Initialize(*GetConfig<content::LevelsConfiguration>());
    live::Events().Initialize(*GetConfig<live::UniqueEventsConfig>(),
                              [] { return Constants::PlayerLevel(); });
    economy::InitializeServices();
    services::AdsConstants::BeginUnconfirmed();
    TimeCalculates::RecalculateSessionTimeSave();
    TimeCalculates::SaveEnterTime();
    Service<services::IAdService>().Initialize(GetConfig<config::AdsConfig>());
    economy::RewardsPopUp().Initialize();
    Service<ui::IUniversalHintService>().Initialize();
    live::Events().GiveUnfinishedPurchases();
    FreeMemory();

    // The sign-in may never answer, and a leave time that stays old would restart the game at every return.
    GameBootstrapper::Instance()->SetCanSaveExitTime();
    StartOneTimeInitializeStage();
    if (!IsTimeTrusted()) _retryFetchRemoteTime = std::make_unique<RetryFetchRemoteTimeWrapper>();
    engine::RunGlobal(TellWhenNothingIsStored());
    if (CarefulStart::HasNews())
        ui::TellOnBoard("begun anew", [] {
            ui::EndTurns();
            Service<IPopUpService>().ShowPopUp<ui::BegunAnewPopUp>();
        });
    const std::string placement = config::AttributePlacementNames::GameStart;
    Service<economy::IIAPService>().ActivateOffersByPlacement(placement);
    ui::OfferInTurn(placement,
                    [placement] { return Service<economy::IIAPService>().TryShowManyPopUps(placement); });
    return true;
}

void GameLoadState::StartOneTimeInitializeStage() {
    _privacyPolicy.Initialize([](std::function<void()> started) {
        Service<services::IAdService>().WhenStarted(std::move(started));
    });
    services::VeskUserData::RememberInstall();
    auto sendAttributes = [] {
        for (const auto& name : GetConfig<config::GeneralParams>()->AttributeNamesToCustomDefinitions)
            engine::log::Guard("player property", [&] { SendPlayerProperty(name); });
    };
    auto sendDay90 = [] { services::Analytics().SendDay90(Constants::ActualNumberOfLevelsComplete()); };
    sendAttributes();
    _pauseEvents.push_back(AppEvents::OnPause().Subscribe(sendAttributes));
    InitializePushNotifications();
    sendDay90();
    _pauseEvents.push_back(AppEvents::OnPause().Subscribe(sendDay90));
    if (GetConfig<config::GeneralParams>()->IsReloadGameIfAFK)
        _pauseEvents.push_back(AppEvents::OnUnPause().Subscribe([this] { TryReloadGameAfterLongAFK(); }));
}

void GameLoadState::InitializePushNotifications() {
    auto& notifications = Service<services::IPushNotificationsService>();
    notifications.Initialize({});
    notifications.ClearAllNotifications();
    const auto config = GetConfig<services::PushNotificationsConfig>();
    Service<IPopUpService>().GetPopUp<ui::PushNotificationsPermissionPopUp>().Initialize(
        config->RequestPushNotificationPopUpShowCondition, config->DayDelays);
    // Notifications call back a player who is away: plan them when the game goes to the background.
    _pauseEvents.push_back(AppEvents::OnLatePause().Subscribe(
        [wrapper = std::shared_ptr<services::RegisterNotificationsWrapper>(), &notifications]() mutable {
            if (!wrapper) wrapper = std::make_shared<services::RegisterNotificationsWrapper>(notifications);
            wrapper->RegisterPushNotifications();
        }));
    _pauseEvents.push_back(
        AppEvents::OnUnPause().Subscribe([&notifications] { notifications.ClearAllNotifications(); }));
}

void GameLoadState::TryReloadGameAfterLongAFK() {
    auto params = GetConfig<config::GeneralParams>();
    const double away = TimeUtils::GetTotalSecondsFromLastExit();
    if (!params->IsReloadGameIfAFK || away < params->SecondsAFKForReload) return;
    // On the same day the player comes back to an open ad or to the store, and wants what they bring.
    const bool isAwaited =
        Service<services::IAdService>().IsAnyAsked() || Service<economy::IIAPService>().IsBusy();
    if (!isAwaited || away >= engine::Time::SecondsInDay) ReloadGameAfterLongAFK();
}

void GameLoadState::FreeMemory() {
    try {
        const bool isConfigurationCurrent = Service<config::IRemoteSettingsService>().IsInitializedStatus() &&
                                            Service<config::IRemoteConfigService>().AreDocumentsCurrent();
        _memoryFreeUp->DeleteCompletedStickerBookLevelBundles(Service<IRotatePhoneMonitor>().IsTablet(),
                                                              isConfigurationCurrent);
    } catch (const std::exception& error) {
        config::ForceSendErrorEvent(ErrorEventType::Error,
                                    fmt::format("FREE UP CRITICAL ERROR: {}", error.what()));
    }
}

void GameLoadState::ReloadGameAfterLongAFK() {
    // From now on the scene is covered: what is told or greets waits for the new game.
    LoadingScreen().ResetTexts();
    Service<IPopUpService>().ShowPopUp<ui::LoadingPopUp>();
    GameBootstrapper::Instance()->KeepExitTime();
    const auto& time = dynamic_cast<config::RemoteTimeService&>(Service<IRemoteTimeService>());
    engine::GameLoop::Restart([utcAtStart = time.UtcAtStart()] {
        if (utcAtStart)
            AllServices::Container().RegisterSingle<IRemoteTimeService>(
                std::make_unique<config::RemoteTimeService>(*utcAtStart));
        StartGame();
    });
}

}  // namespace app
