/*
 * Simulates a game that can die at many points of a purchase and checks that each paid product is
 * granted exactly once. Hooks in the store, in the granting of currency and around each flush
 * count down to a death, at which the preferences database and the store's account are copied. The
 * code then simply runs on, and the restart puts both copies back, so that everything done after
 * the death is forgotten. A long series of random runs compares the gems with what the store took
 * money for.
 */
#include <filesystem>
#include <map>

#include "economy/purchases/iap_data.h"
#include "economy/shop/process_views.h"
#include "economy/world.h"
#include "engine/random.h"
#include "frame/popups/pop_up_service.h"
#include "support/temporary_folder.h"

namespace economy {
namespace {

/// A store that lives on when the game dies: it knows what it took money for.
struct OutsideStore : platform::IStore {
    // Kept outside the store object, because each start builds a new store while the account has
    // to outlast it.
    struct Account {
        std::vector<Purchase> unfinished;
        std::map<std::string, int> sold;
        int count = 0;
    };
    OutsideStore(Account& account, std::function<void()> moment)
        : account(account), moment(std::move(moment)) {}

    bool IsInitialized() const override { return true; }
    std::optional<Product> GetProduct(const std::string&) const override { return std::nullopt; }
    void Buy(const std::string& productId) override { asked = productId; }
    // A death at the first moment leaves nothing paid. A death at the second leaves a paid
    // purchase that the game has not heard of, which the next start must find among the unfinished
    // ones.
    void Answer(bool isPaid) {
        moment();
        const std::string productId = std::exchange(asked, "");
        if (!isPaid) return PurchaseFailed.Raise(productId);
        ++account.sold[productId];
        account.unfinished.push_back({"order " + std::to_string(++account.count), productId});
        moment();
        // Passes a copy, since Finish may erase the entry from the list while the event is still
        // being handled.
        PurchaseCompleted.Raise(Purchase(account.unfinished.back()));
    }
    std::vector<Purchase> UnfinishedPurchases() const override { return account.unfinished; }
    void Finish(const Purchase& purchase) override {
        moment();
        std::erase_if(account.unfinished, [&](const auto& one) { return one.Id == purchase.Id; });
        moment();
    }

    Account& account;
    std::function<void()> moment;
    std::string asked;
};

// The large offer pays in two parts, 600000 and 400000, so a death between them would show as a
// partial sum.
constexpr char Catalogue[] = R"({
    "ShopProducts": [{"Id": 1, "ProductId": "gems", "Payout": {"Type": 0, "Amount": 1}}],
    "MultiOffers": [{"Id": 30, "ProductId": "small", "SubOffers": [
        {"ProductId": "small", "Payout": [{"Type": 0, "Amount": 1000}]},
        {"ProductId": "large", "Payout": [{"Type": 0, "Amount": 600000}, {"Type": 0, "Amount": 400000}]}]}]})";
constexpr char Products[] =
    R"({"Products": [{"Id": "gems"}, {"Id": "small"}, {"Id": "large"}, {"Id": "piggy"}]})";
/// Gems for each; the last one belongs to an event, which gives it by itself.
const std::map<std::string, int> Worth{{"gems", 1}, {"small", 1000}, {"large", 1000000}, {"piggy", 50000000}};

/// Somebody whose phone dies all the time. What was stored then is what the next start finds.
class KilledGame : public EconomyTest {
  protected:
    KilledGame() {
        auto& services = frame::AllServices::Container();
        services.RegisterSingle<services::IRemoteCloudService>(std::make_unique<Cloud>());
        services.RegisterSingle<frame::IPopUpService>(
            std::make_unique<frame::PopUpService>(frame::PopUpServiceData{.Parent = Scene()}));
        engine::Preferences::Open(file);
        Start();
    }
    ~KilledGame() override { engine::Preferences::Close(); }

    void Start() {
        frame::Service<frame::IPopUpService>().RemovePopUp<PurchaseProcessView>();
        // The service holds references to the currencies, so it has to go before they are
        // replaced.
        iap.reset();
        currencies = std::make_unique<MultiCurrencyStorage>(analytics);
        currencies->Initialize({{{CurrencyType::Hard, "gem", "hard", 0}}});
        // In the midst of a grant, too.
        gems = currencies->Get(CurrencyType::Hard).CurrencyIncreased.Subscribe([this] { Moment(); });
        auto outside = std::make_unique<OutsideStore>(account, [this] { Moment(); });
        // The service takes over ownership; this pointer is only good until the next start.
        store = outside.get();
        iap = std::make_unique<IAPService>(*currencies, energy, analytics, std::move(outside));
        shown = iap->ONPurchaseComplete.Subscribe([this](auto&) { Moment(); });
        iap->Initialize(std::make_shared<IAPDataConfig>(frame::FromJson<IAPDataConfig>(Catalogue)),
                        std::make_shared<IAPProductsConfig>(frame::FromJson<IAPProductsConfig>(Products)));
        while (iap->TakeUnfinished("piggy")) GivePiggy();
    }
    void GivePiggy() { currencies->Get(CurrencyType::Hard).AddCurrency(Worth.at("piggy")); }

