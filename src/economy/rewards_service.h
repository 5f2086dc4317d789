#pragma once

#include <string>
#include <vector>

#include "economy/currency/payout_handler.h"
#include "engine/signal.h"
#include "engine/sprite.h"
#include "frame/all_services.h"

namespace economy {

/// The one entry for rewards: every grant of the game goes through here, and every view asks here how a
/// reward looks. Presentation comes after the grant and never grants itself.
///
///     economy::Rewards().HandlePayouts({gems}, placement);
class RewardsService : public frame::IService {
  public:
    RewardsService(MultiCurrencyStorage& currencies, EnergyService& energy) : _payouts(currencies, energy) {}

    /// Despite its name, raised for every reward, bought or not: at the start of every HandlePayouts, before
    /// balances change. Raised again when a purchase has ended well.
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
    /// Whatever the case of the letters.
    engine::Sprite GetSprite(const std::string& spriteName) const;
    Payouts MergePayouts(const Payouts& payouts) const { return _payouts.MergePayouts(payouts); }
    Payouts DoublePayouts(const Payouts& payouts) const { return _payouts.DoublePayouts(payouts); }
    std::vector<std::string> GetIAPPayoutTypeIds(IAPPayoutType type) const { return _payouts.GetIds(type); }
    /// What the player has of it.
    int GetAmount(IAPPayoutType type) const { return _payouts.GetAmount(type); }
    Product GetProductForAnalytic(const Payouts& payouts) const {
        return _payouts.GetProductForAnalytic(payouts);
    }

  protected:
    /// Without the signal.
    void Grant(const Payouts& payouts, const std::string& incomePlacement);

  private:
    PayoutHandler _payouts;
};

/// The store grants what it sells, so it is the same object that others know as the store.
RewardsService& Rewards();

}  // namespace economy
