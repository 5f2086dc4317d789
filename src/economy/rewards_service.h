#pragma once

#include <string>
#include <vector>

#include "economy/currency/payout_handler.h"
#include "engine/signal.h"
#include "engine/sprite.h"
#include "frame/all_services.h"

namespace economy {

/// Grants all rewards of the game, and knows how each looks. Grant a reward first and show it afterwards:
/// views never grant anything.
///
///     economy::Rewards().HandlePayouts({gems}, placement);
class RewardsService : public frame::IService {
  public:
    RewardsService(MultiCurrencyStorage& currencies, EnergyService& energy) : _payouts(currencies, energy) {}

    /// Despite its name, this is raised for every reward, bought or not: at the start of every HandlePayouts,
    /// before balances change. It is raised again when a purchase has succeeded. Open windows show the
    /// reward.
    engine::Signal<const Payouts&> ONPurchaseComplete;

    /// The placement names the source for analytics.
    void HandlePayouts(const Payouts& payouts, const std::string& incomePlacement = "");
    /// The table behind the operations below; higher layers fill in their rows.
    PayoutHandler& PayoutKinds() { return _payouts; }
    std::string GetAmountText(const IAPPayout& payout) const { return _payouts.GetAmountString(payout); }
    /// Null when there is no such picture.
    engine::Sprite GetSprite(const IAPPayout& payout) const {
        return GetSprite(_payouts.GetSpriteName(payout));
    }
    engine::Sprite GetSprite(IAPPayoutType type) const { return GetSprite(_payouts.GetSpriteName(type)); }
    /// The name's letters may be capital or small.
    engine::Sprite GetSprite(const std::string& spriteName) const;
    Payouts MergePayouts(const Payouts& payouts) const { return _payouts.MergePayouts(payouts); }
    Payouts DoublePayouts(const Payouts& payouts) const { return _payouts.DoublePayouts(payouts); }
    std::vector<std::string> GetIAPPayoutTypeIds(IAPPayoutType type) const { return _payouts.GetIds(type); }
    /// The player's present amount.
    int GetAmount(IAPPayoutType type) const { return _payouts.GetAmount(type); }
    Product GetProductForAnalytic(const Payouts& payouts) const {
        return _payouts.GetProductForAnalytic(payouts);
    }

  protected:
    /// Grants without raising the signal.
    void Grant(const Payouts& payouts, const std::string& incomePlacement);

  private:
    PayoutHandler _payouts;
};

/// The registered service. It is also the store, which grants what it sells.
RewardsService& Rewards();

}  // namespace economy
