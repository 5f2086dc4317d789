/*
 * Runs offers from small JSON catalogues through activation, display and purchase, and checks
 * which are active, which window is open and what is stored. Activation picks the offers whose
 * conditions hold, and showing them then follows rules about delay, placement, board visits and
 * running purchases. The tests move time in two ways: by leaps of the clock, which make delays and
 * durations run out, and by passing short spans in which windows open and close. Reading the
 * active offers also rewrites the stored list, so the order of the checks matters.
 */
#include "economy/offers/offers.h"
#include "economy/offers/offer_parts.h"
#include "economy/offers/offer_pop_ups.h"
#include "economy/offers/offers_schedule.h"
#include "economy/purchases/purchase_history.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/screen.h"
#include "economy/shop/shop_view.h"
#include "ui/turns.h"

namespace economy {
namespace {

using frame::TimeSave;
using platform::LocalStore;
using testing::ElementsAre;
using testing::IsEmpty;

/// Offers that run and show themselves whenever they may: 2 and 3 in one list, 5 in an earlier one.
constexpr char Catalogue[] = R"({"DelayToPopUp": 100,
    "CustomPlacementPopUpGap": [{"Placement": "always", "Seconds": -1}],
    "MultiOffers": [{"Id": 5, "ProductId": "offer_200_small", "Title": "Five", "ShowAttribute": "true",
        "ActivationAttribute": "true", "Duration": 60, "SubOffers": [
            {"ProductId": "offer_200_small", "Payout": [{"Type": 0, "Amount": 50}]},
            {"ProductId": "offer_200_large", "Payout": [{"Type": 0, "Amount": 5000}]}]}],
    "Offers": [{"Id": 3, "ProductId": "offer_101", "Title": "Three", "ShowAttribute": "iap_popup_placement != later",
        "ActivationAttribute": "true", "Payout": [{"Type": 0, "Amount": 3}]},
        {"Id": 2, "ProductId": "offer_100", "Title": "Two", "ShowAttribute": "true", "Discount": 0.25,
        "ActivationAttribute": "true", "Payout": [{"Type": 0, "Amount": 2}]}]})";

class OffersTest : public EconomyScreen {
  protected:
    OffersTest() {
        SetUpRewards();
        // Answers each store dialog at once with a purchase, so tapping a price is enough to buy.
        LocalStore::Dialog = [](auto&, auto answer) { answer(LocalStore::Answer::Bought); };
        Use();
    }
    // Can be called again within a test to replace the catalogue or add a calendar.
    void Use(RemoteOffersConfig schedule = {}, const char* catalogue = Catalogue) {
        Iap().Initialize(std::make_shared<IAPDataConfig>(frame::FromJson<IAPDataConfig>(catalogue)),
                         config::GetConfig<IAPProductsConfig>(),
                         std::make_shared<RemoteOffersConfig>(std::move(schedule)));
    }
    std::vector<int> Active() {
        std::vector<int> ids;
        for (const auto& offer : Iap().GetAllActiveOffers()) ids.push_back(offer->Id);
        return ids;
    }
    /// The offer whose window is open; empty when none is.
    std::string Shown() {
        // Titles are appended, so two windows open at once would give a joined text and fail the
        // comparison. The titles have to be searched because Two and Three share one window.
        std::string shown;
        for (OfferPopUp* popUp : std::initializer_list<OfferPopUp*>{&popUps->GetPopUp<SingleOfferPopUp>(),
                                                                    &popUps->GetPopUp<MultiOfferPopUp>()})
            for (const char* title : {"Two", "Three", "Five"})
                if (popUp->IsOpen() && IsSeen(popUp->GetNode(), title)) shown += title;
        return shown;
    }
    static bool IsSeen(engine::Node& root, const std::string& text) {
        std::vector<engine::Label*> labels;
        root.CollectInChildren(labels);
        return std::ranges::any_of(
            labels, [&](auto* label) { return label->Text() == text && label->GetNode().IsActive(); });
    }
    // The raw list, with a comma before each id.
    std::string Stored() { return engine::Preferences::GetString("active_offers"); }
};

