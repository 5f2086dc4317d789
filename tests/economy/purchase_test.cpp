/*
 * Drives in-app purchases from the tap to the grant, with a store dialog that answers only when a
 * test says so. TryBuy passes the product to LocalStore::Dialog, which keeps the callback. Calling
 * it settles the purchase, and a few frames later the gems, callbacks and history can be read.
 * Building a new IAPService over the same currencies and preferences plays the part of a restart,
 * so the tests can end the game at any point between tap and grant. Later tests turn to prices,
 * the stored history and the timing of offers.
 */
#include "economy/purchases/iap_data.h"
#include "economy/purchases/price_format.h"
#include "economy/purchases/purchase_history.h"
#include "economy/shop/process_views.h"
#include "economy/world.h"
#include "frame/popups/pop_up_service.h"
#include "frame/time_calculates.h"
#include "platform/local_store.h"
#include "services/ads/ads_constants.h"

namespace economy {
namespace {

using enum IAPPayoutType;
using platform::LocalStore;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

// Each payout has its own size, so the gem total alone tells what was granted: 80 for gems_1, 1 or
// 1000 for the two halves of offer 30. The products old and piggy_bank are left out here on
// purpose of the tests that need something no catalogue sells.
constexpr char Catalogue[] = R"({
    "ShopProducts": [{"Id": 1, "ProductId": "gems_1", "Payout": {"Type": 0, "Amount": 80}}],
    "EnergyPacksWrapper": {"_products": [{"Id": 11, "ProductId": "energy_1", "Payout": {"Type": 3, "Amount": 50}}]},
    "MultiOffers": [{"Id": 30, "ProductId": "multi_a", "SubOffers": [
        {"ProductId": "multi_a", "Payout": [{"Type": 0, "Amount": 1}]},
        {"ProductId": "multi_b", "Payout": [{"Type": 0, "Amount": 1000}]}]}]})";
// The history records the RefId where a product has one, so gems_1 appears as 1 and piggy_bank as
// 77. The entry old has neither price nor RefId, yet it can still be bought.
constexpr char Products[] = R"({"Products": [{"Id": "gems_1", "RefId": 1, "PriceGross": 1.99},
    {"Id": "energy_1", "PriceGross": 4.99}, {"Id": "piggy_bank", "RefId": 77, "PriceGross": 2.99}, {"Id": "old"},
    {"Id": "multi_b", "PriceGross": 9.99}]})";

class PurchaseTest : public EconomyTest {
  protected:
    // The pop-up service and both balances must be ready before Load, since the purchase service
    // is built upon them. Hard currency starts at 0, so Gems() is the sum of what a test was
    // granted. PriceOf reports 0 for everything, and the prices the tests read are then those of
    // Products.
    PurchaseTest() {
        auto& services = frame::AllServices::Container();
        cloud = &services.RegisterSingle<services::IRemoteCloudService>(std::make_unique<Cloud>());
        services.RegisterSingle<frame::IPopUpService>(
            std::make_unique<frame::PopUpService>(frame::PopUpServiceData{.Parent = Scene()}));
        currencies.Initialize({{{CurrencyType::Hard, "gem", "hard", 0}}});
        energy.Initialize({{{EnergyType::Base, 100, 100, 0, 0, "base", "energy", "energy"}}});
        LocalStore::PriceOf = [](auto&) { return 0; };
        // The callback is kept instead of called, which leaves the purchase open for as long as a
        // test likes. The list asked shows which products really got as far as the store.
        LocalStore::Dialog = [this](const std::string& productId, auto callback) {
            asked.push_back(productId);
            answer = std::move(callback);
        };
        Load();
    }
    // Dialog is static and its lambda holds this fixture, so it has to be replaced before the
    // fixture is gone. The new one agrees to everything at once.
    ~PurchaseTest() override {
        LocalStore::Dialog = [](auto&, auto answer) { answer(LocalStore::Answer::Bought); };
    }

