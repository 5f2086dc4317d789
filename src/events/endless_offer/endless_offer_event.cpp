#include "events/endless_offer/endless_offer_event.h"

#include <algorithm>
#include <ranges>

#include "config/remote_config.h"
#include "economy/purchases/iap_service.h"
#include "frame/data_extensions.h"
#include "live/as_started.h"
#include "services/analytics/analytics_service.h"

namespace events {

using frame::Service;

const char* EndlessOfferPackInfo::GetRewardTypeForAnalytic() const {
    return IsRewardAd ? "ad" : ProductId.empty() ? "free" : "iap";
}

EndlessOfferEventWrapper::EndlessOfferEventWrapper(live::EventRow row, live::LevelGetter level)
    : UniqueEventWrapper(std::move(row), std::move(level)),
      _config(config::GetConfig<EndlessOfferEventConfig>()) {
    FindChain();
}

void EndlessOfferEventWrapper::SetStarted() {
    _collectedRewards.Delete();
    if (_config) _chainId.Choose();
    FindChain();
    for (int i = 0; i < int(_chain.Packs.size()); ++i) AdsWatched(i).Delete();
    UniqueEventWrapper::SetStarted();
}

void EndlessOfferEventWrapper::FindChain() {
    if (!_config) return;
    const auto chain =
        std::ranges::find(_config->Configurations, _chainId.Value(), &EndlessOfferEventInfo::Id);
    const auto present = chain == _config->Configurations.end() ? EndlessOfferEventInfo() : *chain;
    _chain = live::AsStarted(Id(), "chain", present);
    const auto products = config::GetConfig<economy::IAPProductsConfig>();
    const auto left = _chain.Packs | std::views::drop(std::max(0, GetRealIndex(0)));
    const bool isOnSale = std::ranges::all_of(
        left, [&](const auto& pack) { return pack.ProductId.empty() || products->Find(pack.ProductId); });
    if (!isOnSale) _chain = present;
}

const EndlessOfferPackInfo* EndlessOfferEventWrapper::GetPackInto(int index) const {
    return frame::GetOrNull(_chain.Packs, GetRealIndex(index));
}

live::SavedOfRun<int> EndlessOfferEventWrapper::AdsWatched(int realIndex) const {
    return live::SavedOfRun<int>(*this, "endless_offer_event_save_data_" + std::to_string(realIndex));
}

bool EndlessOfferEventWrapper::AdWatched() {
    const auto* pack = GetPackInto(0);
    if (!pack) return false;
    _chainId.Store();
    const auto watched = AdsWatched(GetRealIndex(0));
    watched += 1;
    if (watched < pack->RewardAdCount) return false;
    TakePack("");
    return true;
}

void EndlessOfferEventWrapper::TakePack(const std::string& placement) {
    const auto* pack = GetPackInto(0);
    if (!pack) return;
    _chainId.Store();
    _collectedRewards += 1;
    if (!GetPackInto(0)) SetEnded();
    economy::Rewards().HandlePayouts(pack->Payouts, placement);
    services::Analytics().SendEndlessOfferEventStep(std::to_string(_chainId.Value()), _collectedRewards,
                                                    pack->GetRewardTypeForAnalytic());
}

void EndlessOfferEventWrapper::GiveUnfinished() {
    // Several packs may be the same product of the store.
    for (const auto* pack = GetPackInto(0); pack && !pack->ProductId.empty(); pack = GetPackInto(0)) {
        auto& iap = Service<economy::IIAPService>();
        const auto sold = iap.TakeUnfinished(pack->ProductId);
        if (!sold) return;
        const bool isThisPack = sold->empty() || *sold == pack->Payouts;
        const economy::Payouts rewards = isThisPack ? pack->Payouts : *sold;
        iap.ShowOnBoard(rewards);
        // A pack of a chain that is over is given without a step of the present one.
        isThisPack ? TakePack() : economy::Rewards().HandlePayouts(rewards);
    }
    // A free pack behind a bought one belongs to who has paid, though the time was over before it was taken.
    const auto *bought = GetPackInto(-1), *gift = GetPackInto(0);
    if (IsUnderWay() || IsEnded() || !bought || bought->ProductId.empty() || !gift || !gift->IsFree()) return;
    Service<economy::IIAPService>().ShowOnBoard(gift->Payouts);
    TakePack();
}

void EndlessOfferEventWrapper::SendStart() const {
    services::Analytics().SendEndlessOfferEventStart(std::to_string(_chainId.Value()));
}

}  // namespace events