TEST_F(OffersTest, StartAtAMomentOfPlayInTheOrderOfTheirIds) {
    EXPECT_EQ(Stored(), "");
    Iap().ActivateOffersByPlacement("Game_Start");
    // Has to be read before Active(), which replaces the order of the ids with that of the
    // catalogue.
    EXPECT_EQ(Stored(), ",2,3,5");
    EXPECT_THAT(Active(), ElementsAre(5, 3, 2)) << "the catalogue's order";
    EXPECT_EQ(Stored(), ",5,3,2");
    EXPECT_EQ(Iap().GetActiveOffers<IAPOfferData>().size(), 2u);
    // Past the 60 seconds of offer 5. The other two have no duration and stay.
    engine::Time::Advance(61);
    EXPECT_THAT(Active(), ElementsAre(3, 2));
}

TEST_F(OffersTest, WhatIsSoldOnceStaysSoldWhenTheClockWasWrong) {
    Use({},
        R"({"Offers": [{"Id": 2, "ProductId": "offer_100", "ActivationAttribute": "true", "Duration": 60}]})");
    auto turnClock = [this](int64_t seconds) {
        engine::Time::ShiftDeviceClock(seconds);
        // Makes the time be read anew after the shift; the activation that follows then works with
        // the changed clock.
        frame::TimeUtils::Reset();
        Iap().ActivateOffersByPlacement("game_start");
    };
    turnClock(1'000'000);
    ASSERT_THAT(Active(), ElementsAre(2));
    // Bought while the clock was shifted. None of the later shifts may bring the offer back.
    Iap().GetActiveOffers<IAPOfferData>().front()->Bought(1);
    for (const int64_t turn : {0, -1'000'000, 500'000, 1'000'000}) {
        turnClock(turn);
        EXPECT_THAT(Active(), IsEmpty()) << turn;
    }
}

TEST_F(OffersTest, NoneIsInItsOwnWay) {
    // Both conditions refer to offer 2 in the active list. Offer 2 keeps running on later visits
    // although it is in that list itself, while offer 3 is kept out by it each time.
    Use({},
        R"({"Offers": [{"Id": 2, "ProductId": "offer_100", "ActivationAttribute": "active_offers HAST 2,"},
                           {"Id": 3, "ProductId": "offer_101", "ActivationAttribute": "active_offers HAST 2,"}]})");
    for (int visit = 0; visit < 3; ++visit) {
        Iap().ActivateOffersByPlacement("game_start");
        EXPECT_EQ(Stored(), ",2") << visit;
    }
}

TEST_F(OffersTest, TheCalendarAdmitsAndOverrides) {
    const TimeSave now = frame::TimeUtils::NowTime();
    auto entry = [&](const char* id, int from, int until, int duration) {
        return RemoteOfferWrapper{.OfferId = id,
                                  .Start = now.AddSeconds(from),
                                  .CriticalStart = now.AddSeconds(until),
                                  .Duration = duration};
    };
    // Offer 2 has a closed entry before the open one, so the search must not stop at the first
    // match. Offer 3 needs no entry because its id is ignored by the calendar.
    RemoteOffersConfig calendar{
        .IsEnable = true, .ActiveOffers = {entry("2", -9, -5, 10), entry("2", 0, 60, 20)}, ._ignoreIds = {3}};
    // Opens only in 100 seconds, so offer 5 doesn't start.
    calendar.ActiveOffers.push_back(entry("5", 100, 200, 7));
    // An id that isn't a number must not spoil the other entries.
    calendar.ActiveOffers.push_back(entry("no number", 0, 100, 7));
    Use(calendar);
    Iap().ActivateOffersByPlacement("game_start");
    EXPECT_THAT(Active(), ElementsAre(3, 2));
    auto offers = Iap().GetActiveOffers<IAPOfferData>();
    EXPECT_EQ(offers[1]->Duration, 20) << "the entry that is open";

    struct {
        int from, until;
        bool isOpen;
    } rows[] = {{0, 10, true}, {-10, 0, true}, {1, 10, false}, {-10, -1, false}};
    // Both ends belong to the period: it is open at its first and at its last second.
    for (auto row : rows) EXPECT_EQ(entry("2", row.from, row.until, 1).IsOpenAt(now), row.isOpen) << row.from;
    EXPECT_FALSE(RemoteOfferWrapper().IsOpenAt(now)) << "without dates";
}

