#pragma once

#include <vector>

#include "economy/iap_payout.h"
#include "engine/signal.h"
#include "live/events_system.h"
#include "live/saved_of_run.h"

namespace events {

/// A link of the chain: bought, earned by watching ads, or a present.
struct EndlessOfferPackInfo {
    std::string ProductId;
    bool IsRewardAd = false;
    int RewardAdCount = 0;
    economy::Payouts Payouts;
    RECORD(ProductId, IsRewardAd, RewardAdCount, Payouts)
    USABLE(IsCount(RewardAdCount))

    bool IsFree() const { return ProductId.empty() && !IsRewardAd; }
    const char* GetRewardTypeForAnalytic() const;
};

struct EndlessOfferEventInfo {
    int Id = 0;
    std::string Title;
    /// Players have got so far in it: new packs only come at the end.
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
    bool HasContents() const override { return FindChain(); }
    bool IsHasReward() const override { return GetPackInto(0); }
    void GiveUnfinished() override;

    /// Counted from the one whose turn it is; null behind the last.
    const EndlessOfferPackInfo* GetPackInto(int index) const;
    int GetRealIndex(int index) const { return _collectedRewards + index; }
    int AdsWatched() const { return AdsWatched(GetRealIndex(0)); }

    /// One more ad for the present pack. True when that was the last and the pack is the player's.
    bool AdWatched();
    /// Gives the present pack and goes on to the next one; after the last the event has ended.
    void TakePack(const std::string& placement = "endless_offer");
    void SendStart() const;

  private:
    const EndlessOfferEventInfo* FindChain() const;
    live::SavedOfRun<int> AdsWatched(int realIndex) const;
    std::shared_ptr<const EndlessOfferEventConfig> _config;
    live::ChoiceOfRun _chainId{*this, "endless_offer_config",
                               [this] { return live::ChooseId(_config->Configurations); }};
    live::SavedOfRun<int> _collectedRewards{*this, "endless_offer_collected_rewards"};
};

live::EventKind EndlessOfferKind();

}  // namespace events
