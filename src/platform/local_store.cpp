/*
 * Plays through test purchases and keeps their state in the preferences. Buy adds a line for each
 * paid purchase to one text, UnfinishedPurchases reads that text back, and a purchase stays listed
 * until Finish. Subscriptions are kept apart from this, as the time at which each one ends.
 */
#include "platform/local_store.h"

#include <fmt/format.h>

#include "engine/log.h"
#include "engine/preferences.h"
#include "engine/time.h"

namespace platform {

namespace {

/// One purchase a line: its number and its product. It is stored together with the goods that the game grants
/// for it, so a purchase is never lost and never given twice.
constexpr char PaidKey[] = "test_store_paid", CountKey[] = "test_store_purchases";

// Purchase 7 of the club is stored as "7 sticker_club" and a line break. UnfinishedPurchases
// splits at the first blank and at the line break, so neither may occur in an id.
std::string Line(const IStore::Purchase& purchase) {
    return purchase.Id + " " + purchase.ProductId + "\n";
}

/// The subscriptions and their lengths, which a real shop knows itself.
constexpr struct {
    const char* productId;
    int days;
} Subscriptions[] = {{"sticker_club", 30}};

std::string SubscribedUntilKey(const std::string& productId) {
    return "test_store_subscribed_until_" + productId;
}

void Subscribe(const std::string& productId) {
    for (const auto& [subscription, days] : Subscriptions) {
        if (subscription != productId) continue;
        const std::string key = SubscribedUntilKey(productId);
        const int now = int(engine::Time::DeviceClock());
        // Time that is left is kept: with 10 days to go, another 30 make 40. After the end, the
        // new days count from now.
        engine::Preferences::SetInt(
            key, std::max(now, engine::Preferences::GetInt(key)) + days * engine::Time::SecondsInDay);
    }
}

}  // namespace

std::optional<double> LocalStore::SubscriptionLeft(const std::string& productId) const {
    const int64_t until = engine::Preferences::GetInt(SubscribedUntilKey(productId));
    const int64_t left = until - engine::Time::DeviceClock();
    return left > 0 ? std::optional(double(left)) : std::nullopt;
}

// Every id gets a product. The price text stays empty without a price or in a currency other than
// USD; 1.5 in USD becomes "$1.50".
std::optional<IStore::Product> LocalStore::GetProduct(const std::string& productId) const {
    const double price = PriceOf(productId);
    // The game writes other currencies itself.
    const bool isWritten = price > 0 && _behaviour.IsoCurrencyCode == "USD";
    return Product{isWritten ? fmt::format("${:.2f}", price) : "", price, _behaviour.IsoCurrencyCode};
}

// The answer may come much later, so the id is copied, and the store must live until then.
void LocalStore::Buy(const std::string& productId) {
    Dialog(productId, [this, productId](Answer answer) {
        engine::log::Info("Test purchase of {}: {}", productId,
                          answer == Answer::Bought     ? "bought"
                          : answer == Answer::Canceled ? "canceled"
                                                       : "failed");
        // Canceled and failed purchases raise the same event.
        if (answer != Answer::Bought) return PurchaseFailed.Raise(productId);
        int number = engine::Preferences::GetInt(CountKey) + 1;
        Purchase purchase{std::to_string(number), productId};
        engine::Preferences::SetInt(CountKey, number);
        engine::Preferences::SetString(PaidKey, engine::Preferences::GetString(PaidKey) + Line(purchase));
        Subscribe(productId);
        engine::Preferences::Sync();
        // Raised last, because a listener may call Finish at once and the line must be there by
        // then.
        PurchaseCompleted.Raise(purchase);
    });
}

std::vector<IStore::Purchase> LocalStore::UnfinishedPurchases() const {
    std::vector<Purchase> purchases;
    std::string paid = engine::Preferences::GetString(PaidKey);
    // Each round handles one line up to its line break; text after the last break is ignored.
    for (size_t start = 0, end; (end = paid.find('\n', start)) != std::string::npos; start = end + 1) {
        size_t blank = std::min(paid.find(' ', start), end);
        purchases.push_back({paid.substr(start, blank - start), paid.substr(blank + 1, end - blank - 1)});
    }
    return purchases;
}

void LocalStore::Finish(const Purchase& purchase) {
    std::string paid = engine::Preferences::GetString(PaidKey), line = Line(purchase);
    if (size_t found = paid.find(line); found != std::string::npos)
        engine::Preferences::SetString(PaidKey, paid.erase(found, line.size()));
}

}  // namespace platform
