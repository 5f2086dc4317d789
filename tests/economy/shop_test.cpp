/*
 * Drives the shop, its offers, free packs and ad breaks as a player would, and checks labels on
 * screen, balances and stored values. Most tests swap the catalogue with Use or keep the shipped
 * one, activate the offers, open the shop and let frames run with Pass. Time::Advance leaps the
 * clock, and a Pass after it lets open windows notice. The store's answer comes from the static
 * LocalStore::Dialog where a test sets it. The time arithmetic behind free packs is also tested
 * without any screen.
 */
#include "config/remote_time_service.h"
#include "economy/offers/offer_pop_ups.h"
#include "economy/paying.h"
#include "economy/purchases/iap_data.h"
#include "economy/rewards/ad_break_pop_up.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/screen.h"
#include "economy/shop/carousels.h"
#include "economy/shop/free_pack_claims.h"
#include "economy/shop/shop_view.h"
#include "engine/random.h"
#include "frame/constants.h"

namespace economy {
namespace {

using enum IAPPayoutType;
using engine::Vec2;
using frame::TimeSave;

class ShopTest : public EconomyScreen {
  protected:
    ShopTest() { SetUpRewards(); }
    ShopView& Shop() { return popUps->GetPopUp<ShopView>(); }
    /// How often the shop contains this text.
    int Count(const std::string& text) {
        // The whole text must match and hidden labels do not count, so zero means absent or
        // hidden.
        std::vector<engine::Label*> labels;
        Shop().GetNode().CollectInChildren(labels);
        return int(std::ranges::count_if(
            labels, [&](auto* label) { return label->Text() == text && label->GetNode().IsActive(); }));
    }
    // Replaces the offers and packs but keeps the shipped product list, so prices still come from
    // there. Sections left out of the JSON are empty in the shop.
    void Use(const std::string& catalogue) {
        Iap().Initialize(std::make_shared<IAPDataConfig>(frame::FromJson<IAPDataConfig>(catalogue)),
                         config::GetConfig<IAPProductsConfig>());
    }
};

TEST_F(ShopTest, ShowsWhatIsOnSaleAndNothingElse) {
    OpenShop();
    Pass(0.5f);
    Show("shop_quiet");
    EXPECT_EQ(Count("7,000"), 1);
    EXPECT_EQ(Count("No ads"), 0);
    Iap().ActivateAllOffers();
    EXPECT_EQ(Count("No ads"), 1) << "while it is open";
    EXPECT_EQ(Count("7 days"), 1);
    auto& list = *Shop().GetNode().GetInChildren<engine::Scroll>();
    // The positions are 0, 1/3, 2/3 and 1, so the list is left at its far end, which gives the
    // later check for position 0 its meaning.
    for (int i = 0; i < 4; ++i) {
        list.SetNormalizedPosition(float(i) / 3);
        Pass(0.2f);
        Show("shop_" + std::to_string(i));
    }
    // Grants the permanent freedom from ads directly, without the store. UpdateData then makes the
    // open shop drop the offer and return to its start.
    Iap().PayoutKinds()[no_ads_infinity].Grant({no_ads_infinity, 1}, "");
    Iap().UpdateData();
    EXPECT_EQ(Count("No ads"), 0);
    EXPECT_EQ(list.NormalizedPosition(), 0);

    Use(R"({"ShopProducts": [{"Id": 4, "ProductId": "gems_4", "Payout": {"Type": 0, "Amount": 44}},
        {"Id": 1, "ProductId": "gems_1", "Payout": {"Type": 0, "Amount": 11}},
        {"Id": 90, "ProductId": "gems_2", "Payout": {"Type": 0, "Amount": 99}}]})");
    // The shop is already open here, so it has to be told of the new catalogue.
    Iap().UpdateData();
    EXPECT_EQ(Count("11") + Count("44"), 2);
    EXPECT_EQ(Count("99") + Count("Energy") + Count("get"), 0);
}

TEST_F(ShopTest, AFreePackWithoutAPictureShowsItsReward) {
    Use(R"({"FreePacksWrapper": {"_free": {"Id": 7, "Presets": [
        {"Condition": "true", "Preset": {"PayoutType": "energy", "Amount": 9}}]}}})");
    OpenShop();
    Pass(0.3f);
    std::vector<engine::Picture*> pictures;
    // The search is limited to the cell around the button, so an energy picture elsewhere in the
    // shop cannot satisfy the test.
    Button(Shop().GetNode(), "get").Parent()->CollectInChildren(pictures);
    EXPECT_TRUE(std::ranges::any_of(pictures, [](auto* picture) {
        return picture->GetSprite() && picture->GetSprite()->name.starts_with("energy");
    }));
}