TEST_F(OffersTest, OneWindowAtATimeAndNotTooOften) {
    EXPECT_FALSE(Iap().CheckPopUpTrigger("first")) << "none runs";
    EXPECT_TRUE(Iap().TriggerOffers("first"));
    EXPECT_EQ(engine::Preferences::GetString("iap_popup_placement"), "first");
    Pass(0.5f);
    EXPECT_EQ(Shown(), "Five");
    // The gap of -1 lifts the delay for this placement, but not the rule that an open window
    // blocks the next.
    EXPECT_FALSE(Iap().CheckPopUpTrigger("always")) << "who wants gems now needs the shop";
    EXPECT_EQ(Shown(), "Five");
    popUps->GetPopUp<MultiOfferPopUp>().HidePopUp();
    Pass(0.5f);
    // The usual delay of 100 seconds still runs, while "always" gets past it on the next line.
    EXPECT_FALSE(Iap().CheckPopUpTrigger("second"));
    EXPECT_TRUE(Iap().CheckPopUpTrigger("always"));
    popUps->GetPopUp<MultiOfferPopUp>().HidePopUp();
    Pass(0.5f);
    engine::Time::Advance(100);
    EXPECT_TRUE(Iap().CheckPopUpTrigger("second"));
}

TEST_F(OffersTest, WhatIsTappedIsBoughtThoughOthersWait) {
    Iap().ActivateAllOffers();
    Iap().TryShowManyPopUps("game_start");
    Pass(0.5f);
    ASSERT_EQ(Shown(), "Two") << "the last of the catalogue comes first";
    const int gems = Iap().GetAmount(IAPPayoutType::hard_curr);
    auto& price = Button(popUps->GetPopUp<SingleOfferPopUp>().GetNode(), "$1.99");
    // The second tap must not buy again: below, the gems grow by 2 and the id is stored once.
    Tap(price);
    Tap(price);
    Pass(0.3f);
    EXPECT_EQ(Shown(), "") << "no offer opens during a purchase";
    EXPECT_TRUE(popUps->GetPopUp<ShopView>().IsOpen());
    Pass(4);
    EXPECT_EQ(Iap().GetAmount(IAPPayoutType::hard_curr), gems + 2);
    EXPECT_EQ(IAPSaveData::Save().AllBoughtPurchases(), ",2");
    EXPECT_EQ(Shown(), "Three");
    popUps->GetPopUp<SingleOfferPopUp>().HidePopUp();
    Pass(1);
    ASSERT_EQ(Shown(), "Five");
    Tap(Button(popUps->GetPopUp<MultiOfferPopUp>().GetNode(), "$9.99"));
    Pass(4);
    // 2 from the first offer and 5000 from the large part of offer 5; offer 3 was closed without
    // buying.
    EXPECT_EQ(Iap().GetAmount(IAPPayoutType::hard_curr), gems + 5002);
    EXPECT_EQ(Shown(), "");
}

TEST_F(OffersTest, AfterThoseOfTheStartTheOthersWait) {
    Iap().ActivateAllOffers();
    ASSERT_TRUE(Iap().TryShowManyPopUps("game_start"));
    Pass(0.5f);
    // The leap also ends offer 5, whose duration is 60, so only Three is left to follow.
    engine::Time::Advance(100);
    for (const char* next : {"Three", ""}) {
        popUps->GetPopUp<SingleOfferPopUp>().HidePopUp();
        Pass(1);
        EXPECT_EQ(Shown(), next);
    }
    // The delay counts from the last window of the series, not from its beginning, though 100
    // seconds have passed since then.
    EXPECT_FALSE(Iap().CheckPopUpTrigger("second"));
    engine::Time::Advance(100);
    EXPECT_TRUE(Iap().CheckPopUpTrigger("second"));
}

