/*
 * Compares what a pass's ticket would open with its price, and from that decides on late sales and
 * on how a finished run is settled. TakeRewards does the paying.
 */
#include "live/pass_settlement.h"

#include "config/remote_settings.h"
#include "economy/purchases/iap_data.h"
#include "economy/rewards_service.h"
#include "economy/worth.h"

namespace live {

bool IsTicketOnSale(const UniqueEventWrapper& event) {
    constexpr double LastHour = 3600;
    if (!event.Pass() || event.State() != UniqueEventState::Available) return false;
    const BattlePassModel pass(*event.Pass());
    return !pass.IsPurchased() && (event.CalculateSecondsUntilChangeState() > LastHour ||
                                   SettlementOf(pass) == PassSettlement::LastChance);
}

PassSettlement SettlementOf(const BattlePassModel& pass) {
    const auto* ticket = config::GetConfig<economy::IAPProductsConfig>()->Find(pass.Config().ProductId);
    const Payouts opened = pass.CalculateRewardsOfTicket();
    // Equal worth is enough: opened rewards worth 500 against a price of 500 give LastChance. An
    // unknown product never does.
    if (ticket && !opened.empty() && economy::PriceInShop(opened) >= ticket->PriceGross)
        return PassSettlement::LastChance;
    return pass.HasUncollectedRewards() ? PassSettlement::YourRewards : PassSettlement::Nothing;
}

// The event must have a pass. Rewards are marked as collected before they are handed out, so a
// second call finds none.
Payouts TakeRewards(const UniqueEventWrapper& event) {
    BattlePassModel pass(*event.Pass());
    const Payouts rewards = economy::Rewards().MergePayouts(pass.CalculateUncollectedRewards());
    if (rewards.empty()) return rewards;
    pass.SetAllRewardsCollected();
    economy::Rewards().HandlePayouts(rewards, RewardPlacement(event.UniqueEventType(), "your_rewards"));
    return rewards;
}

}  // namespace live