TEST_F(ShopTest, EveryOfferHasAWindow) {
    // The conditions of the offers read these attributes, so they are registered before the offers
    // are activated.
    config::GameAttributeValues::Register(
        "active_events", [] { return "BigStickerBook/BigSpecialStickerBook/StoryLine/FallStickersEvent/"; });
    config::GameAttributeValues::Register("level", [] { return 9; });
    Iap().ActivateAllOffers();
    EXPECT_EQ(Iap().GetActiveOffers<IAPEventOfferData>().size(), 3u);
    for (const auto& offer : Iap().GetAllActiveOffers()) {
        auto& popUp = offer->ShowPopUp("test");
        Pass(0.4f);
        Show("offer_" + std::to_string(offer->Id));
        EXPECT_TRUE(popUp.IsOpen());
        // Each window is closed before the next offer opens its own, so a window that stays open
        // is noticed at its own offer.
        popUp.HidePopUp();
        Pass(0.2f);
        EXPECT_FALSE(popUp.IsOpen());
    }
}

TEST_F(ShopTest, AnOfferThatEndsLeavesTheShop) {
    Use(R"({"EventOffers": [{"Id": 1, "ProductId": "offer_100", "Title": "Event", "ActivationAttribute": "true"}],
        "EventSpecialOffers": [{"Id": 2, "ProductId": "offer_101", "Title": "Special", "Duration": 10,
        "ActivationAttribute": "true"}]})");
    Iap().ActivateAllOffers();
    OpenShop();
    Pass(0.5f);
    auto& switcher = *Shop().GetNode().GetInChildren<OfferSwitcher>();
    EXPECT_EQ(Count("Special") + Count("Event"), 2);
    // With two offers the first switch reaches index 1 and the second has nowhere to go, so the
    // index stays at 1 and does not wrap to 0.
    switcher.Switch(1);
    switcher.Switch(1);
    EXPECT_EQ(switcher.CurrentIndex(), 1);
    // About 0.5 seconds have passed, so the leap ends near 9.5 of the 10 seconds. The frames that
    // follow carry the open shop over the end, which tests the running countdown and not just a
    // fresh build.
    engine::Time::Advance(9);
    Pass(1.5f);
    EXPECT_EQ(Count("Special"), 0) << "the cell that counted is gone, and nothing with it";
    EXPECT_EQ(Count("Event"), 1);
}

TEST_F(ShopTest, OnlyATapOnThePriceBuysAnOffer) {
    std::vector<std::string> asked;
    // Every request is written down and canceled, so no offer is bought and both stay in the shop
    // throughout the test.
    platform::LocalStore::Dialog = [&asked](const std::string& product, auto answer) {
        asked.push_back(product);
        answer(platform::LocalStore::Answer::Canceled);
    };
    Use(R"({"Offers": [{"Id": 1, "ProductId": "offer_100", "Title": "First", "ActivationAttribute": "true"},
        {"Id": 2, "ProductId": "offer_101", "Title": "Last", "ActivationAttribute": "true"}]})");
    Iap().ActivateAllOffers();
    OpenShop();
    Pass(0.5f);
    auto& switcher = *Shop().GetNode().GetInChildren<OfferSwitcher>();
    const Vec2 middle = engine::View::WorldToScreen(switcher.GetNode().WorldRect().Center());
    // The finger moves in four equal steps with a frame before each; a way of {-150, 10} passes x
    // offsets -37.5, -75, -112.5 and -150. A way of {0, 0} is a plain tap. The second after the
    // release lets the switcher settle.
    auto swipe = [&](Vec2 from, Vec2 way) {
        engine::Input::PointerDown(1, from);
        for (int i = 1; i <= 4; ++i) {
            loop.RunFrame();
            engine::Input::PointerMove(1, from + way * (float(i) / 4));
        }
        engine::Input::PointerUp(1);
        Pass(1);
    };
    // This is a point on the screen, taken once. After a switch the price of the other offer lies
    // under it, which is why the last tap asks for offer_101.
    const Vec2 price = engine::View::WorldToScreen(
        Button(Shop().GetNode(), Iap().GetPriceText("offer_100")).WorldRect().Center());
    // The finger starts on the price button, yet the drag must turn the page and not buy.
    swipe(price, {-150, 10});
    EXPECT_EQ(switcher.CurrentIndex(), 1);
    swipe(price, {-150, 0});
    EXPECT_EQ(switcher.CurrentIndex(), 1) << "there is no other";
    swipe(price, {100, 0});
    EXPECT_EQ(switcher.CurrentIndex(), 0);
    // A finger that slips has tapped.
    const Vec2 arrow = middle + Vec2(500, 8);
    // As a swipe, a move to the right would lead to the previous offer. Reaching index 1 proves
    // that 35 pixels still count as a tap on the arrow.
    swipe(arrow, {35, 0});
    EXPECT_EQ(switcher.CurrentIndex(), 1);
    swipe(price, {100, 0});
    EXPECT_EQ(switcher.CurrentIndex(), 0);
    // The second tap finds no arrow any more.
    for (int tap = 0; tap < 3; ++tap) swipe(arrow, {0, 0});
    EXPECT_EQ(switcher.CurrentIndex(), 1);
    // A tap on the offer beside its price must not reach the store.
    swipe(middle + Vec2(-300, 0), {0, 0});
    EXPECT_THAT(asked, testing::IsEmpty());
    swipe(price, {0, 0});
    EXPECT_THAT(asked, testing::ElementsAre("offer_101"));
}

