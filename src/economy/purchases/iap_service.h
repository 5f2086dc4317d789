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
class IAPService : public frame::IService {
  public:
    IAPService(MultiCurrencyStorage& currencies, EnergyService& energy) : _payouts(currencies, energy) {}

    /// At the start of every HandlePayouts, before balances change, and when a purchase has ended well.
    engine::Signal<const Payouts&> ONPurchaseComplete;
    /// Offers and shops show themselves anew.
    engine::Signal<> ONUpdateData;
    void UpdateData() { ONUpdateData.Raise(); }

    /// The placement names the source for analytics.
    void HandlePayouts(const Payouts& payouts, const std::string& incomePlacement = "");
    /// The table behind the operations below; higher floors fill in their rows.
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

  private:
    PayoutHandler _payouts;
};
/// What it is registered under.
using IIAPService = IAPService;

}  // namespace economy
