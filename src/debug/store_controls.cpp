#include "config/player_attributes.h"
#include "debug/debug_controls.h"
#include "economy/offers/offer_pop_ups.h"
#include "economy/purchases/iap_service.h"
#include "economy/purchases/purchase_history.h"
#include "events/endless_offer/endless_offer_pop_up.h"
#include "events/piggy_bank/piggy_bank_event.h"
#include "events/piggy_bank/piggy_bank_pop_ups.h"
#include "frame/popups/pop_up_service.h"
#include "live/events_system.h"
#include "services/ads/ad_service.h"
#include "services/ads/ads_constants.h"

namespace debug {

using frame::Service;

namespace {

template <class T>
void Show(const DebugArguments&) {
    Service<frame::IPopUpService>().ShowPopUp<T>();
}

void ShowOffer(const DebugArguments&) {
    const auto offers = Service<economy::IIAPService>().Catalogue()->AllOffers();
    if (offers.empty()) return;
    // The window of an offer that has not begun would close at once.
    if (!offers.front()->IsActive()) offers.front()->EnableOffer();
    offers.front()->ShowPopUp("debug");
}

/// Does nothing when no bank is being filled.
void ShowPiggyBank(const DebugArguments&) {
    for (const auto& event : live::Events().GetEvents<events::PiggyBankEventWrapper>())
        if (event->State() == live::UniqueEventState::Available)
            return Service<frame::IPopUpService>().GetPopUp<events::ActivePiggyBankPopUp>().Show(*event);
}

void SetCount(const frame::SavedIntWrapper& saved, const DebugArguments& to) {
    if (auto count = to.Number()) saved = *count;
}

std::string AdStatus() {
    auto& ads = Service<services::IAdService>();
    return "Gap: " + std::to_string(int(ads.Gap())) +
           " s\nSince the last ad: " + std::to_string(ads.SecondsFromLastAd()) + " s";
}

}  // namespace

DebugGroup OfferControls() {
    auto store = []() -> economy::IIAPService& { return Service<economy::IIAPService>(); };
    return {"Offers",
            {{"Activate all offers", [store](auto&) { store().ActivateAllOffers(); }},
             {"As at the game's start",
              [store](auto&) {
                  store().ActivateOffersByPlacement(config::AttributePlacementNames::GameStart);
                  store().TryShowManyPopUps(config::AttributePlacementNames::GameStart);
              }},
             {"Forget the gap between offers",
              [](auto&) {
                  frame::SavedTimeSaveWrapper(config::AttributeNames::Last_IAP_PopUp_Show) =
                      frame::TimeSave(2023, 1, 1);
              }},
             {"Show an offer", ShowOffer},
             {"Show the piggy bank", ShowPiggyBank},
             {"Show the endless offer", Show<events::EndlessOfferEventPopUp>},
             {"Restore purchases", [store](auto&) { store().RestorePurchases(); }},
             {"Clear the purchase history", [](auto&) { economy::IAPSaveData::Clear(); }}},
            {}};
}

DebugGroup AdControls() {
    namespace Ads = services::AdsConstants;
    auto ads = []() -> services::IAdService& { return Service<services::IAdService>(); };
    return {"Ads",
            {{"Show an interstitial", [ads](auto&) { ads().ForceShowInterstitialVideo(); }},
             {"Show a rewarded ad", [ads](auto&) { ads().ShowRewardedVideo({}, "debug"); }},
             {"Forget the gap", [ads](auto&) { ads().ResetGap(); }},
             {"Interstitials seen", [](auto& to) { SetCount(Ads::InterstitialViewsCount, to); }, {{"Count"}}},
             {"Rewarded ads seen", [](auto& to) { SetCount(Ads::RewardViewsCount, to); }, {{"Count"}}},
             {"12 hours without ads", [](auto&) { Ads::AddAdsDuration(43200); }},
             {"With ads again", [](auto&) { Ads::ClearAll(); }},
             {"Mediation debugger", [ads](auto&) { ads().ShowMediationDebugger(); }},
             {"Creative debugger", [ads](auto&) { ads().ShowMediationDebugger(); }}},
            AdStatus};
}

}  // namespace debug