    /// The game starts anew, with what is stored.
    void Load(const char* catalogue = Catalogue) {
        // Only the service and its store are new. Currencies, energy and preferences live on, so a
        // balance carries over and any second grant would show up in Gems(). The new service is
        // constructed while the old one still exists.
        iap = std::make_unique<IAPService>(currencies, energy, analytics, std::make_unique<LocalStore>());
        Reload(catalogue);
    }
    // The same service receives new configurations, and its store and an open dialog stay as they
    // are. Products is the same each time, and only the catalogue changes.
    void Reload(const char* catalogue) {
        iap->Initialize(std::make_shared<IAPDataConfig>(frame::FromJson<IAPDataConfig>(catalogue)),
                        std::make_shared<IAPProductsConfig>(frame::FromJson<IAPProductsConfig>(Products)));
    }
    // The callback is taken out before it is called, so each dialog is answered once and a dialog
    // opened from within the call would keep its own callback. With no dialog open this throws, as
    // an empty std::function does. The 60 frames let the overlay close and the late callbacks run.
    void Answer(LocalStore::Answer choice) {
        std::exchange(answer, nullptr)(choice);
        Frames(60);
    }
    // Callbacks write into the common story, so one list proves both their results and their
    // order.
    IAPService::Callback Note(const std::string& name) {
        return [this, name](bool isComplete) { story.push_back(name + (isComplete ? " yes" : " no")); };
    }
    int Gems() const { return iap->GetAmount(hard_curr); }

    MultiCurrencyStorage currencies{analytics};
    EnergyService energy{analytics, [](auto&) {}};
    // Declared after the currencies and the energy it is built with, so it is destroyed before
    // them.
    std::unique_ptr<IAPService> iap;
    // The container owns it. Tests write here what the account's copy holds and read what was
    // uploaded.
    Cloud* cloud;
    std::vector<std::string> asked;
    std::function<void(LocalStore::Answer)> answer;
};

// The grant comes first and the notice to subscribers last, so closing the game while the overlay
// is still up costs the player nothing.
TEST_F(PurchaseTest, APackIsGrantedAndRecordedBeforeTheOverlayCloses) {
    auto complete = iap->ONPurchaseComplete.Subscribe(
        [&](const Payouts& payouts) { story.push_back("shown " + std::to_string(payouts[0].Amount)); });
    iap->TryBuy(iap->GetProducts()[0]);
    // The first purchase is still waiting for its answer, so this tap is dropped without a second
    // dialog.
    iap->TryBuy(iap->GetProducts()[0]);
    EXPECT_THAT(asked, ElementsAre("gems_1")) << "one at a time";
    // Answered by hand, because Answer() would run 60 frames and hide the moment between grant and
    // notice. After a single frame the gems are there and the story is still empty.
    std::exchange(answer, nullptr)(LocalStore::Answer::Bought);
    Frame();
    EXPECT_EQ(Gems(), 80);
    EXPECT_THAT(story, IsEmpty());
    Frames(60);
    EXPECT_THAT(story, ElementsAre("shown 80"));
    EXPECT_FALSE(frame::Service<frame::IPopUpService>().GetPopUp<PurchaseProcessView>().IsOpen());
    // Every id in this text follows a comma, the first one too, so a single purchase of id 1 reads
    // ",1".
    EXPECT_EQ(IAPSaveData::Save().AllBoughtPurchases(), ",1");
    EXPECT_FLOAT_EQ(engine::Preferences::GetFloat("total_gross"), 1.99f);
    EXPECT_EQ(engine::Preferences::GetInt("payments_amount"), 1);
    EXPECT_THAT(sent, testing::Contains(testing::AllOf(
                          HasSubstr("IAPPurchase"),
                          HasSubstr(R"("realCurrencyType":"USD","realCurrencyAmount":1.99)"))));
    // A restart goes through the stored payments again, and this one must already count as
    // settled.
    Load();
    EXPECT_EQ(Gems(), 80) << "only once";
}