TEST_F(OffersTest, WhatBeganOnABoardWaitsForTheNextOne) {
    Iap().ActivateAllOffers();
    auto visit = []() -> engine::Node& {
        engine::Node& board = engine::Stage::Scene().AddChild("Board");
        ui::BeginVisit(board.Add<engine::Touch>());
        return board;
    };
    engine::Node& board = visit();
    Iap().TryShowManyPopUps("game_start");
    Pass(0.5f);
    ASSERT_EQ(Shown(), "Two");
    // Ends the visit while the window is still open, so the rest of the series has to wait.
    board.Destroy();
    Pass(0.1f);
    popUps->GetPopUp<SingleOfferPopUp>().HidePopUp();
    Pass(1);
    EXPECT_EQ(Shown(), "") << "no offer opens while the player is in a book";
    // Under this placement the condition of offer 3 would fail. It opens all the same, because it
    // is judged by the placement with which the series began.
    engine::Preferences::SetString("iap_popup_placement", "later");
    visit();
    Pass(1);
    EXPECT_EQ(Shown(), "Three") << "it is still one of the start";
    popUps->GetPopUp<SingleOfferPopUp>().HidePopUp();
    Pass(1);
    EXPECT_EQ(Shown(), "") << "one a visit";
}

TEST_F(OffersTest, AWindowThatIsClosingCanShowTheNext) {
    Iap().ActivateAllOffers();
    const auto offers = Iap().GetActiveOffers<IAPOfferData>();
    for (const auto& offer : offers) {
        // Both offers use the same window, and 0.05 seconds are meant to be too short for it to
        // finish closing.
        offer->ShowPopUp("test").HidePopUp();
        Pass(0.05f);
    }
    offers[0]->ShowPopUp("test");
    Pass(1);
    EXPECT_EQ(Shown(), "Three");
    Tap(Button(popUps->GetPopUp<SingleOfferPopUp>().GetNode(), "$2.99"));
    Pass(3);
    // The purchase must go to the offer shown last, not to one that the window held before.
    EXPECT_EQ(IAPSaveData::Save().AllBoughtPurchases(), ",3");
}

TEST_F(OffersTest, AnOfferThatEndsClosesItsWindow) {
    Iap().ActivateAllOffers();
    int updates = 0;
    Iap().ONUpdateData.SubscribeForever([&] { ++updates; });
    Iap().GetActiveOffers<IAPMultiOfferData>()[0]->ShowPopUp("test");
    Pass(0.3f);
    auto& popUp = popUps->GetPopUp<MultiOfferPopUp>();
    // With the spans around it this makes 59.5 seconds, just short of the duration of 60; the next
    // 2.5 go past it.
    engine::Time::Advance(58);
    Pass(1.2f);
    EXPECT_TRUE(popUp.IsOpen());
    Pass(2.5f);
    EXPECT_FALSE(popUp.IsOpen());
    EXPECT_EQ(updates, 1);
    EXPECT_THAT(Active(), ElementsAre(3, 2));
}

TEST_F(OffersTest, Discounts) {
    struct {
        // Parts of a percent are dropped: 12.5 gives 12, and half a percent gives no text. As a
        // float, 0.7 lies slightly below its value, and must still not become 69.
        float discount;
        const char* text;
    } rows[] = {{0.005f, ""}, {0.25f, "25% OFF"}, {0.125f, "12% OFF"}, {0.7f, "70% OFF"}};
    for (auto row : rows) EXPECT_EQ(SaleText(row.discount), row.text);
    IAPOfferData offer;
    // A day and a half in seconds; only whole days are named.
    offer.Payout = {{IAPPayoutType::no_ads, 129600}};
    EXPECT_EQ(DaysOf(offer), "1 days");
}

}  // namespace
}  // namespace economy
