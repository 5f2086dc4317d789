#pragma once

#include <functional>

#include "platform/settings.h"
#include "platform/store.h"

namespace platform {

/// Stands in for the shop on the desktop with test purchases that cost nothing. The interface draws their
/// dialog: it fills in LocalStore::Dialog.
class LocalStore : public IStore {
  public:
    /// The member "Store" of platform.json.
    struct Behaviour {
        bool Enabled = true;
        std::string IsoCurrencyCode = "USD";
        RECORD(Enabled, IsoCurrencyCode)
    };

    enum class Answer { Bought, Canceled, Failed };
    /// The dialog must call back once, whatever the player does. Without a dialog everything is bought at
    /// once.
    inline static std::function<void(const std::string& productId, std::function<void(Answer)> answer)>
        Dialog = [](const std::string&, std::function<void(Answer)> answer) { answer(Answer::Bought); };

    /// The price of a product; 0 when it has none.
    inline static std::function<double(const std::string& productId)> PriceOf = [](const std::string&) {
        return 0.0;
    };

    explicit LocalStore(Behaviour behaviour = Settings<Behaviour>("Store"))
        : _behaviour(std::move(behaviour)) {}

    bool IsInitialized() const override { return _behaviour.Enabled; }
    std::optional<Product> GetProduct(const std::string& productId) const override;
    /// A subscription is not renewed by itself. Buying it again while it runs makes it last longer.
    std::optional<double> SubscriptionLeft(const std::string& productId) const override;
    void Buy(const std::string& productId) override;
    std::vector<Purchase> UnfinishedPurchases() const override;
    void Finish(const Purchase& purchase) override;

  private:
    Behaviour _behaviour;
};

}  // namespace platform