TEST_F(PurchaseTest, NothingIsGrantedWithoutAGoodAnswer) {
    for (auto choice : {LocalStore::Answer::Canceled, LocalStore::Answer::Failed}) {
        iap->TryBuy(iap->GetProducts()[0]);
        Answer(choice);
    }
    // The check reports a missing connection at once. Both purchases below end before the store is
    // asked, so asked stays at the two of the loop.
    iap->CheckConnection = [](const auto& result) { result(false); };
    iap->TryBuy(iap->GetProducts()[0]);
    // A caller with two callbacks hears of the failure through both, the fast one first, and
    // neither is left waiting.
    iap->TryBuy("piggy_bank", Note("fast"), Note("end"));
    EXPECT_THAT(asked, SizeIs(2));
    EXPECT_THAT(story, ElementsAre("fast no", "end no"));
    EXPECT_EQ(Gems(), 0);
    EXPECT_FALSE(iap->IsBusy());
}

// The service only reports and records such a product. The 500 gems passed along are not added by
// it, so whoever handles the callback has to do that.
TEST_F(PurchaseTest, AProductOfNoCatalogueIsGrantedByItsCaller) {
    iap->TryBuy("piggy_bank", Note("fast"), Note("end"), {{hard_curr, 500}});
    // Both of these are refused while the first purchase is open. Their callbacks run inside
    // TryBuy, so the refusals are in the story before the store has answered anything.
    iap->TryBuy("piggy_bank", Note("second fast"), Note("second end"));
    iap->TryBuy("unknown", Note("unknown"), {});
    EXPECT_THAT(story, ElementsAre("second fast no", "second end no", "unknown no"));
    story.clear();
    Answer(LocalStore::Answer::Bought);
    EXPECT_THAT(story, ElementsAre("fast yes", "end yes"));
    EXPECT_EQ(Gems(), 0);
    EXPECT_EQ(IAPSaveData::Save().AllBoughtPurchases(), ",77");

    // Bought by name, but the name is in the catalogue, so the service grants its 80 itself. A
    // caller that added them as well would pay twice.
    iap->TryBuy("gems_1", Note("fast"), {});
    Answer(LocalStore::Answer::Bought);
    EXPECT_EQ(Gems(), 80) << "one of the catalogue is granted";
}

TEST_F(PurchaseTest, AReloadBringsANewCatalogueAndNoPurchaseIsLost) {
    // This entry outlives the catalogue it came from: after the reload gems_1 is no longer sold,
    // but the open purchase still pays its 80. The 7 of the new catalogue then make 87.
    auto pack = iap->GetProducts()[0];
    iap->TryBuy(pack);
    Reload(R"({"ShopProducts": [{"Id": 5, "ProductId": "old", "Payout": {"Type": 0, "Amount": 7}}]})");
    Answer(LocalStore::Answer::Bought);
    EXPECT_EQ(Gems(), 80) << "what was offered counts";
    iap->TryBuy(iap->GetProducts()[0]);
    Answer(LocalStore::Answer::Bought);
    EXPECT_EQ(Gems(), 87);
}

TEST_F(PurchaseTest, WhatWasPaidForIsGivenAtTheNextLoadOnce) {
    // The game ended before it heard of the last answer, and others came from elsewhere.
    iap->TryBuy(iap->GetProducts()[0]);
    // No frame follows, so the service is replaced before it can act on the answer.
    std::exchange(answer, nullptr)(LocalStore::Answer::Bought);
    // Load() is not used, as it would initialize the service at once. Here the payments have to
    // pile up first, and nothing may be granted until the catalogue is known.
    iap = std::make_unique<IAPService>(currencies, energy, analytics, std::make_unique<LocalStore>());
    Frames(2);
    LocalStore::Dialog = [](auto&, auto callback) { callback(LocalStore::Answer::Bought); };
    // A separate store object makes these purchases, so the service gets no notice and can learn
    // of them only from what is stored.
    for (const char* product : {"multi_b", "old"}) LocalStore().Buy(product);
    EXPECT_EQ(Gems(), 0);
    // 80 for gems_1 and 1000 for multi_b, the second half of an offer, make 1080. The payment for
    // old matches nothing yet and stays stored.
    Reload(Catalogue);
    EXPECT_EQ(Gems(), 1080);
    Reload(Catalogue);
    Load();
    EXPECT_EQ(Gems(), 1080);
    // Now something sells old, and the payment that waited through three loads brings its 7.
    Reload(R"({"ShopProducts": [{"Id": 5, "ProductId": "old", "Payout": {"Type": 0, "Amount": 7}}]})");
    EXPECT_EQ(Gems(), 1087) << "kept until somebody sells it";
}