    /// The game can die here.
    void Moment() {
        // The counter is lowered before it is compared, so 1 dies at the very next moment, while 0
        // drops to -1 and does not trigger. After a death, further moments change nothing.
        if (isDead || --momentsToLive != 0) return;
        isDead = true;
        // SQLite keeps recent commits in the "-wal" file, so the database alone could lack the
        // latest ones.
        for (const char* part : {"", "-wal"})
            std::filesystem::copy_file(file.string() + part, dead.string() + part,
                                       std::filesystem::copy_options::overwrite_existing);
        accountThen = account;
    }
    // The moments on both sides of the flush tell apart a death that loses the latest values and
    // one that keeps them.
    void Live(int frames) {
        for (int i = 0; i < frames && !isDead; ++i) {
            Frame();
            Moment();
            engine::Preferences::Flush();
            Moment();
        }
    }
    // The database must be closed before its files are replaced. Without a death the current files
    // and account stay, as after an orderly exit.
    void Restart() {
        engine::Preferences::Close();
        if (std::exchange(isDead, false)) {
            for (const char* part : {"", "-wal"})
                std::filesystem::rename(dead.string() + part, file.string() + part);
            account = accountThen;
        }
        // Set before the start, so that recovery itself runs without a death until a test sets a
        // new count.
        momentsToLive = 0;
        engine::Preferences::Open(file);
        Start();
    }
    void TryBuy(const std::string& product) {
        auto give = [this](bool isPaid) {
            if (isPaid) GivePiggy();
        };
        // This product is not in the catalogue, so the caller grants it through a callback; Start
        // does the same for one left unfinished.
        if (product == "piggy") return iap->TryBuy(product, give, {});
        if (product == "gems") return iap->TryBuy(iap->GetProducts()[0]);
        auto offer = multi;
        offer->TrySelectSubOffer(product);
        iap->TryBuy(offer);
    }

    test::TemporaryFolder folder;
    std::filesystem::path file = folder.Path() / "preferences.db", dead = folder.Path() / "dead.db";
    OutsideStore::Account account, accountThen;
    int momentsToLive = 0;  ///< 0: for ever.
    bool isDead = false;

    EnergyService energy{analytics, [](auto&) {}};
    // Declared before the service that refers to it, and so destroyed after it.
    std::unique_ptr<MultiCurrencyStorage> currencies;
    std::unique_ptr<IAPService> iap;
    OutsideStore* store = nullptr;
    engine::Connection gems, shown;
    std::shared_ptr<IAPMultiOfferData> multi =
        std::make_shared<IAPMultiOfferData>(*frame::FromJson<IAPDataConfig>(Catalogue).MultiOffers[0]);
};

TEST_F(KilledGame, WhatWasPaidForIsGivenOnceWheneverItDies) {
    // A fixed seed makes a failing run repeatable.
    engine::Random random(14);
    const char* products[] = {"gems", "small", "large", "piggy"};
    int died = 0;
    for (int run = 0; run < 1000; ++run) {
        momentsToLive = random.Range(1, 100);
        // The upper bound is exclusive, so the index is 0 to 3; below, four answers in five are
        // paid.
        TryBuy(products[random.Range(0, 4)]);
        Live(random.Range(0, 5));
        // The request may not have reached the store yet; then there is nothing to answer.
        if (!isDead && !store->asked.empty()) store->Answer(random.Range(0, 5) > 0);
        Live(30);
        died += isDead;
        // Now and then it comes from another phone.
        Restart();
        if (random.Range(0, 10) == 0) {
            // Bought while this game wasn't looking, so only another start can find it.
            account.unfinished.push_back({"elsewhere " + std::to_string(run), "gems"});
            ++account.sold["gems"];
            Restart();
        }
        Live(3);
        int paid = 0;
        for (const auto& [product, count] : account.sold) paid += count * Worth.at(product);
        ASSERT_EQ(currencies->Get(CurrencyType::Hard).CurrencyCount(), paid) << "run " << run;
        ASSERT_TRUE(account.unfinished.empty());
        // So that the sum stays within its range.
        currencies->Get(CurrencyType::Hard).Reset();
        account.sold.clear();
        engine::Preferences::Flush();
    }
    // Guards the test itself: with too few deaths the checks above would prove little.
    EXPECT_GT(died, 500);
}

}  // namespace
}  // namespace economy
