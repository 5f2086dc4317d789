/*
 * Plays through buying and what surrounds it: the shop, event offers, energy, chests, late store
 * answers and notifications. The fixture first lets a newcomer finish three books, and each test
 * then starts its own player on the same folder. The local store and ads are steered through
 * replaceable handlers, so a purchase can be canceled or an ad watched without a dialog. Tests
 * compare balances from the services with what is seen on the screen, and let game time pass
 * between taps so that windows and flights can finish.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "board/emitters/skip_cooldown.h"
#include "content/catalogue/level_configs_container.h"
#include "core/pop_ups/rate_us_pop_up.h"
#include "economy/currency/currency_storage.h"
#include "economy/offers/offer_icons_panel.h"
#include "economy/purchases/iap_data.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/shop/not_enough_energy_pop_up.h"
#include "economy/shop/shop_button.h"
#include "economy/shop/shop_view.h"
#include "engine/preferences.h"
#include "frame/popups/pop_up_service.h"
#include "game/player.h"
#include "platform/local_ads.h"
#include "platform/local_store.h"
#include "services/notifications/push_notifications_service.h"
#include "support/where_is.h"
#include "ui/notice_pop_ups.h"

using test::Player;

namespace {

/// A player who has finished a few books and comes back.
class Shop : public testing::Test {
  protected:
    // The newcomer is local, so that game is over before a test starts its own player. The shop
    // button must still be hidden for it, and the three finished books are what the later players
    // find saved.
    Shop() {
        Player newcomer(data);
        EXPECT_TRUE(newcomer.Start());
        EXPECT_FALSE(ShopButton().GetNode().IsActive()) << "not for newcomers";
        auto& catalogue = frame::Service<content::ILevelConfigsContainer>();
        for (int i = 0; i < 3; ++i) {
            // The book's own state and the overall count are stored separately, and both must move
            // on to look like real progress.
            catalogue.GetRepository(catalogue.GetId(i)).SetStickerBookComplete();
            frame::Constants::IncrementActualNumberOfLevelsComplete();
        }
    }
    // The button is searched for in the current scene and dereferenced, so this needs a started
    // player on the board.
    static ui::ScaleButton& ShopButton() {
        return *engine::Stage::Scene().GetInChildren<economy::OpenShopPopUpButton>();
    }
    static economy::ShopView& View() {
        return frame::Service<frame::IPopUpService>().GetPopUp<economy::ShopView>();
    }
    // Reads the stored balance, which may run ahead of the number on the screen while gems are
    // still flying.
    static int Gems() {
        return frame::Service<economy::IMultiCurrencyStorage>()
            .Get(economy::CurrencyType::Hard)
            .CurrencyCount();
    }
    /// From now on the store is asked in vain, and `asked` counts how often.
    void CancelPurchases() {
        platform::LocalStore::Dialog = [this](const std::string&, auto answer) {
            // The answer comes from within the handler, so no store window is left to be closed
            // and the game sees a canceled purchase.
            ++asked;
            answer(platform::LocalStore::Answer::Canceled);
        };
    }
    test::TemporaryFolder data;
    int asked = 0;
};

}  // namespace

TEST_F(Shop, GemsAreBoughtAndFlyWhereTheyBelong) {
    Player player(data);
    ASSERT_TRUE(player.Start());
    player.CloseWindows();
    player.game.Tap(ShopButton().GetNode());
    player.game.Seconds(1);
    ASSERT_TRUE(View().IsOpen());
    player.game.Picture("shop");
    std::vector<economy::IapPayoutCurrencyView*> counters;
    frame::Service<frame::IPopUpService>().GetPopUp<economy::CurrencyPopUp>().GetNode().CollectInChildren(
        counters);
    // Inactive counters take up no room on the screen and would spoil the comparison of
    // neighbours.
    std::erase_if(counters, [](const auto* counter) { return !counter->GetNode().IsActive(); });
    ASSERT_EQ(counters.size(), 3u);
    // Starts at 1 because each counter is compared with the one to its left. The gap of 20 is in
    // canvas units: at a scale of 0.5 a counter ending at 300 needs the next picture to begin
    // beyond 310.
    for (size_t i = 1; i < counters.size(); ++i)
        EXPECT_GT(counters[i]->GetAttractor()->WorldRect().min.x,
                  counters[i - 1]->GetNode().WorldRect().max.x + 20 * engine::View::CanvasScale())
            << "numbers touch the next picture";
    const int gems = Gems();
    ASSERT_TRUE(player.game.Tap("get"));
    player.game.Seconds(0.7f);
    player.game.Picture("shop_gift");
    // The balance is checked while the gift is still being shown: it is credited at once and not
    // when the pictures arrive.
    EXPECT_EQ(Gems(), gems + 5);
    player.game.Seconds(3);
    // Scrolls to the middle of the list, where the pack of 320 is tapped.
    View().GetNode().GetInChildren<engine::Scroll>()->SetNormalizedPosition(0.5f);
    player.game.Seconds(0.3f);
    ASSERT_TRUE(player.game.Tap("320"));
    player.game.Seconds(0.6f);
    player.game.Picture("shop_store");
    ASSERT_TRUE(player.game.Tap("Buy for free"));
    player.game.Seconds(0.8f);
    player.game.Picture("shop_bought");
    // 5 from the gift and 320 from the pack.
    EXPECT_EQ(Gems(), gems + 325);
    player.game.Seconds(1.2f);
    player.game.Picture("shop_flies");
    player.game.Seconds(5);
    View().HidePopUp();
    player.game.Seconds(1);
    // After the flight and the closing of the shop the visible counter must have caught up with
    // the stored balance.
    EXPECT_TRUE(player.game.IsSeen(ui::Grouped(gems + 325)));
    player.game.Picture("shop_closed");
}

TEST_F(Shop, AFingerThatStopsTheShopBuysNothing) {
    Player player(data);
    ASSERT_TRUE(player.Start());
    player.CloseWindows();
    CancelPurchases();
    player.game.Tap(ShopButton().GetNode());
    player.game.Seconds(1);
    auto& list = *View().GetNode().GetInChildren<engine::Scroll>();
    // Everywhere on the screen there may be a price.
    for (float x : {200.f, 540.f, 880.f})
        for (float y : {400.f, 700.f, 1000.f, 1300.f}) {
            // Back to the top each time, so that the twelve flings start alike and differ only in
            // where the finger stops them.
            list.SetNormalizedPosition(0);
            player.game.Drag({540, 500}, {560, 1200}, 5);
            player.game.Frames(6);
            // Makes sure that the list is really moving. On a resting list the tap would be an
            // ordinary one and the check below would mean nothing.
            ASSERT_GT(std::abs(list.Velocity().y), 500);
            player.game.TapAt({x, y});
            EXPECT_EQ(list.Velocity().y, 0);
            EXPECT_EQ(asked, 0) << x << " " << y;
        }
    // The counterpart: once the list rests, the same kind of tap on a price does ask the store, so
    // the zeros above are not due to a dead shop.
    const engine::Vec2 price = test::WhereIs("320");
    player.game.Seconds(0.5f);
    player.game.TapAt(price);
    EXPECT_EQ(asked, 1);
}

TEST_F(Shop, TwoTapsOnItsCrossDontOpenTheSettingsBehindIt) {
    Player player(data);
    ASSERT_TRUE(player.Start());
    player.CloseWindows();
    const engine::Vec2 corner{990, 1826};
    // Opens the shop, closes it by its cross and waits. The settings button lies at the same spot
    // of the board, so the next tap at the corner would hit it.
    auto closeShop = [&](float wait) {
        player.game.Tap(ShopButton().GetNode());
        player.game.Seconds(1);
        EXPECT_TRUE(View().IsOpen());
        player.game.TapAt(corner);
        player.game.Seconds(wait);
    };
    // No pause, 0.15 and 0.3 seconds are all short enough to count as a second tap on the cross,
    // which must open nothing.
    for (float pause : {0.0f, 0.15f, 0.3f}) {
        closeShop(pause);
        player.game.TapAt(corner);
        player.game.Seconds(1);
        EXPECT_FALSE(View().IsOpen());
        EXPECT_THAT(Player::OpenWindows(), testing::IsEmpty()) << pause;
    }
    // The wait holds for the corner only: 0.15 seconds after closing, an emitter already lays its
    // sticker.
    closeShop(0.15f);
    const size_t lay = player.Stickers().size();
    player.game.Tap(player.FirstEmitter().GetNode());
    EXPECT_EQ(player.Stickers().size(), lay + 1) << "elsewhere nobody has to wait";
    // With this the corner has rested for about 0.45 seconds, and the tap is taken as meant for
    // the settings.
    player.game.Seconds(0.3f);
    player.game.TapAt(corner);
    player.game.Seconds(0.5f);
    EXPECT_EQ(Player::OpenWindows().size(), 1u) << "the settings are there";
}

TEST_F(Shop, AnEventBringsItsOfferAndTakesItAlong) {
    Player player(data);
    frame::SavedIntWrapper("player_info_stars") = 100;
    ASSERT_TRUE(player.Start());
    auto& iap = frame::Service<economy::IIAPService>();
    // Offers are activated again before each look, since the list of active ones is only as fresh
    // as the last activation.
    auto isOffered = [&iap] {
        iap.ActivateOffersByPlacement("game_start");
        return std::ranges::any_of(iap.GetActiveOffers<economy::IAPEventOfferData>(),
                                   [](const auto& offer) { return offer->Title == "Story Time"; });
    };
    // Moves on day by day until the offer is there or gone. If it is already as wanted, no time
    // passes; after 28 days without success the result is false.
    auto waitFor = [&](bool isWanted) {
        int days = 0;
        for (; days < 28 && isOffered() != isWanted; ++days) engine::Time::Advance(86400);
        return days < 28;
    };
    ASSERT_TRUE(waitFor(true)) << "a story every other week";
    View().ShowPopUp();
    player.game.Seconds(0.5f);
    EXPECT_TRUE(player.game.IsSeen("Story Time"));
    player.game.Picture("shop_event_offer");
    ASSERT_TRUE(waitFor(false));
    player.game.Seconds(0.5f);
    // The shop stays open while the event ends. Only its offer may vanish from the list.
    EXPECT_TRUE(View().IsOpen());
    EXPECT_FALSE(player.game.IsSeen("Story Time"));
}

TEST_F(Shop, AnEventsOfferIsSoldNowhereAfterTheEvent) {
    Player player(data);
    frame::SavedIntWrapper("player_info_stars") = 100;
    ASSERT_TRUE(player.Start());
    player.CloseWindows();
    CancelPurchases();
    auto& iap = frame::Service<economy::IIAPService>();
    // The same offer can be reached in three ways, and each round looks for a running event of its
    // own, since the one before has ended.
    for (const std::string place : {"shop", "window", "icon"}) {
        SCOPED_TRACE(place);
        std::shared_ptr<economy::IAPOfferData> offer;
        // Advances before it looks, so a round begins at least a day after the last. The shared
        // pointer keeps the offer usable for the checks after its event is over.
        for (int days = 0; days < 28 && !offer; ++days) {
            engine::Time::Advance(86400);
            iap.ActivateOffersByPlacement("game_start");
            const auto offers = iap.GetActiveOffers<economy::IAPEventOfferData>();
            if (!offers.empty()) offer = offers.front();
        }
        ASSERT_TRUE(offer);
        iap.UpdateData();
        // Windows that come up by themselves on the new day are closed, so that only the chosen
        // place shows the offer.
        player.game.Seconds(1);
        player.CloseWindows();
        if (place == "shop") View().ShowPopUp();
        if (place == "window") offer->ShowPopUp("icon");
        player.game.Seconds(1);
        player.game.Picture("event_offer_" + place);
        // Taps the offer where this round shows it. It is called once more after the event, so it
        // looks up price, label or icon anew each time.
        auto tap = [&] {
            const std::string price = iap.GetPriceText(offer->ProductId);
            if (place == "shop") {
                // The events' offers come first.
                std::vector<engine::Label*> labels;
                View().GetNode().CollectInChildren(labels);
                const auto label = std::ranges::find(labels, price, &engine::Label::Text);
                ASSERT_NE(label, labels.end());
                // The assertions in this lambda can only leave a function without a result, so the
                // result of Tap is cast away to keep the return type void.
                return void(player.game.Tap((*label)->GetNode()));
            }
            if (place == "window") return void(player.game.Tap(price));
            auto& icons = *engine::Stage::Scene().GetInChildren<economy::OfferIconsPanel>();
            ASSERT_FALSE(icons.GetIcons().empty());
            player.game.Tap(*icons.GetIcons().front());
        };
        if (place == "shop") {
            tap();
            player.game.Seconds(2);
            // Proves that the tap reaches the offer as long as it is valid. The exchange sets the
            // counter back to 0 for the check after the event.
            EXPECT_EQ(std::exchange(asked, 0), 1) << "while the event is on";
        }
        // Ends as soon as the offer is inactive, and the tap follows without game time in between,
        // so it can meet a shop or window that was drawn during the event.
        for (int days = 0; days < 28 && offer->IsActive(); ++days) engine::Time::Advance(86400);
        tap();
        player.game.Seconds(1);
        EXPECT_EQ(asked, 0);
        EXPECT_FALSE(player.game.IsSeen(offer->Title));
        player.CloseWindows();
        View().HidePopUp();
    }
}

TEST_F(Shop, WhoRunsOutOfEnergyIsOfferedSome) {
    Player player(data);
    ASSERT_TRUE(player.Start());
    // Far more than the player owns: taking 70 in the chest test below leaves 30.
    frame::Service<economy::IEnergyService>().Minus(economy::EnergyType::Base, 1000);
    player.game.Seconds(3);
    player.game.Picture("energy_offer");
    EXPECT_TRUE(player.game.IsSeen("Energy Rush"));
    // The first offer comes by itself and must be out of the way, because the second one is to be
    // opened by tapping an emitter without energy.
    ASSERT_TRUE(player.DeclineOffers());
    player.CloseWindows(2);
    player.game.Tap(player.FirstEmitter().GetNode());
    player.game.Seconds(1);
    player.game.Picture("energy_extra_offer");
    auto& popUp = frame::Service<frame::IPopUpService>().GetPopUp<economy::NotEnoughEnergyPopUp>();
    ASSERT_TRUE(popUp.IsOpen());
    const int gems = Gems();
    // The price is taken from the service, so the test does not depend on the amount or its
    // format.
    ASSERT_TRUE(player.game.Tap(frame::Service<economy::IIAPService>().GetPriceText("offer_101")));
    player.game.Seconds(0.6f);
    ASSERT_TRUE(player.game.Tap("Buy for free"));
    player.game.Seconds(3);
    EXPECT_FALSE(popUp.IsOpen());
    // This offer is paid in the store, so the gems must stay untouched while the energy arrives.
    EXPECT_EQ(Gems(), gems);
    EXPECT_EQ(frame::Service<economy::IEnergyService>().GetEnergy(economy::EnergyType::Base), 700);
    player.game.Picture("energy_extra_bought");
}

TEST_F(Shop, WhoCannotPayForTheEndOfAWaitIsOfferedGemsFirst) {
    Player player(data);
    ASSERT_TRUE(player.Start());
    player.CloseWindows();
    auto& skip = *engine::Stage::Scene().GetInChildren<board::SkipCooldownHandler>();
    // Raised directly, as if the player had tried to skip a wait without enough gems. The first
    // time a special offer opens instead of the shop.
    skip.OnNotEnoughHard.Raise();
    player.game.Seconds(0.5f);
    EXPECT_TRUE(player.game.IsSeen("Gem Rain"));
    EXPECT_FALSE(View().IsOpen());
    // The offer is still open, so offering it again would do nothing for the player, and the shop
    // opens instead.
    skip.OnNotEnoughHard.Raise();
    EXPECT_TRUE(View().IsOpen()) << "what is open already is no offer";
}

TEST_F(Shop, WhoLeavesTheGameIsCalledBackLater) {
    Player player(data);
    ASSERT_TRUE(player.Start());
    auto& push = frame::Service<services::IPushNotificationsService>();
    push.RequestPermission({});
    player.game.Seconds(0.6f);
    ASSERT_TRUE(player.game.Tap("Allow"));
    EXPECT_TRUE(push.IsPermissionGranted());
    // Kept as a reference, so the same list is read again after each change of pause. The cast to
    // a reference throws if another notification center is in use.
    const auto& scheduled = dynamic_cast<const platform::LocalNotifications&>(push.Center()).Scheduled();
    // Pausing stands for leaving the game and schedules the reminders; coming back must withdraw
    // them all.
    player.game.Loop().SetPaused(true);
    EXPECT_GE(scheduled.size(), 2u);
    player.game.Loop().SetPaused(false);
    EXPECT_TRUE(scheduled.empty());
}

// A purchase confirmed while no game runs is credited at the next start, but its rewards wait
// behind the question for stars. The first round also closes the game before they were shown, the
// second doesn't. A last start checks that nothing is shown twice.
TEST_F(Shop, WhatTheStoreConfirmsLateIsSeenOnceThoughAnotherWindowGoesFirst) {
    using platform::LocalStore;
    std::optional<Player> player;
    // Also serves as a guard: the rating window is only asked for once the board's scene exists.
    auto isOnBoard = [] { return engine::Stage::Scene().GetInChildren<core::CoreEntryPoint>(); };
    auto isAskedForStars = [&] {
        return isOnBoard() && frame::Service<frame::IPopUpService>().GetPopUp<core::RateUsPopUp>().IsOpen();
    };
    // Polled by WaitFor: each time it closes what is open on the board and then tells whether the
    // rewards have appeared behind it.
    auto closeAndLook = [&] {
        if (isOnBoard())
            for (auto* window : Player::OpenWindows()) window->HidePopUp();
        return ui::AreRewardsShown();
    };
    for (const bool isInHaste : {true, false}) {
        SCOPED_TRACE(isInHaste);
        // The game was gone when the store answered.
        engine::Preferences::Open(data.Path() / "preferences.db");
        LocalStore::Dialog = [](const std::string&, auto answer) { answer(LocalStore::Answer::Bought); };
        LocalStore().Buy("gems_1");
        engine::Preferences::Close();
        player.emplace(data);
        ASSERT_TRUE(player->game.WaitFor(isAskedForStars, 30));
        EXPECT_FALSE(ui::AreRewardsShown());
        // Read while the rewards still wait. The purchase is already in the balance, so showing it
        // later must not add anything.
        const int gems = Gems();
        // Replaces the player before the rewards were seen, so they have to survive into the next
        // start.
        if (isInHaste) player.emplace(data);
        EXPECT_TRUE(player->game.WaitFor(closeAndLook));
        player->game.Seconds(1);
        player->game.Picture(isInHaste ? "late_purchase_next_start" : "late_purchase");
        EXPECT_EQ(Gems(), gems) << "it is only shown";
        // At this level the player is asked for stars once more.
        while (frame::Constants::ActualNumberOfLevelsComplete() < 7)
            frame::Constants::IncrementActualNumberOfLevelsComplete();
        player.reset();
    }
    player.emplace(data);
    // Both purchases have been shown by now, so waiting must end without rewards.
    EXPECT_FALSE(player->game.WaitFor(closeAndLook));
}

TEST_F(Shop, ADoubledChestFliesOnlyOnce) {
    Player player(data);
    ASSERT_TRUE(player.Start());
    player.CloseWindows();
    // The ad reports its end as watched right away, so doubling needs no waiting for a screen.
    platform::LocalAds::Screen.Show = [](const auto& ad) { ad.Ended(platform::LocalAds::End::Watched); };
    frame::Service<frame::IPopUpService>().ShowPopUp<economy::ShopView>();
    economy::Rewards().HandlePayouts({{economy::IAPPayoutType::chest, 1, "chest_1"}});
    auto& rewards = frame::Service<frame::IPopUpService>().GetPopUp<economy::CurrencyPopUp>();
    // Taps the middle of the scene at each poll to get through the opening of the chest, until the
    // offer to double appears.
    ASSERT_TRUE(player.game.WaitFor([&] {
        player.game.TapAt(engine::View::WorldToScreen({0, 0}));
        return player.game.IsSeen("Double it!");
    }));
    player.game.Seconds(2);
    ASSERT_TRUE(player.game.Tap("Double it!"));
    player.game.Seconds(1);
    EXPECT_TRUE(player.game.IsSeen("Take"));
    // Doubling must not set the rewards flying yet. They stay with the chest until \"Take\" is
    // tapped, so none may be queued here.
    EXPECT_FALSE(rewards.HasQueuedPayouts()) << "they wait to be taken";
}

TEST_F(Shop, SellsOverAChestWhatTheChestCosts) {
    Player player(data);
    ASSERT_TRUE(player.Start());
    player.CloseWindows();
    platform::LocalAds::Screen.Show = [](const auto& ad) { ad.Ended(platform::LocalAds::End::Watched); };
    auto& energies = frame::Service<economy::IEnergyService>();
    // Leaves 30 energies, which is what the counter text \"30/50\" below relies on.
    energies.Minus(economy::EnergyType::Base, 70);
    auto& rewards = economy::RewardsPopUp();
    const int gems = Gems();
    rewards.Show(false, {{economy::IAPPayoutType::chest, 1, "chest_1"}});
    // Shown right after the chest, as another window might open by itself. The chest must stay
    // above it.
    auto& next = frame::Service<frame::IPopUpService>().ShowPopUp<ui::ComingSoonPopUp>();
    ASSERT_TRUE(player.game.WaitFor([&] { return player.game.IsSeen("No, thanks"); }));
    player.game.Seconds(1);
    EXPECT_TRUE(rewards.IsChestOver(next)) << "what opens by itself together with the chest comes later";
    next.HidePopUp();

    ASSERT_TRUE(player.game.Tap("30/50"));
    player.game.Seconds(0.5f);
    player.game.Picture("energy_over_chest");
    ASSERT_TRUE(player.game.Tap("Free"));
    player.game.Seconds(3.5f);
    // The amount is read instead of fixed, and the counter over the chest must show the same
    // number: 50 energies would read \"50/50\".
    const int energy = energies.GetEnergy(economy::EnergyType::Base);
    EXPECT_GT(energy, 30);
    EXPECT_TRUE(player.game.IsSeen(fmt::format("{}/50", energy)));
    ASSERT_TRUE(player.game.Tap(ui::Grouped(gems))) << "the counter leads into the shop";
    player.game.Seconds(0.5f);
    ASSERT_TRUE(View().IsOpen());
    player.game.Picture("shop_over_chest");
    ASSERT_TRUE(player.game.Tap("get"));
    player.game.Seconds(0.8f);
    player.game.Picture("shop_over_chest_bought");
    player.game.Seconds(2);
    EXPECT_EQ(Gems(), gems + 5);
    // The counter belongs to the chest's window here, and it has to follow a purchase made in the
    // shop above it.
    EXPECT_TRUE(player.game.IsSeen(ui::Grouped(gems + 5))) << "before the chest is taken";
    View().HidePopUp();
    player.game.Seconds(0.5f);
    ASSERT_TRUE(player.game.Tap("No, thanks"));
    // The chest's rewards fly after it is declined to be doubled. Only when that has ended can the
    // scene be free again, with no window left over from the detours.
    EXPECT_TRUE(player.game.WaitFor([&] { return !rewards.IsRewardAnimationActive(); }));
    EXPECT_TRUE(ui::IsSceneFree());
}