TEST_F(PurchaseTest, WhatWasShownIsGivenThoughItIsWorthLessByNow) {
    // The same id and product as before, worth 5 instead of 80, so the total shows which of the
    // two offers was used.
    const char* meager = R"({"ShopProducts": [
        {"Id": 1, "ProductId": "gems_1", "Payout": {"Type": 0, "Amount": 5}}]})";
    auto pack = iap->GetProducts()[0];
    Reload(meager);
    iap->TryBuy(pack);
    Answer(LocalStore::Answer::Bought);
    EXPECT_EQ(Gems(), 80);

    // The game dies between the store's answer and the grant.
    Reload(Catalogue);
    iap->TryBuy(iap->GetProducts()[0]);
    std::exchange(answer, nullptr)(LocalStore::Answer::Bought);
    // The offer was remembered at the tap, so the restart pays 80 again and not the 5 of the
    // catalogue in force: 80 + 80 = 160.
    Load(meager);
    EXPECT_EQ(Gems(), 160);
    // This one was bought elsewhere.
    LocalStore::Dialog = [](auto&, auto callback) { callback(LocalStore::Answer::Bought); };
    // No tap came before this one, so there is no remembered offer, and the current catalogue
    // decides: 160 + 5 = 165.
    LocalStore().Buy("gems_1");
    Load(meager);
    EXPECT_EQ(Gems(), 165);
}

TEST_F(PurchaseTest, OnASlowLineTheTapIsHeardAndWhatWasTappedIsSold) {
    std::function<void(bool)> checked;
    // The result is kept and given later, which stretches the check over the steps in between.
    iap->CheckConnection = [&](auto result) { checked = std::move(result); };
    auto& hourglass = frame::Service<frame::IPopUpService>().GetPopUp<PurchaseProcessView>();
    auto multi = iap->Catalogue()->MultiOffers[0];
    multi->TrySelectSubOffer("multi_b");
    iap->TryBuy(multi);
    EXPECT_TRUE(hourglass.IsOpen());
    // The choice was fixed at the tap, so changing it now must not alter what is sold. The second
    // TryBuy falls into the running check and is dropped. Selling multi_a instead would give 1
    // gem, not 1000.
    multi->TrySelectSubOffer("multi_a");
    iap->TryBuy(multi);
    checked(true);
    EXPECT_THAT(asked, ElementsAre("multi_b"));
    Answer(LocalStore::Answer::Bought);
    EXPECT_EQ(Gems(), 1000);

    // This time the connection fails, and the hourglass has to close and the service become free
    // without any answer from the store.
    iap->TryBuy(multi);
    checked(false);
    Frames(60);
    EXPECT_FALSE(hourglass.IsOpen());
    EXPECT_FALSE(iap->IsBusy());
}

TEST_F(PurchaseTest, WhatWasPaidForIsGivenThoughNothingSellsItAnyMore) {
    iap->TryBuy(iap->GetProducts()[0]);
    std::exchange(answer, nullptr)(LocalStore::Answer::Bought);
    // An empty catalogue cannot say what gems_1 was worth. Payout and history id both come from
    // what was stored at the tap.
    Load("{}");
    EXPECT_EQ(Gems(), 80);
    EXPECT_EQ(IAPSaveData::Save().AllBoughtPurchases(), ",1");
}