TEST_F(ShopTest, OffersWithoutAdsAreSwipedThrough) {
    Iap().ActivateAllOffers();
    OpenShop();
    auto& panel = *Shop().GetNode().GetInChildren<SwipePanel>();
    std::vector<int> places;
    auto changed = panel.ONTargetChanged.Subscribe([&](int index) { places.push_back(index); });
    // The event is raised even when the panel cannot move: the first call reports 0 again, and the
    // third repeats 1.
    panel.MoveLeft();
    panel.MoveRight();
    panel.MoveRight();
    EXPECT_THAT(places, testing::ElementsAre(0, 1, 1)) << "it stops at its ends";
    Shop().GetNode().GetInChildren<engine::Scroll>()->SetNormalizedPosition(1);
    Pass(1);
    Show("shop_swiped");
    // Without bounds there is no place to report, so MoveRight raises no event and the count stays
    // at 3.
    panel.UpdateBounds({});
    panel.MoveRight();
    EXPECT_EQ(places.size(), 3u) << "there is nowhere to go";
}

TEST_F(ShopTest, ASubscriptionTellsHowLongItRuns) {
    platform::LocalStore::Dialog = [](auto&, auto answer) { answer(platform::LocalStore::Answer::Bought); };
    frame::Service<services::IAdService>().Initialize(config::GetConfig<config::AdsConfig>());
    OpenShop();
    EXPECT_EQ(Count("Sticker Club"), 0) << "not for newcomers";
    frame::Constants::IncrementActualNumberOfLevelsComplete();
    frame::Constants::IncrementActualNumberOfLevelsComplete();
    Iap().UpdateData();
    EXPECT_EQ(Count("30 days"), 1);
    // The first purchase runs 30 days, and a few seconds later shows 29d:23h. The second adds its
    // 30 days to what is left and does not start afresh, hence 59d:23h.
    for (const char* left : {"29d:23h", "59d:23h"}) {
        engine::Node& card = Button(Shop().GetNode(), "Sticker Club");
        Button(card, Iap().GetPriceText("sticker_club")).Get<ui::ScaleButton>()->Click();
        Pass(3);
        EXPECT_EQ(Count(left), 1);
    }
    // A new player owns 100 gems, so the two purchases brought 1000. Freedom from ads is counted
    // in seconds and must exceed 59 days, or 5,097,600.
    EXPECT_EQ(Iap().GetAmount(hard_curr), 1100);
    EXPECT_GT(Iap().GetAmount(no_ads), 59 * 86400);
    // After 61 days both periods are over, and the card offers 30 days again.
    engine::Time::Advance(61 * 86400);
    Iap().UpdateData();
    EXPECT_EQ(Count("30 days"), 1);
}

TEST_F(ShopTest, FreeGemsOnceInEveryPartOfADay) {
    OpenShop();
    Pass(0.5f);
    const int gems = Iap().GetAmount(hard_curr);
    engine::Node& get = Button(Shop().GetNode(), "get");
    Tap(get);
    // The second tap comes after the pack was claimed and must add nothing: the gain is 5, not 10.
    Tap(get);
    EXPECT_EQ(Iap().GetAmount(hard_curr), gems + 5);
    EXPECT_TRUE(popUps->GetPopUp<CurrencyPopUp>().IsRewardAnimationActive());
    EXPECT_EQ(Count("get"), 0);
    const TimeSave tomorrow = frame::TimeUtils::NowTime().AddDays(1).StartOfDay();
    // Stops one second before midnight, so that the day changes while the shop is open and the
    // button must return without reopening it.
    engine::Time::Advance(tomorrow.Date() - frame::TimeUtils::Now() - 1);
    Pass(2.2f);
    EXPECT_EQ(Count("get"), 1);
}

