#pragma once

#include <vector>

#include "economy/iap_payout.h"
#include "engine/signal.h"
#include "live/event_kind.h"
#include "live/saved_of_run.h"

namespace events {

/// One pack of the chain: it is bought, earned with ads, or free.
struct EndlessOfferPackInfo {
    std::string ProductId;
    bool IsRewardAd = false;
    int RewardAdCount = 0;
    economy::Payouts Payouts;
    RECORD(ProductId, IsRewardAd, RewardAdCount, Payouts)
    USABLE(AsPrice(RewardAdCount, MostCount))

    bool IsFree() const { return ProductId.empty() && !IsRewardAd; }
    const char* GetRewardTypeForAnalytic() const;
};

struct EndlessOfferEventInfo {
    int Id = 0;
    std::string Title;
    std::vector<EndlessOfferPackInfo> Packs;
    config::ConditionWrapper ExpressionCondition = config::ConditionWrapper::None();
    RECORD(Id, Title, Packs, ExpressionCondition)
};

struct EndlessOfferEventConfig {
    static constexpr char DocumentKey[] = "EndlessOfferEventConfig";
    engine::Color Color{0, 0, 0, 0};
    std::string BackgroundId;
    config::ConditionWrapper AvailableCondition = config::ConditionWrapper::None();
    std::vector<EndlessOfferEventInfo> Configurations;
    RECORD(Color, BackgroundId, AvailableCondition, Configurations)
};

/// A chain of packs that are taken one after another; the event is over when the last one is taken. Each run
/// begins with the first pack.
class EndlessOfferEventWrapper : public live::UniqueEventWrapper {
  public:
    EndlessOfferEventWrapper(live::EventRow row, live::LevelGetter level);

    void SetStarted() override;
    bool IsCanCreateView() const override { return _config && _config->AvailableCondition.IsTrue(); }
    bool HasContents() const override { return GetPackInto(0); }
    bool IsHasReward() const override { return GetPackInto(0); }
    void GiveUnfinished() override;

    /// The pack `index` places after the present one; null after the last.
    const EndlessOfferPackInfo* GetPackInto(int index) const;
    int GetRealIndex(int index) const { return _collectedRewards + index; }
    int AdsWatched() const { return AdsWatched(GetRealIndex(0)); }

    /// Counts one more ad for the present pack. True when it was the last one, so that the player gets the
    /// pack.
    bool AdWatched();
    /// Grants the present pack and goes on to the next one. After the last pack the event has ended.
    void TakePack(const std::string& placement = "endless_offer");
    void SendStart() const;

  private:
    void FindChain();
    live::SavedOfRun<int> AdsWatched(int realIndex) const;
    std::shared_ptr<const EndlessOfferEventConfig> _config;
    live::ChoiceOfRun _chainId{*this, "endless_offer_config",
                               [this] { return live::ChooseId(_config->Configurations); }};
    EndlessOfferEventInfo _chain;
    live::SavedOfRun<int> _collectedRewards{*this, "endless_offer_collected_rewards"};
};

live::EventKind EndlessOfferKind();

}  // namespace events
