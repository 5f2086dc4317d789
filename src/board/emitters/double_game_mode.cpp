/*
 * Keeps the choice and the purchase of the double mode in saved flags and mirrors the purchase to
 * the cloud as text. The purchase callback and Initialize both go through
 * SetDoubleGameModePurchased, so flag, cloud and board are brought up to date in one place.
 * ConnectPurchase hands these functions to the purchase and sets how two cloud values are merged.
 */
#include "board/emitters/double_game_mode.h"

#include <strings.h>

#include "config/general_params.h"
#include "config/remote_settings.h"
#include "economy/purchases/iap_data.h"
#include "frame/constants.h"
#include "services/cloud/remote_cloud_service.h"

namespace board::DoubleGameModeConstants {

namespace {
constexpr char PurchasedCloudKey[] = "DoubleGameModePurchasedCloud";
}

bool IsAvailable() {
    return IsOfferedToAll || config::GetConfig<config::GeneralParams>()->IsDoubleEnergyModeEnabled;
}

engine::Signal<>& OnGameModeChange() {
    static engine::Signal<> signal;
    return signal;
}

void SwitchGameModeState() {
    IsDoubleGameModeSelected = !IsDoubleGameModeSelected;
    // Raised after the flag has changed, because listeners read the new mode from it.
    OnGameModeChange().Raise();
}

void Initialize() {
    const std::string cloud =
        frame::Service<services::IRemoteCloudService>().GetString(PurchasedCloudKey, "False");
    // Either side is enough: a local true beats a cloud "False" and is written back to the cloud.
    SetDoubleGameModePurchased(IsDoubleGameModePurchased || !strcasecmp(cloud.c_str(), "true"));
}

void SetDoubleGameModePurchased(bool isPurchased) {
    // Has to be worked out before the next line overwrites the old value.
    const bool isNew = isPurchased && !IsDoubleGameModePurchased;
    IsDoubleGameModePurchased = isPurchased;
    frame::Service<services::IRemoteCloudService>().SetString(PurchasedCloudKey,
                                                              isPurchased ? "True" : "False");
    // Setting true a second time, as Initialize does for a purchase already saved, doesn't enter
    // the state again.
    if (isNew && frame::Constants::CurrentGameState() == frame::StateName::core)
        frame::GameStateMachine::Instance().Enter(frame::StateName::core);
}

void ConnectPurchase() {
    using economy::DoubleGameModePurchase;
    DoubleGameModePurchase::IsPurchased = [] { return IsDoubleGameModePurchased.Value(); };
    DoubleGameModePurchase::SetPurchased = [] { SetDoubleGameModePurchased(true); };
    DoubleGameModePurchase::Reload = Initialize;
    frame::Service<services::IRemoteCloudService>().SetMerge(PurchasedCloudKey, services::EitherTrue);
}

}  // namespace board::DoubleGameModeConstants
