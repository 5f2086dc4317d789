/*
 * Plays through what happens when energy runs out: a window offers a refill for gems or for an ad,
 * and the energy counter opens the same window earlier. The fixture starts a player, lets the
 * board settle and ends every ad with the result that the test has set in adEnd. RunOut brings the
 * window up, so the tests of purchases and ads call it before each attempt.
 */
#include <gtest/gtest.h>

#include "core/tutorials/buy_energy_tutor.h"
#include "economy/currency/currency_storage.h"
#include "economy/shop/not_enough_energy_pop_up.h"
#include "frame/popups/pop_up_service.h"
#include "game/player.h"
#include "platform/local_ads.h"

using namespace engine;
using economy::EnergyType;
using platform::LocalAds;
using test::Player;

namespace {

/// A player who has used up all energy.
class NotEnoughEnergy : public testing::Test {
  protected:
    NotEnoughEnergy() : player(data) {
        EXPECT_TRUE(player.Start());
        EXPECT_TRUE(player.Settle());
        // adEnd is read when an ad is shown, not here, so a test can change the outcome between
        // two ads.
        LocalAds::Screen.Show = [this](const LocalAds::TestAd& ad) { ad.Ended(adEnd); };
    }
    int Energy() { return frame::Service<economy::IEnergyService>().GetEnergy(EnergyType::Base); }
    // Takes more than the player has, which leaves zero, then taps the emitter: without energy
    // this opens the window instead of adding a sticker. The last wait lets the window open.
    void RunOut() {
        frame::Service<economy::IEnergyService>().Minus(EnergyType::Base, 1000);
        player.game.Seconds(0.5f);
        player.game.Tap(player.FirstEmitter().GetNode());
        player.game.Seconds(0.6f);
    }
    economy::NotEnoughEnergyPopUp& PopUp() {
        return frame::Service<frame::IPopUpService>().GetPopUp<economy::NotEnoughEnergyPopUp>();
    }
    economy::CurrencyRepository& Gems() {
        return frame::Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::Hard);
    }

    test::TemporaryFolder data;
    Player player;
    LocalAds::End adEnd = LocalAds::End::Watched;
};

}  // namespace

TEST_F(NotEnoughEnergy, GemsRefillAtAClimbingPriceUntilThereAreTooFew) {
    const size_t lay = player.Stickers().size();
    const int had = Gems().CurrencyCount();
    ASSERT_EQ(had, 100);
    int spent = 0;
    // The prices add up to 20 + 30 + 40 = 90 of the 100 gems, so the 10 that are left can't pay
    // for a fourth refill.
    for (int price : {20, 30, 40}) {
        RunOut();
        ASSERT_TRUE(PopUp().IsOpen());
        EXPECT_TRUE(player.game.IsSeen("Out of energy!"));
        player.game.Picture("energy_" + std::to_string(price));
        player.game.Tap(*PopUp().GetTutorButtonTransform());
        spent += price;
        EXPECT_EQ(Gems().CurrencyCount(), had - spent);
        // The balance counts at once; only the counter on the screen waits for the flying energy.
        EXPECT_EQ(Energy(), 100);
        player.game.Seconds(0.5f);
        player.game.Picture("energy_flies");
        EXPECT_FALSE(PopUp().IsOpen());
        player.game.Seconds(4);
        EXPECT_TRUE(player.game.IsSeen("100/50"));
    }
    EXPECT_FALSE(core::BuyEnergyTutor::CanStartByEnergyTutor());
    EXPECT_EQ(player.Stickers().size(), lay);

    RunOut();
    player.game.Tap(*PopUp().GetTutorButtonTransform());
    EXPECT_TRUE(player.game.IsSeen("Not enough gems..."));
    EXPECT_EQ(Energy(), 0);
    EXPECT_EQ(Gems().CurrencyCount(), 10);
}

TEST_F(NotEnoughEnergy, TheWindowFollowsWhatComesBack) {
    RunOut();
    ASSERT_TRUE(player.game.IsSeen("Out of energy!"));
    frame::Service<economy::IEnergyService>().Add(EnergyType::Base, 50);
    player.game.Seconds(2);
    EXPECT_TRUE(player.game.IsSeen("More energy?"));
    player.game.Picture("energy_is_back");
}

TEST_F(NotEnoughEnergy, AdsRefillSoManyTimesADay) {
    auto watch = [this] {
        // Each round starts from zero, so a watched ad leaves exactly 25 and not a growing sum.
        RunOut();
        ASSERT_TRUE(PopUp().IsOpen());
        player.game.Tap("Free");
        player.game.Seconds(3);
    };
    adEnd = LocalAds::End::ClosedEarly;
    watch();
    EXPECT_EQ(Energy(), 0);
    EXPECT_TRUE(player.game.IsSeen("0/5"));
    adEnd = LocalAds::End::Watched;
    for (int i = 0; i < 5; ++i) {
        watch();
        EXPECT_EQ(Energy(), 25);
    }
    watch();
    EXPECT_EQ(Energy(), 0);
    player.game.Picture("energy_no_ads_left");

    Time::Advance(86400);
    player.game.Seconds(1.5f);
    EXPECT_TRUE(player.game.IsSeen("0/5"));
}

TEST_F(NotEnoughEnergy, TheCounterOffersMoreWhileThereIsSome) {
    auto& energy = frame::Service<economy::IEnergyService>();
    auto tapCounter = [this] {
        // The label is found by its text, so it must already show the present balance; hence the
        // second of waiting after Minus.
        player.game.Tap(std::to_string(Energy()) + "/50");
        player.game.Seconds(0.6f);
    };
    tapCounter();
    EXPECT_FALSE(PopUp().IsOpen()) << "it is full";
    energy.Minus(EnergyType::Base, 70);
    player.game.Seconds(1);
    tapCounter();
    EXPECT_TRUE(PopUp().IsOpen());
    EXPECT_TRUE(player.game.IsSeen("More energy?"));
    player.game.Picture("energy_more");
}
