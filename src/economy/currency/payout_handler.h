#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "economy/iap_payout.h"
#include "services/publisher/vesk_analytics.h"

namespace economy {

class EnergyService;
class MultiCurrencyStorage;
using services::Product;

/// How an amount is written.
enum class AmountStringType { IntValue, Seconds, Hours, Minutes, Days };

/// Everything about one type of reward. A function that is left out does nothing, or returns none.
struct PayoutKind {
    /// Gives the player the reward; the placement names its source for analytics.
    std::function<void(const IAPPayout& payout, const std::string& incomePlacement)> Grant;
    /// The player's present amount.
    std::function<int()> GetAmount;
    std::function<void(const IAPPayout& payout, Product& product)> AddItemToProduct;
    /// The picture of one reward, when it differs from its type's picture.
    std::function<std::string(const IAPPayout& payout)> GetSpriteName;
    /// The possible values of the reward's Id.
    std::function<std::vector<std::string>()> GetIds;
    const char* TypeSpriteName = nullptr;  ///< Set when it differs from the type's name.
    bool IsDuration = false;               ///< The amount are seconds.
};

/// Grants rewards and knows how each is named, pictured, counted and reported: a table with one row for each
/// type. A new type takes
///   - a name at the end of IAPPayoutType,
///   - a picture of that name in assets/art/art.json, and a price in worth.cpp if it is sold for gems,
///   - what it gives: a Grant in its row. Currencies and energies have theirs in payout_handler.cpp, and
///     features of higher layers fill theirs in at start-up:
///
///     payouts[IAPPayoutType::delivery].Grant = [this](auto& payout, auto&) { Add(payout.Amount); };
///
/// From then on the settings may name it in any reward. It flies into the reward box unless the currency bar
/// has a counter for it; GetParticleInfo in currency_pop_up.cpp gives some types a flight of their own.
///
/// A type without a row comes from newer settings: such a reward can't be granted, which throws, and has no
/// picture; everything else goes on.
class PayoutHandler {
  public:
    PayoutHandler(MultiCurrencyStorage& currencies, EnergyService& energy);

    PayoutKind& operator[](IAPPayoutType type);
    /// An empty row for an unknown type.
    const PayoutKind& operator[](IAPPayoutType type) const;

    void HandlePayout(const IAPPayout& payout, const std::string& incomePlacement);
    std::string GetSpriteName(const IAPPayout& payout) const;
    std::string GetSpriteName(IAPPayoutType type) const;
    AmountStringType GetAmountStringType(const IAPPayout& payout) const;
    /// "x5", "2d", "3h"; permanent rewards have none.
    std::string GetAmountString(const IAPPayout& payout) const;
    int GetAmount(IAPPayoutType type) const;
    std::vector<std::string> GetIds(IAPPayoutType type) const;
    Product GetProductForAnalytic(const Payouts& payouts) const;

    /// One reward for each type and id, in the order in which they first occur.
    static Payouts MergePayouts(const Payouts& payouts);
    static Payouts DoublePayouts(const Payouts& payouts);

  private:
    void AddCurrencies(MultiCurrencyStorage& currencies);
    void AddEnergies(EnergyService& energy);
    void AddFreedomFromAds();
    void AddChests();
    void GrantChest(const IAPPayout& chest, const std::string& incomePlacement);

    std::map<IAPPayoutType, PayoutKind> _kinds;
    std::vector<std::string> _openChests;  ///< The chests being granted now, one inside the other.
};

}  // namespace economy
