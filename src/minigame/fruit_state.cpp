#include "minigame/fruit_state.h"

#include "board/sticker.h"
#include "config/player_attributes.h"
#include "content/catalogue/sticker_books_informer.h"
#include "core/core_pop_up.h"
#include "core/leave_books.h"
#include "economy/currency/currency_storage.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "engine/stage.h"
#include "frame/audio_service.h"
#include "frame/constants.h"
#include "frame/global_actions_service.h"
#include "frame/popups/pop_up_service.h"
#include "frame/scene_opening.h"
#include "frame/vibration_service.h"
#include "minigame/fruit_entry_point.h"
#include "minigame/fruit_event_progress.h"
#include "minigame/fruit_merge_tutor.h"
#include "services/ads/ad_service.h"
#include "services/analytics/analytics_service.h"
#include "ui/ads.h"
#include "ui/loading_pop_ups.h"

namespace minigame {

using namespace frame;
namespace Placements = config::AttributePlacementNames;

void BuildFruitScene(engine::Node& root) {
    root.AddChild("FallStickerMergeEntryPoint").Add<FallStickerMergeEntryPoint>();
}

const SceneEnum* FallStickerMergeEventState::Scene() const {
    static constexpr SceneEnum scene = SceneEnum::FallStickerMerge;
    return &scene;
}

// --- Coming ---

void FallStickerMergeEventState::Enter(FallStickersEventStatePayload payload) {
    Service<IPopUpService>().ShowPopUp<ui::SoftLoadingPopUp>();
    _payload = std::move(payload);
    _stickerBookId = _payload.Event->Info()->StickerBookId;
    const FallStickersEventRepository repository(_stickerBookId, _payload.Event->Id());

    Constants::LastActiveStickerBookId = _stickerBookId;
    Constants::LastActiveLevelType = LevelTypes::LiveOps;
    Constants::ActiveLiveOpsMissionAttempt = repository.MissionAttempt();
    services::Analytics().SendEventStart(Mission());
    SendPass(&services::AnalyticsService::SendBattlePassStart);

    _initRoutine = engine::RunGlobal(OpenScene(InitializeRoutine()));
}

engine::Routine FallStickerMergeEventState::InitializeRoutine() {
    // Name the routine before the wait: GCC 12 destroys one that is made inside `co_await` twice.
    engine::Routine loading = _books.Load({content::Books().GetInfo(_stickerBookId)});
    co_await std::move(loading);
    _entryPoint = engine::Stage::Scene().GetInChildren<FallStickerMergeEntryPoint>();
    Connect(*_entryPoint);
    auto& popUps = Service<IPopUpService>();
    if (!content::Books().IsStickerBookDownloaded(_stickerBookId)) {
        _entryPoint->ShowWaiting(_payload);
        popUps.GetPopUp<ui::SoftLoadingPopUp>().HidePopUp();
        co_return;
    }
    auto& currencyBar = economy::RewardsPopUp().SmartCurrencyView();
    currencyBar.ShowAll();
    currencyBar.SetInteractToAll(true);
    Service<services::IAdService>().TryShowBanner(Placements::Fruit_Merge_Banner_Show);
    Service<economy::IIAPService>().TriggerOffersOnArrival(Placements::FruitMergeEventEnter);
    _entryPoint->Initialize(_payload);
    popUps.GetPopUp<ui::SoftLoadingPopUp>().HidePopUp();
}

// --- What happens in the box ---

void FallStickerMergeEventState::Connect(FallStickerMergeEntryPoint& scene) {
    auto& actions = Service<IGlobalActionsService>();
    scene.BackButtonClicked.SubscribeForever([] { GameStateMachine::Instance().Enter(StateName::core); });
    scene.SettingsButtonClicked.SubscribeForever([] { core::ShowPopUpOrComingSoon("SettingsPopUp"); });

    // The first lesson locks nothing: a finger points at the box until the sixth fruit has fallen.
    auto tryBreakForAd = [&scene](const char* placement) {
        if (!scene.GetNode().GetInChildren<FruitMergeTutor>()) ui::TryBreakForAd(placement);
    };
    scene.OnMerge.SubscribeForever([tryBreakForAd] {
        frame::Vibrate();
        Service<IAudioService>().PlaySound(KindOfSound::MergeStickers);
        tryBreakForAd(Placements::FallStickersEventMergeInter);
    });
    scene.OnMergeCallback.SubscribeForever([this, &actions](board::Sticker& fruit) {
        actions.MergeFruitDrop();
        content::Books().GetStickerBookAnalyticRepository(fruit.StickerBookId())->IncreaseMergeCount(1);
        services::Analytics().SendEventStep(Mission());
    });
    scene.OnProgressBarUpdated.SubscribeForever([] {
        Service<IAudioService>().PlaySound(KindOfSound::CollectSticker);
        frame::Vibrate();
    });
    scene.ScoreChanged.SubscribeForever([&actions](int score) { actions.ChangeFruitDropScore(score); });
    scene.OnFullMerge.SubscribeForever([&actions](board::Sticker&) { actions.CollectSticker(); });
    scene.OnStickerSpawnedFromEmitter.SubscribeForever([tryBreakForAd] {
        frame::Vibrate();
        tryBreakForAd(Placements::FallStickersEventSpawnInter);
    });

    scene.MissionFailed.SubscribeForever([this] { services::Analytics().SendEventFailed(Mission()); });
    scene.MissionRestarted.SubscribeForever([this](int attempt) {
        Constants::ActiveLiveOpsMissionAttempt = attempt;
        services::Analytics().SendEventStart(Mission());
    });
    scene.OnDestroyBoosterUsed.SubscribeForever([this] { SendPowerUpUsed(economy::CurrencyType::Destroy); });
    scene.OnShuffleBoosterUsed.SubscribeForever([this] { SendPowerUpUsed(economy::CurrencyType::Shuffle); });
    scene.BattlePassRewardCollect.SubscribeForever(
        [this] { SendPass(&services::AnalyticsService::SendBattlePassStep); });
    scene.BattlePassComplete.SubscribeForever(
        [this] { SendPass(&services::AnalyticsService::SendBattlePassEnd); });
}

services::EventMission FallStickerMergeEventState::Mission() const {
    return {.LevelName = content::Books().GetLevelName(_stickerBookId),
            .StickerBookId = _stickerBookId,
            .MissionAttempt = Constants::ActiveLiveOpsMissionAttempt,
            .MissionId = content::Catalogue().GetAnalyticLevelNumber(_stickerBookId)};
}

void FallStickerMergeEventState::SendPass(PassEvent send) const {
    const live::BattlePassModel pass(_payload.Event->Info()->BattlePassConfig);
    (services::Analytics().*send)(
        content::Books().GetLevelName(_stickerBookId) + "_" + _payload.Event->UniqueId(),
        pass.CollectedRewardsCount(), pass.IsPurchased());
}

void FallStickerMergeEventState::SendPowerUpUsed(economy::CurrencyType type) const {
    const services::EventMission mission = Mission();
    services::Analytics().SendPowerUpUsage(
        {LevelTypes::LiveOps, mission.LevelName, mission.MissionId, _stickerBookId},
        Service<economy::IMultiCurrencyStorage>().Get(type).Name(), mission.MissionAttempt);
}

// --- Going ---

void FallStickerMergeEventState::Exit() {
    _initRoutine.Stop();
    _books.Stop();
    if (_entryPoint) _entryPoint->Save();
    _entryPoint = nullptr;
    _payload.Event->SetSeen();
    core::LeaveBooks({_stickerBookId});
}

}  // namespace minigame
