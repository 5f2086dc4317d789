/*
 * Answers the signals of a board scene with sounds, vibration, ads and pop-ups. The scene raises
 * the signals and knows nothing of these reactions, so a board without this call still plays, but
 * silently.
 */
#include "core/board_feedback.h"

#include "config/player_attributes.h"
#include "core/board_scene.h"
#include "core/core_pop_up.h"
#include "economy/rewards/currency_pop_up.h"
#include "frame/audio_service.h"
#include "frame/popups/pop_up_service.h"
#include "frame/vibration_service.h"
#include "services/ads/ad_service.h"
#include "ui/ads.h"
#include "ui/loading_pop_ups.h"
#include "ui/notifications.h"
#include "ui/turns.h"

namespace core {

using namespace frame;
namespace Placements = config::AttributePlacementNames;

namespace {

void Play(KindOfSound sound) {
    Service<IAudioService>().PlaySound(sound);
}

}  // namespace

void ShowCurrencyBar() {
    auto& rewards = economy::RewardsPopUp();
    // The pop-up is shared, so it may be open already; the counters are shown and made tappable in
    // either case.
    if (!rewards.IsOpen()) rewards.ShowPopUp();
    rewards.SmartCurrencyView().ShowAll();
    rewards.SmartCurrencyView().SetInteractToAll(true);
}

// Call it once per scene, since a second call would double each reaction, and before the scene
// raises OnInitializeFast, or the loading cover stays.
void ConnectFeedback(BoardScene& scene, const std::string& mergePlacement) {
    scene.SettingsButtonClicked.SubscribeForever([] { ShowPopUpOrComingSoon("SettingsPopUp"); });
    scene.OnPick.SubscribeForever(Vibrate);
    scene.OnMerge.SubscribeForever([mergePlacement] {
        frame::Vibrate();
        Play(KindOfSound::MergeStickers);
        ui::TryBreakForAd(mergePlacement);
    });
    scene.OnProgressBarUpdated.SubscribeForever([] {
        Play(KindOfSound::CollectSticker);
        frame::Vibrate();
    });
    scene.OnStickerSpawnedFromEmitter.SubscribeForever([] {
        frame::Vibrate();
        ui::TryBreakForAd(Placements::ClickOnEmitterInter);
    });
    scene.OnMoveToTrash.SubscribeForever([] { Play(KindOfSound::RemoveSticker); });
    // The scene raises this right after it has shown the energy pop-up, so the question about
    // notifications has to take its turn.
    scene.NotEnoughEnergy.SubscribeForever([&scene] {
        ui::ShowInTurn(scene, [] {
            Service<IPopUpService>().GetPopUp<ui::PushNotificationsPermissionPopUp>().TryShowPopUp();
        });
    });
    scene.OnInitializeFast.SubscribeForever([] {
        ui::HideLoading();
        Service<services::IAdService>().TryShowBanner(Placements::Merge_banner_show);
    });
}

}  // namespace core