TEST_F(PurchaseTest, ThePaymentMayBeConfirmedManyStartsAfterTheTap) {
    // The game ends behind the store's dialog.
    iap->TryBuy(iap->GetProducts()[0]);
    // The first dialog is never answered. Its offer has to survive this start and the next, and
    // also the tap on another product in between.
    Load("{}");
    iap->TryBuy("piggy_bank", {}, {}, {{hard_curr, 400}});
    Load("{}");
    // Tapped but not paid, so there is nothing to hand out yet.
    EXPECT_FALSE(iap->TakeUnfinished("piggy_bank"));
    LocalStore::Dialog = [](auto&, auto callback) { callback(LocalStore::Answer::Bought); };
    for (const char* product : {"gems_1", "piggy_bank"}) LocalStore().Buy(product);
    Load("{}");
    EXPECT_EQ(Gems(), 80) << "its offer is gone";
    // The payouts are handed over once and forgotten, so the caller must grant them right here:
    // asking again gives nothing.
    EXPECT_EQ(iap->TakeUnfinished("piggy_bank"), (Payouts{{hard_curr, 400}}));
    EXPECT_FALSE(iap->TakeUnfinished("piggy_bank"));
    EXPECT_EQ(Gems(), 80) << "its caller grants it";
}

// Such an offer switches something on, which stored payouts cannot replace, so it needs a
// catalogue entry that can carry it out.
TEST_F(PurchaseTest, WhatIsMoreThanItsPayoutsWaitsUntilItIsSoldAgain) {
    constexpr char Boost[] = R"({"DoubleGameModeOffers": [{"Id": 9, "ProductId": "old"}]})";
    int boosts = 0;
    // The hook is static and refers to a local counter, so the former one has to be put back
    // before the test ends.
    const auto keep = std::exchange(DoubleGameModePurchase::SetPurchased, [&] { ++boosts; });
    // The offer may come back under the same product, or with the same id 9 under another product.
    // Either is enough to complete the old payment.
    for (const char* later : {Boost, R"({"DoubleGameModeOffers": [{"Id": 9, "ProductId": "other"}]})"}) {
        boosts = 0;
        Reload(Boost);
        iap->TryBuy(iap->Catalogue()->DoubleGameModeOffers[0]);
        std::exchange(answer, nullptr)(LocalStore::Answer::Bought);
        Load("{}");
        Load(later);
        // The second load proves that it is not carried out twice: the count stays 1 over all the
        // loads.
        Load(later);
        EXPECT_EQ(boosts, 1) << later;
    }
    DoubleGameModePurchase::SetPurchased = keep;
}

TEST_F(PurchaseTest, AnAnswerOfTheStoreCountsForItsOwnPurchaseOnce) {
    auto owned = std::make_unique<LocalStore>();
    // The service takes the ownership, and this reference lets the test raise the store's events
    // itself. It is valid only as long as iap is not replaced.
    LocalStore& store = *owned;
    iap = std::make_unique<IAPService>(currencies, energy, analytics, std::move(owned));
    // The dialog agrees at once just for the purchase of old, and then the one that waits is put
    // back.
    const auto ask =
        std::exchange(LocalStore::Dialog, [](auto&, auto answer) { answer(LocalStore::Answer::Bought); });
    LocalStore().Buy("old");
    LocalStore::Dialog = ask;
    Reload(R"({"ShopProducts": [{"Id": 5, "ProductId": "gems_1", "Payout": {"Type": 0, "Amount": 80}}]})");

    // The store repeats an old purchase while its dialog for another one is open.
    iap->TryBuy(iap->GetProducts()[0]);
    // Both notices name another product, so neither may complete or cancel the purchase that is
    // open.
    store.PurchaseCompleted.Raise({"1", "old"});
    store.PurchaseFailed.Raise("old");
    Frames(60);
    EXPECT_TRUE(iap->IsBusy());
    EXPECT_EQ(Gems(), 0);
    // The game loads anew between the payment and its notice.
    engine::Preferences::SetString("test_store_paid", "1 old\n2 gems_1\n");
    Reload(Catalogue);
    EXPECT_EQ(Gems(), 0) << "it has a notice of its own";
    store.PurchaseCompleted.Raise({"2", "gems_1"});
    Frames(60);
    EXPECT_EQ(Gems(), 80);
    EXPECT_FALSE(iap->IsBusy());
}

TEST_F(PurchaseTest, NobodyIsSoldWhatTheyHave) {
    // The offer is active through its own condition, yet the endless removal of ads overrules it.
    auto week = frame::FromJson<IAPNewNoAdsOfferData>(R"({"Id": 5, "ActivationAttribute": "true"})");
    week.EnableOffer();
    EXPECT_TRUE(week.IsActive());
    services::AdsConstants::IsNoAdsInfinity = true;
    EXPECT_FALSE(week.IsActive());
}