TEST_F(ShopTest, ForEnergyTooFewGemsLeadIntoTheShop) {
    Use(R"({"MultiEnergyOfferDatas": [{"Id": 1, "Title": "Energy", "Infos": [
        {"IAPPayout": {"Type": 3, "Amount": 60}, "Price": 100}, {"IAPPayout": {"Type": 3, "Amount": 80}, "Price": 101}]}]})");
    Iap().ActivateAllOffers();
    auto& popUp = Iap().GetAllActiveOffers()[0]->ShowPopUp("test");
    Pass(0.5f);
    // The player has 100 gems, so 101 is one too many and opens the shop, while 100 is exactly
    // enough. The second tap leaves 0 gems and adds 60 energy to the first 100.
    Tap(Button(popUp.GetNode(), "101"));
    EXPECT_TRUE(Shop().IsOpen());
    Shop().HidePopUp();
    Pass(0.5f);
    Tap(Button(popUp.GetNode(), "100"));
    EXPECT_EQ(Iap().GetAmount(hard_curr), 0);
    EXPECT_EQ(Iap().GetAmount(energy), 160);
    Pass(0.5f);
    EXPECT_FALSE(popUp.IsOpen());
}

TEST_F(ShopTest, AnAdBreakIsAnnouncedAndPaid) {
    auto& adBreak = *frame::Service<services::IAdService>().AdBreak();
    auto& popUp = popUps->GetPopUp<AdBreakPopUp>();
    int ads = 0;
    auto show = [&] { ++ads; };
    const int before = Iap().GetAmount(energy);
    // Without an announcement the ad starts at once, and closing it pays nothing.
    adBreak.Show(false, show);
    adBreak.InterstitialClosed();
    EXPECT_EQ(ads, 1);
    EXPECT_EQ(Iap().GetAmount(energy), before);

    adBreak.Show(true, show);
    Pass(2.5f);
    Show("ad_break");
    EXPECT_TRUE(popUp.IsOpen());
    EXPECT_EQ(ads, 1);
    // The ad is still due 2.5 seconds after the announcement. Closing the window early neither
    // cancels it nor costs the reward, which is paid when the ad closes.
    popUp.HidePopUp();
    Pass(0.7f);
    EXPECT_EQ(ads, 2) << "though the window was closed";
    adBreak.InterstitialClosed();
    EXPECT_EQ(Iap().GetAmount(energy), before + 10);

    adBreak.Show(true, show);
    // The failure comes before the ad was shown, so the window goes away and no energy is paid.
    adBreak.InterstitialFailed();
    Pass(0.5f);
    EXPECT_FALSE(popUp.IsOpen());
    EXPECT_EQ(Iap().GetAmount(energy), before + 10);
}

/// Taps, drags and holds anywhere, at any moment.
TEST_F(ShopTest, ClumsyFingersHarmNothing) {
    platform::LocalStore::Dialog = [](auto&, auto answer) { answer(platform::LocalStore::Answer::Bought); };
    // The fixed seed repeats the same touches in every run, so a failure can be reproduced.
    engine::Random random(5);
    const int errors = engine::log::ErrorCount();
    Iap().ActivateAllOffers();
    Iap().TryShowManyPopUps("test");
    for (int i = 0; i < 100; ++i) {
        // The shop is reopened in rounds 0, 25, 50 and 75, as stray taps may have closed it. The
        // clock leaps two hours in rounds 0, 40 and 80.
        if (i % 25 == 0) OpenShop();
        if (i % 40 == 0) engine::Time::Advance(7200);
        auto place = [&] { return engine::Vec2(random.Range(0.0f, 1080.0f), random.Range(0.0f, 1920.0f)); };
        engine::Input::PointerDown(1, place());
        loop.RunFrame();
        if (random.Range(0, 3) == 0) engine::Input::PointerMove(1, place());
        for (int frames = random.Range(0, 4); frames > 0; --frames) loop.RunFrame();
        engine::Input::PointerUp(1);
        for (int frames = random.Range(0, 30); frames > 0; --frames) loop.RunFrame();
    }
    // Gives a purchase that is still under way time to finish before the checks.
    Pass(4);
    EXPECT_FALSE(Iap().IsBusy());
    EXPECT_EQ(engine::log::ErrorCount(), errors);
    EXPECT_EQ(engine::Preferences::GetString("test_store_paid"), "") << "all that was paid for is given";
    // Shows that the touches really bought something; otherwise the checks above could pass
    // without a single purchase.
    EXPECT_GT(engine::Preferences::GetInt("test_store_purchases"), 3);
}

