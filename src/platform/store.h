#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/signal.h"

namespace platform {

/// The platform's shop, which takes the money. Everything happens on the main thread.
class IStore {
  public:
    struct Product {
        std::string PriceText;  ///< In the player's language and currency.
        double Price = 0;
        std::string IsoCurrencyCode;
    };
    /// Something that the player has paid for. The store keeps it, through any crash, until the game confirms
    /// that the player has it.
    struct Purchase {
        std::string Id, ProductId;
    };

    virtual ~IStore() = default;
    virtual bool IsInitialized() const = 0;
    /// None for a product that the store does not know, or has no price for.
    virtual std::optional<Product> GetProduct(const std::string& productId) const = 0;

    /// The seconds left of the player's subscription; none when no subscription runs.
    virtual std::optional<double> SubscriptionLeft(const std::string&) const { return std::nullopt; }

    /// The store shows its own dialog and then raises one of the two events below.
    virtual void Buy(const std::string& productId) = 0;
    engine::Signal<const Purchase&> PurchaseCompleted;
    engine::Signal<const std::string&> PurchaseFailed;

    /// Paid, but not yet given to the player: the game was closed in between, or it was bought elsewhere.
    virtual std::vector<Purchase> UnfinishedPurchases() const = 0;
    virtual void Finish(const Purchase& purchase) = 0;
};

}  // namespace platform