TEST_F(PurchaseTest, Prices) {
    EXPECT_EQ(iap->GetPriceText("gems_1"), "USD 1.99");
    EXPECT_EQ(iap->GetPriceText("unknown"), "");
    EXPECT_FLOAT_EQ(iap->GetPriceValue("gems_1"), 1.99f);

    // The second column is a price as the store writes it, and the new amount takes over its
    // currency sign, the side it stands on and its kind of space. A text without digits is no
    // pattern, so "free", "to pay" and an empty one fall back to dollars.
    struct {
        float price;
        const char *like, *text;
    } rows[] = {{2.5f, "$1.99", "$2.50"},
                {2.5f, "1,99 €", "2,50 €"},
                {1234.5f, "USD 1,000.00", "USD 1,234.50"},
                {1234.5f, "1.000,00 kr", "1,234,50 kr"},
                {2.5f, "1\u202f000,00\u00a0€", "2,50\u00a0€"},
                {2.5f, "free", "$2.50"},
                {2.5f, "to pay", "$2.50"},
                {1234567, "", "$1,234,567.00"}};
    for (const auto& row : rows)
        EXPECT_EQ(IAPConstants::FormatPriceFromTemplate(row.price, row.like), row.text);
}

TEST_F(PurchaseTest, HistoryForTheLastDays) {
    EXPECT_EQ(IAPSaveData::Save().SpendAmountFor(30), "0");
    const frame::TimeSave now = frame::TimeUtils::NowTime();
    // The three ages lie on different sides of the limits asked below: 40 days is outside of 30, 5
    // days sits exactly on the limit of 5, and the last one is new.
    IAPSaveData::PurchaseBought(3, 1.99f, now.AddDays(-40));
    IAPSaveData::PurchaseBought(4, 4.99f, now.AddDays(-5));
    IAPSaveData::PurchaseBought(12, 9.99f, now);
    const auto& save = IAPSaveData::Save();
    EXPECT_EQ(save.BoughtPurchasesFor(30), ",4,12");
    EXPECT_EQ(save.SpendAmountFor(5), "9.99") << "exactly five days ago is too long ago here";
    EXPECT_FLOAT_EQ(save.CalculateAverageBill(5), 7.49f) << "and counts there";
    // Without a number of days everything counts: (1.99 + 4.99 + 9.99) / 3 = 5.6567. The median is
    // the middle one, 4.99.
    EXPECT_NEAR(save.CalculateAverageBill(), 5.6567, 0.001);
    EXPECT_FLOAT_EQ(save.CalculateMedianBill(), 4.99f);
    EXPECT_EQ(frame::TimeCalculates::FirstPaymentTime(), now.AddDays(-40));
    EXPECT_EQ(frame::TimeCalculates::LastPaymentTime(), now);
    EXPECT_THAT(cloud->texts["purchase_save_data"],
                testing::HasSubstr(R"({"Id":12,"BoughtDate":"2025/3/7/12/0/0","Price":9.99})"));
}

TEST_F(PurchaseTest, HistoryIsNeverOverwrittenByLess) {
    const frame::TimeSave now = frame::TimeUtils::NowTime();
    EXPECT_EQ(IAPSaveData::Save().AllBoughtPurchases(), "") << "read before the account's copy has come";
    IAPSaveData account{{{7, now.AddDays(-9), 1}, {8, now, 1}}};
    // The account's history arrives only after the first read. The next purchase has to be added
    // to it, not to the empty list read before, or 7 and 8 would be lost.
    cloud->texts["purchase_save_data"] = frame::ToJson(account);
    IAPSaveData::PurchaseBought(9, 1, now);
    EXPECT_EQ(IAPSaveData::Save().AllBoughtPurchases(), ",7,8,9");

    IAPSaveData device{{{8, now, 1}, {5, now.AddDays(-10), 1}}};
    // Record 8 is on both sides and is kept once. The result is ordered by date, so 5 from ten
    // days ago comes before 7 from nine days ago.
    auto merged =
        frame::FromJson<IAPSaveData>(IAPSaveData::Merge(frame::ToJson(account), frame::ToJson(device)));
    EXPECT_EQ(merged.AllBoughtPurchases(), ",5,7,8");

    // A text that cannot be read is put aside under a key of its own, with a line break behind it,
    // before a new history starts. The purchase is recorded all the same.
    cloud->texts["purchase_save_data"] = "{broken";
    IAPSaveData::PurchaseBought(10, 1, now);
    EXPECT_EQ(IAPSaveData::Save().AllBoughtPurchases(), ",10");
    EXPECT_EQ(engine::Preferences::GetString("purchase_save_data_unreadable"), "{broken\n");
    EXPECT_GT(Errors(), 0);
}