TEST(FreePacks, PartsOfADay) {
    const TimeSave day(2025, 12, 31), next(2026, 1, 1);
    // A segment includes its start and excludes its end: with 3 parts 07:59:59 belongs to the
    // first, and 08:00:00 begins the second. The last segment ends at the next midnight, here
    // across a year.
    struct {
        TimeSave now;
        int parts;
        TimeSegment segment;
    } rows[] = {{{2025, 12, 31, 23, 59, 59}, 1, {day, next}},
                {next, 1, {next, next.AddDays(1)}},
                {{2025, 12, 31, 7, 59, 59}, 3, {day, {2025, 12, 31, 8}}},
                {{2025, 12, 31, 8}, 3, {{2025, 12, 31, 8}, {2025, 12, 31, 16}}},
                {{2025, 12, 31, 16}, 3, {{2025, 12, 31, 16}, next}},
                {day.AddSeconds(12341), 7, {day, day.AddSeconds(12342)}},
                {day.AddSeconds(12342), 7, {day.AddSeconds(12342), day.AddSeconds(24685)}},
                {day.AddSeconds(5), 0, {day, next}}};
    // Seven parts do not divide 86400 evenly. Each border is computed from the whole day and cut
    // down: 86400/7 gives 12342 and 2*86400/7 gives 24685, where adding 12342 twice would give
    // 24684. Zero parts count as one whole day.
    for (const auto& row : rows)
        EXPECT_EQ(GetCurrentTimeSegment(row.now, row.parts), row.segment)
            << row.now.ToString() << " " << row.parts;

    // Uneven borders could leave a second outside its own segment, so random moments are tried
    // with many numbers of parts.
    engine::Random random(1);
    for (int i = 0; i < 1000; ++i) {
        const TimeSave now = day.AddSeconds(random.Range(0, 86400));
        const int parts = random.Range(1, 200);
        EXPECT_TRUE(GetCurrentTimeSegment(now, parts).Contains(now)) << now.ToString() << " " << parts;
    }
}

TEST_F(ShopTest, AClockTurnedToAndFroGivesNoFreePack) {
    frame::AllServices::Container().RegisterSingle<frame::IRemoteTimeService>(
        std::make_unique<config::RemoteTimeService>());
    const FreePackClaims pack(7, 1);
    // The pack's id is part of the key. The claim is set two days ahead, so the pack is refused
    // today and on the day of the claim, and is free on the day after that.
    frame::SavedTimeSaveWrapper("free_gem_pack_7_date") = frame::TimeUtils::NowTime().AddDays(2);
    EXPECT_FALSE(pack.IsAvailable()) << "taken in the future";
    engine::Time::Advance(2 * 86400);
    EXPECT_FALSE(pack.IsAvailable()) << "taken today";
    engine::Time::Advance(86400);
    EXPECT_TRUE(pack.IsAvailable());
}

TEST_F(ShopTest, ThePlayerIsToldOfAFreePackThatWaits) {
    // A pack that was never taken is available but does not count as waiting; there must be an
    // earlier claim.
    EXPECT_FALSE(FreePackClaims::IsAnyWaiting()) << "never taken";
    FreePackClaims(-1, 1).Claim();
    engine::Time::Advance(3600);
    FreePackClaims(-2, 4).Claim();
    EXPECT_FALSE(FreePackClaims::IsAnyWaiting());
    // Completes 24 hours since the first claim, so both packs have entered a new segment.
    engine::Time::Advance(86400 - 3600);
    EXPECT_TRUE(FreePackClaims::IsAnyWaiting());
    // The quotation marks belong to the stored value, and the claim must be read with them.
    engine::Preferences::SetString("free_gem_pack_7_date",
                                   '"' + frame::TimeUtils::NowTime().ToString() + '"');
    EXPECT_FALSE(FreePackClaims(7, 1).IsAvailable()) << "as it was stored long ago";
    EXPECT_TRUE(FreePackClaims(8, 1).IsAvailable()) << "each pack has a time of its own";
}

}  // namespace
}  // namespace economy