TEST_F(PurchaseTest, WhenAnOfferStartsEndsAndReturns) {
    auto offer =
        frame::FromJson<IAPOfferData>(R"({"Id": 7, "ActivationPlacement": "game_start,not_enough_hard",
        "ActivationAttribute": "true", "Duration": 3600, "Delay": 600})");
    // Only the placements named in the list start the offer, and this one is not among them.
    offer.TryActivate("no_ads");
    EXPECT_FALSE(offer.IsActive());
    offer.TryActivate("game_start");
    EXPECT_EQ(offer.SecondsUntilEndTime(), 3600);
    struct {
        double pass;
        bool isActive;
    } rows[] = {{3599, true}, {1 + 599, false}, {1, true}};
    // The time adds up: at 3599 s the offer still runs, at 4199 s the delay after its end lacks
    // one second, and at 4200 s, which is 3600 + 600, it starts again. The attempt at 3599 s must
    // not restart the running offer, or it would still be active in the second row.
    for (auto row : rows) {
        Pass(row.pass);
        offer.TryActivate("not_enough_hard");
        EXPECT_EQ(offer.IsActive(), row.isActive);
    }
    offer.Bought(1);
    EXPECT_FALSE(offer.IsActive());

    // Neither the missing delay nor a million seconds bring back an offer that was bought.
    offer.Delay = 0;
    Pass(1e6);
    offer.TryActivate("game_start");
    EXPECT_FALSE(offer.IsActive()) << "never again";
    // A start stored under this key as a quoted date is taken over on the first read, and the key
    // is then removed. The duration is long enough to cover the million seconds skipped above.
    engine::Preferences::SetString("offer_7_start_time", "\"2025/3/7/12/0/0\"");
    offer.Duration = 100000000;
    EXPECT_TRUE(offer.IsActive()) << "the start as it was stored long ago";
    EXPECT_FALSE(engine::Preferences::Has("offer_7_start_time"));

    offer.Duration = 0;
    offer.ActivationAttribute = "false";
    EXPECT_TRUE(offer.IsActive());
    // The failed condition ends the offer when it is asked for here. IsActive alone did not look
    // at it, as the line before shows, so the order of these calls matters.
    EXPECT_FALSE(offer.IsAttributeSucceeded());
    EXPECT_FALSE(offer.IsActive()) << "starts afresh when the condition returns";
}

TEST_F(PurchaseTest, TheFirstPresetThatHoldsChoosesTheFreePack) {
    // The first entry fails and the second wins with 10, though the third holds too. Its
    // SegmentsPerDay of 0 is raised to 1.
    auto pack = frame::FromJson<IAPFreePackConfiguration>(R"({"Id": -1, "Presets": [
        {"Condition": "false", "Preset": {"Amount": 5}},
        {"Condition": "true", "Preset": {"Amount": 10, "SegmentsPerDay": 0}},
        {"Condition": "true", "Preset": {"Amount": 50}}]})");
    ASSERT_TRUE(pack.GetData());
    EXPECT_EQ(pack.GetData()->GetPayouts(), (Payouts{{hard_curr, 10}}));
    EXPECT_EQ(pack.GetData()->SegmentsPerDay, 1);
    // A disabled preset still wins its place, so the result is no pack at all and not the third
    // one with 50.
    pack.Presets[1].Preset.IsEnabled = false;
    EXPECT_FALSE(pack.GetData());
}

}  // namespace
}  // namespace economy
