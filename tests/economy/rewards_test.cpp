/*
 * Plays the reward pop-up frame by frame, over real balances and a preferences file of its own.
 * Rewards are granted first and shown afterwards, so flights, chests and counters must not change
 * what the player owns; only doubling a chest does. Tests find buttons by their visible text, tap
 * them, and wait with a limit on the frames. The last ones watch the currency bar, which may lag
 * behind the balance while a reward is in flight.
 */
#include "config/gameplay_access.h"
#include "config/general_params.h"
#include "economy/chests_config.h"
#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "economy/paying.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/chest_reward_flow.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards/currency_reward_chest_view.h"
#include "economy/rewards/pinata_chest_opener.h"
#include "engine/enum_values.h"
#include "engine/row_salvage.h"
#include "frame/audio_service.h"
#include "frame/constants.h"
#include "frame/new_names.h"
#include "frame/vibration_service.h"
#include "platform/local_ads.h"
#include "platform/local_store.h"
#include "services/ads/ad_service.h"
#include "services/analytics/analytics_service.h"
#include "support/in_state.h"
#include "support/settings.h"
#include "support/temporary_folder.h"
#include "ui/screen.h"

namespace economy {
namespace {

using enum IAPPayoutType;

/// Rewarded ads that end as the test wants.
struct Videos : config::IGameplayAccessController {
    // Rewarded and Closed call back at once with true or false. Busy stands for an ad that cannot
    // start: it returns false and never calls back.
    enum class End { Rewarded, Closed, Busy };
    // A reference is kept, not a value, so a test changes how the next ad ends by assigning to the
    // fixture's variable. That variable must outlive this object.
    explicit Videos(const End& end) : end(end) {}
    bool TryAllowGameplay(std::function<void()>) override { return true; }
    bool TryShowRewarded(const std::string&, std::function<void(bool)> onCompleted,
                         config::AdReward reward) override {
        isRewardTold = bool(reward);
        if (end != End::Busy) onCompleted(end == End::Rewarded);
        return end != End::Busy;
    }
    bool TryShowInterstitial(const std::string&, std::function<void()>) override { return false; }
    const End& end;
    bool isRewardTold = false;
};

/// The stored gems, which a game that starts now would find.
int StoredGems(const std::filesystem::path& preferences) {
    // The key has the type of the stored values, so the comparison below covers the kind of value
    // as well as the text.
    const engine::StoredValue key = std::string("CurrencyHard");
    // Reads the file itself and not the open preferences, so it finds only what has really been
    // written. Without such a row the result is -1, which no balance in these tests equals.
    for (const auto& row : engine::SalvageRows(preferences))
        if (row.values.size() == 2 && row.values[0] == key) return int(std::get<int64_t>(row.values[1]));
    return -1;
}

// The least and the greatest drop are equal, so each chest gives an exact number. The chest loop
// names itself among its rewards. Doubling costs 60 gems here.
constexpr char Chests[] = R"({"HardCountForDouble": 60, "IsDoubleItForHard": true, "_chestConfigs": [
    {"Id": "gems", "Skin": 1, "AttributeCondition": "true", "IAPPayouts": [{"Type": 0, "MinDrop": 20, "MaxDrop": 20}]},
    {"Id": "pinata", "Skin": 8, "AttributeCondition": "true", "IAPPayouts": [{"Type": 0, "MinDrop": 20, "MaxDrop": 20}]},
    {"Id": "loop", "Skin": 0, "AttributeCondition": "true", "IAPPayouts": [
        {"Type": 0, "MinDrop": 5, "MaxDrop": 5}, {"Type": 12, "Id": "loop", "MinDrop": 1, "MaxDrop": 1}]}]})";

// With IsDoubleItForHard off, doubling is offered for an ad and not for gems.
constexpr char ChestsForAds[] = R"({"IsDoubleItForHard": false, "_chestConfigs": [
    {"Id": "gems", "Skin": 1, "AttributeCondition": "true", "IAPPayouts": [{"Type": 0, "MinDrop": 20, "MaxDrop": 20}]}]})";

/// The reward pop-up over an empty scene, with the shipped configuration.
class RewardsTest : public Screen {
  protected:
    // The chest configuration is in place before the body runs, because the services read their
    // configurations there. The preferences are reopened in this test's folder, where StoredGems
    // looks for them. Analytics is registered first since the services after it take a reference
    // to it, and the pop-up comes last, when everything it may ask for is there.
    explicit RewardsTest(const char* chests = Chests) : settings{{"ChestsConfig", chests}} {
        engine::Preferences::Close();
        engine::Preferences::Open(preferences);
        auto& all = frame::AllServices::Container();
        auto& analytics = all.RegisterSingle<services::IAnalyticsService>(
            std::make_unique<services::AnalyticsService>(std::make_unique<platform::LocalAnalytics>()));
        auto& currencies =
            all.RegisterSingle<IMultiCurrencyStorage>(std::make_unique<MultiCurrencyStorage>(analytics));
        auto& energies = all.RegisterSingle<IEnergyService>(
            std::make_unique<EnergyService>(analytics, [](const std::string&) {}));
        iap = &all.RegisterSingle<IIAPService>(std::make_unique<IAPService>(
            currencies, energies, analytics, std::make_unique<platform::LocalStore>()));
        all.RegisterSingle<services::IAdService>(
            std::make_unique<services::AdService>(analytics, std::make_unique<platform::LocalAds>()));
        all.RegisterSingle<config::IGameplayAccessController>(std::make_unique<Videos>(video));
        all.RegisterSingle<frame::IVibrationService>(std::make_unique<frame::VibrationService>());
        all.RegisterSingle<frame::IAudioService>(
            std::make_unique<frame::AudioService>(frame::AudioServiceData{}, "unused", [] { return false; }));
        currencies.Initialize(*config::GetConfig<CurrencyConfigData>());
        energies.Initialize(*config::GetConfig<EnergyServiceConfig>());

        SetUpRewards();
        rewards = &popUps->GetPopUp<CurrencyPopUp>();
        rewards->Initialize();
    }
    ~RewardsTest() override {
        // This hook is static and would outlast the pop-up, so it is set to give no bar at all.
        frame::PopUpSurroundings::CurrencyBar = [] { return nullptr; };
    }

    /// Grants, as every caller does before showing.
    Payouts Granted(Payouts payouts) {
        // The balance changes here and not when the reward lands, so a test that shows without
        // this call sees the flight but gets no gems.
        iap->HandlePayouts(payouts);
        return payouts;
    }
    int Gems() const { return iap->GetAmount(hard_curr); }
    /// Whether this text is visible.
    bool IsSeen(const std::string& text) { return Find(text); }
    // Compares the whole text, so the caller must write numbers as they are shown, such as
    // "1,340". Inactive labels are passed over, and without a match the result is null.
    engine::Node* Find(const std::string& text) {
        std::vector<engine::Label*> labels;
        rewards->GetNode().CollectInChildren(labels);
        for (auto* label : labels)
            if (label->Text() == text && label->GetNode().IsActive()) return &label->GetNode();
        return nullptr;
    }
    // The condition is tried before each frame, so one that already holds costs no time. The
    // default of 8 seconds is 480 frames, and the last line tries once more after the final one.
    bool WaitFor(const std::function<bool()>& condition, float seconds = 8) {
        for (int i = 0; i < int(seconds * 60) && !condition(); ++i) loop.RunFrame();
        return condition();
    }
    /// Opens the chest on the screen as a player does, until its rewards can be taken.
    bool TapWhenSeen(const std::string& text) {
        if (!WaitFor([&] { return IsSeen(text); })) return false;
        // The button gets a moment after its text appears. The label is then looked up again, and
        // its parent is tapped, since the label is only a child of the button.
        Pass(0.7f);
        Tap(*Find(text)->Parent());
        return true;
    }

    // The ads hold a reference to this variable, so setting it in the middle of a test affects the
    // next ad.
    Videos::End video = Videos::End::Rewarded;
    test::TemporaryFolder folder;
    // Built from the folder's path, so it has to be declared after the folder.
    std::filesystem::path preferences = folder.Path() / "preferences.db";
    test::Settings settings;
    IAPService* iap;
    CurrencyPopUp* rewards;
    // The bar depends on the state of the game: the last test shows that it has other counters in
    // the storyline.
    test::InState core{frame::StateName::core};
};

TEST_F(RewardsTest, FlyToTheBarOneAfterTheOther) {
    int gems = Gems();
    // The balance already holds the 1240 here, while the bar goes on showing the old number until
    // something lands. That is why gems is read first.
    Payouts payouts = Granted({{hard_curr, 1240}, {IAPPayoutType::energy, 30}, {sticker_book_hint, 3}});
    rewards->Show(true, payouts);
    EXPECT_TRUE(rewards->HasActiveParticles()) << "the first one flies at once";
    Pass(0.2f);
    EXPECT_TRUE(IsSeen(std::to_string(gems))) << "nothing has landed yet";
    for (int i = 0; i < 8; ++i) {
        Show(fmt::format("rewards_{}", i));
        Pass(0.2f);
    }
    EXPECT_TRUE(WaitFor([&] { return !rewards->IsRewardAnimationActive(); }));
    // The counter runs up to its new value after the last landing. Both start at 100, so it ends
    // at 1,340 gems and at 130 energy, which may exceed the limit of 50.
    Pass(1.1f);
    EXPECT_TRUE(IsSeen("1,340")) << Gems();
    EXPECT_TRUE(IsSeen("130/50"));
}

TEST_F(RewardsTest, EveryLandingBringsItsShareAndTheLastOneTheRest) {
    std::vector<int> brought;
    bool isFinished = false;
    rewards->ShowTo(
        {hard_curr, 127}, {0, 4}, [&] { isFinished = true; }, [&](int delta) { brought.push_back(delta); });
    EXPECT_TRUE(WaitFor([&] { return isFinished; }));
    // The 127 gems come in 20 landings of 127 / 20 = 6, rounded down. Nineteen of them bring 114,
    // and the last one brings the other 13, so the sum is exact.
    std::vector<int> expected(20, 6);
    expected.back() = 13;
    EXPECT_EQ(brought, expected);
}

TEST_F(RewardsTest, EveryTypeHasAPictureAndCallsBack) {
    // These two types also need an id. The one for the chest is unknown, which must not keep its
    // callback from running.
    const std::pair<IAPPayoutType, const char*> special[] = {{droppable_item, "energy_ball_1"},
                                                             {chest, "nobody knows"}};
    int expected = 0, finished = 0;
    for (auto type : engine::EnumValues<IAPPayoutType>) {
        IAPPayout payout{type, 3};
        for (auto [one, id] : special)
            if (one == type) payout.Id = id;
        ++expected;
        rewards->Show(payout, [&] { ++finished; });
    }
    // A value outside the enum, as an unknown name leaves it, has to finish like the others or
    // whoever waits for it would hang.
    rewards->Show(IAPPayout{IAPPayoutType(frame::UnknownName), 3}, [&] { ++finished; });
    ++expected;
    EXPECT_TRUE(WaitFor([&] { return finished == expected; })) << finished << " of " << expected;
    EXPECT_TRUE(WaitFor([&] { return !rewards->IsRewardAnimationActive(); }));
}

TEST_F(RewardsTest, FollowWhatMovesAndGoOnWithoutIt) {
    int landed = 0, asked = 0;
    auto target = [&]() -> engine::Vec2 {
        // The target fails in the middle of the flight, like an object that was destroyed. The
        // exception must not escape from the frame, and the stars still have to arrive.
        if (++asked > 20) throw std::runtime_error("it is gone");
        return {2, 3};
    };
    rewards->Show(
        {star, 4}, {0, 0}, target, [&] { landed += 100; }, [&] { ++landed; });
    // Four landings count 1 each and the end counts 100, so 104 means that every star landed and
    // the end was told once.
    EXPECT_TRUE(WaitFor([&] { return landed == 104; }));
    EXPECT_GT(asked, 20);
}

TEST_F(RewardsTest, NothingBlocksTheQueue) {
    // A chest nobody knows, alone: its show ends inside the call that begins it.
    rewards->Show(false, {{chest, 1, "nobody knows"}});
    EXPECT_FALSE(rewards->IsRewardAnimationActive());
    // If the show above had left its flag set, this reward would wait in the queue for an end that
    // has already passed.
    rewards->Show(false, Granted({{hard_curr, 10}}));
    EXPECT_TRUE(rewards->HasActiveParticles());

    // The pop-up is closed in the middle. The waiting rewards are shown when it opens again.
    rewards->Show(false, Granted({{hard_curr, 10}, {hard_curr, 10}}));
    // Hiding the node stops the show, but what waits has to stay in the queue. ShowPopUp then goes
    // on with it, and the animation comes to its end.
    rewards->GetNode().SetActive(false);
    Pass(0.1f);
    EXPECT_TRUE(rewards->HasQueuedPayouts());
    rewards->ShowPopUp();
    EXPECT_TRUE(WaitFor([&] { return !rewards->IsRewardAnimationActive(); }));
}

TEST_F(RewardsTest, ChestsOpenOneAfterTheOtherAndWhatWasGrantedStays) {
    int gems = Gems();
    rewards->Show(false, Granted({{chest, 2, "gems"}, {chest, 1, "nobody knows"}}));
    // Two chests of 20 gems make 40, and the unknown one adds nothing.
    ASSERT_EQ(Gems(), gems + 40) << "granted before it is shown";
    // One frame is enough for the new balance to reach the file, which is then checked while the
    // chests are still closed.
    loop.RunFrame();
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(StoredGems(preferences), gems + 40);
        // Other code may reset the pop-up at any time. The player would lose the choice of
        // doubling if that hid an open chest.
        rewards->Reset();
        EXPECT_TRUE(rewards->IsChestOpen()) << "a chest being opened is never hidden";
        ASSERT_TRUE(WaitFor([&] { return IsSeen("No, thanks"); }));
        Pass(0.5f);
        Show("chest rewards");
        ASSERT_TRUE(TapWhenSeen("No, thanks"));
    }
    EXPECT_TRUE(WaitFor([&] { return !rewards->IsChestOpen(); })) << "it had stayed open for the unknown one";
    while (rewards->IsRewardAnimationActive()) {
        // The file must hold the full total all through the flights, neither less before a landing
        // nor more after it.
        EXPECT_EQ(StoredGems(preferences), gems + 40);
        Pass(0.1f);
    }
    EXPECT_EQ(Gems(), gems + 40);
}

TEST_F(RewardsTest, TheBoxLeavesBeforeAChestOffersItsRewards) {
    rewards->Show(false, Granted({{sticker_book_hint, 3}, {chest, 1, "gems"}, {chest, 1, "gems"}}));
    // The box takes rewards that have no counter in the bar. The hints come first in the queue, so
    // it is certainly open before the chests start.
    const engine::Node& box = *rewards->GetNode().Find("Box");
    EXPECT_TRUE(box.IsActive()) << "hints have no counter";
    ASSERT_TRUE(WaitFor([&] { return IsSeen("No, thanks"); }));
    Pass(0.5f);
    Show("chest after box");
    EXPECT_FALSE(box.IsActive()) << "it would cover the buttons";
}

TEST_F(RewardsTest, AChestIsNotInsideItself) {
    int gems = Gems();
    // Opening the inner chest would lead to another one without end. It is ignored, the 5 gems are
    // granted once, and the show finishes.
    rewards->Show(false, Granted({{chest, 1, "loop"}}));
    ASSERT_TRUE(TapWhenSeen("No, thanks"));
    EXPECT_TRUE(WaitFor([&] { return !rewards->IsRewardAnimationActive(); }));
    EXPECT_EQ(Gems(), gems + 5);
}

TEST_F(RewardsTest, GemsDoubleAChest) {
    int gems = Gems();
    // The second stands for no chest at all.
    rewards->Show(false, Granted({{chest, 1, "gems"}, {chest, 0, "gems"}}));
    // The button carries its price as text. Declining would leave 20 more gems than before, while
    // paying 60 to win 20 again leaves 20 fewer.
    ASSERT_TRUE(TapWhenSeen("60"));
    EXPECT_EQ(Gems(), gems + 20 - 60 + 20) << "paid and doubled at once";
    // Only closes the chest. The doubled reward was booked at the tap before, so the total must
    // not move again.
    ASSERT_TRUE(TapWhenSeen("Take"));
    EXPECT_EQ(Gems(), gems + 20 - 60 + 20);
    EXPECT_TRUE(WaitFor([&] { return !rewards->IsRewardAnimationActive(); }));
}

struct RewardsWithAds : RewardsTest {
    RewardsWithAds() : RewardsTest(ChestsForAds) {}
};

TEST_F(RewardsWithAds, OnlyAWatchedAdDoublesAChest) {
    int gems = Gems();
    rewards->Show(false, Granted({{chest, 1, "gems"}}));
    // An ad that cannot start and one that is closed early must both leave the offer standing, or
    // the next round would not find its button. Only the third round doubles the 20 gems to 40.
    for (auto end : {Videos::End::Busy, Videos::End::Closed, Videos::End::Rewarded}) {
        video = end;
        ASSERT_TRUE(TapWhenSeen("Double it!"));
    }
    EXPECT_EQ(Gems(), gems + 40) << "a player who closes the game now keeps the reward";
    ASSERT_TRUE(TapWhenSeen("Take"));
    EXPECT_EQ(Gems(), gems + 40);
}

TEST_F(RewardsWithAds, OnlyAnAdThatPaysTellsOfAReward) {
    // The cast reaches the record of the last ad and throws if another controller is registered.
    const auto& ads = dynamic_cast<Videos&>(frame::Service<config::IGameplayAccessController>());
    for (const Payouts& won : {Payouts{}, Payouts{{hard_curr, 5}}}) {
        // With nothing to win, the ad is requested without a reward, although it is a rewarded
        // one. With 5 gems the reward is passed along.
        WatchAd(config::AdRewardPlacement::endless_offer, won, [] {});
        EXPECT_EQ(ads.isRewardTold, !won.empty());
    }
}

TEST_F(RewardsTest, APinataBreaksAtTheFifthHit) {
    rewards->Show(false, Granted({{chest, 1, "pinata"}}));
    // The number on the label is the hits that are left, so each round waits for the count before
    // it taps. This also proves that every tap counted exactly once.
    for (int left = 5; left > 0; --left) {
        ASSERT_TRUE(WaitFor([&] { return IsSeen(fmt::format("Taps to open {}", left)); }));
        Pass(0.8f);
        Tap(rewards->GetNode().GetInChildren<PinataChestOpener>()->GetNode());
        Pass(0.2f);
        Show(fmt::format("pinata_{}", left));
    }
    EXPECT_TRUE(TapWhenSeen("No, thanks"));

    // The confetti grows evenly with the hits: the first of 5 gives 20, the fourth 80 and the last
    // 100.
    for (auto [hit, count] : {std::pair(1, 20), {2, 40}, {4, 80}, {5, 100}})
        EXPECT_EQ(PinataChestOpener::ConfettiCount(hit, 5), count);
}

TEST_F(RewardsTest, TheBarFollowsTheNewestPopUpThatIsOpen) {
    auto& bar = rewards->SmartCurrencyView();
    // Each policy holds for the life of its object, and the optionals let them end in another
    // order than they began.
    std::optional<frame::PolicyInForce> shop(frame::PopUpShowCurrencyAndHideBanner);
    std::optional<frame::PolicyInForce> race(frame::PopUpAutoHideBannerAndCurrency);
    EXPECT_TRUE(bar.IsSoftHidden());
    // The older one ends first. The newest still decides, so the bar must not come back yet.
    shop.reset();
    EXPECT_TRUE(bar.IsSoftHidden()) << "the race is still open";
    race.reset();
    EXPECT_FALSE(bar.IsSoftHidden());
}

TEST_F(RewardsTest, TheBarIsSeenWhileItCounts) {
    auto isSeen = [&] { return rewards->SmartCurrencyView().GetNode().Alpha() == 1; };
    std::optional<frame::PolicyInForce> road(frame::PopUpAutoHideBannerAndCurrency);
    Pass(0.3f);
    ASSERT_FALSE(isSeen());
    const int gems = Gems();
    // The open road hides the bar, but gems fly to it, so it has to appear for them and stay until
    // the new total has been counted and can be read.
    rewards->Show(Granted({{hard_curr, 10}})[0], engine::Vec2(0));
    Pass(0.3f);
    EXPECT_TRUE(isSeen());
    ASSERT_TRUE(WaitFor([&] { return !rewards->HasActiveParticles(); }));
    ASSERT_TRUE(WaitFor([&] { return IsSeen(std::to_string(gems + 10)); }, 1.1f));
    EXPECT_TRUE(isSeen()) << "one can read the new total";
    Pass(0.5f);
    EXPECT_FALSE(isSeen());

    // These stars have their target elsewhere, so showing the bar would only cover it.
    rewards->ShowTo({player_profile_star, 10}, {0, 4}, {}, {});
    Pass(0.5f);
    EXPECT_FALSE(isSeen()) << "they fly to the profile, which stands in its place";

    road.reset();
    rewards->Show(Granted({{hard_curr, 10}})[0], engine::Vec2(0));
    ASSERT_TRUE(WaitFor([&] { return !rewards->HasActiveParticles(); }));
    Pass(0.5f);
    // The bar takes up room only while it counts. The height returns to 0 soon after, so whatever
    // makes way for it gets its space back.
    EXPECT_GT(rewards->SmartCurrencyView().CoveredHeight(), 0) << "in front of every window";
    Pass(1);
    EXPECT_EQ(rewards->SmartCurrencyView().CoveredHeight(), 0);
}

TEST_F(RewardsTest, ACounterOfTimeAndEnergyNeverMixesTheTwo) {
    auto& energy = frame::Service<IEnergyService>();
    // Far more than the limit, so 900 energy and a time of 300 seconds cannot be confused in the
    // checks below.
    energy.Add(EnergyType::Base, 800);
    // Brings the counter to 900 at once. Otherwise it would still be running up when the first
    // reward is shown.
    rewards->SmartCurrencyView().UpdateFastAll();
    /// The greatest number that is shown while this reward lands, in seconds if it is a time.
    auto greatest = [&](const IAPPayout& payout) {
        const auto& text =
            *rewards->SmartCurrencyView().GetNode().Find("Energy")->GetInChildren<engine::Label>();
        rewards->Show(Granted({payout})[0], engine::Vec2(0));
        int most = 0;
        for (int i = 0; i < 240; ++i) {
            loop.RunFrame();
            int first = 0, second = 0;
            // A time such as "4:59" yields two numbers and becomes 299 seconds. An amount such as
            // "890/50" stops at the stroke and yields only its first number.
            const bool isTime = std::sscanf(text.Text().c_str(), "%d:%d", &first, &second) == 2;
            // The first frames are left out, because the former value may still stand there until
            // the reward lands.
            if (i > 90) most = std::max(most, isTime ? first * 60 + second : first);
        }
        return most;
    };
    energy.Minus(EnergyType::Base, 10);
    EXPECT_LE(greatest({energy_infinity, 300}), 300) << "not the 890 of the energy";
    // Of the 300 seconds fewer than 20 are left, so with the new 60 the counter may not pass 80. A
    // count that started from 300 would.
    engine::Time::Advance(280);
    Pass(1);
    EXPECT_LE(greatest({energy_infinity, 60}), 80) << "not the time of the first reward";
    // The endless energy has run out by now, and 890 - 880 leaves 10. With the 5 that makes 15,
    // well below any remaining number of seconds.
    engine::Time::Advance(100);
    energy.Minus(EnergyType::Base, 880);
    EXPECT_LE(greatest({IAPPayoutType::energy, 5}), 20) << "not the seconds of the endless energy";
}

TEST_F(RewardsTest, TheBarNeverShowsMoreThanThereIs) {
    auto& bar = rewards->SmartCurrencyView();
    // A landing may announce more than the player owns. The bar stops at the real 100, and in the
    // other direction at 0, while the balance itself stays untouched.
    bar.TryAddDelta(1000000, hard_curr);
    Pass(1.1f);
    EXPECT_TRUE(IsSeen("100"));
    bar.TryAddDelta(-1000000, hard_curr);
    Pass(1.1f);
    EXPECT_TRUE(IsSeen("0"));
    // Drops all that was announced and shows the balance, with no counting in between.
    bar.UpdateFastAll();
    EXPECT_TRUE(IsSeen("100"));

    auto& energy = frame::Service<IEnergyService>();
    // A loss is shown at once, but a gain is held back until its reward lands. So 100 - 63 gives
    // 37 right away, and the 13 below appear only with TryAddDelta.
    energy.Minus(EnergyType::Base, 63);
    EXPECT_TRUE(IsSeen("37/50"));
    EXPECT_FALSE(IsSeen("MAX"));
    energy.Add(EnergyType::Base, 13);
    Pass(0.6f);
    EXPECT_TRUE(IsSeen("37/50")) << "the reward has still to fly here";
    EXPECT_FALSE(IsSeen("MAX"));
    bar.TryAddDelta(13, IAPPayoutType::energy);
    Pass(1.6f);
    // 37 + 13 reaches the limit of 50, and only then does the mark for a full store appear.
    EXPECT_TRUE(IsSeen("50/50") && IsSeen("MAX"));
    // 1800 seconds are 30:00, so 29:58 shows that the counter has changed from the amount to the
    // time and is running.
    energy.IncreaseInfinityDuration(EnergyType::Base, 1800);
    EXPECT_TRUE(WaitFor([&] { return IsSeen("29:58"); })) << "it counts down";
    EXPECT_EQ(bar.TryGetAttractor(energy_blue), nullptr) << "another scene's";
    // The storyline replaces the core state until this test ends, and ShowAll then offers the
    // counter of the blue energy instead of the common one. A reward finds a target only for the
    // energy of the present scene.
    const test::InState story(frame::StateName::storyline);
    bar.ShowAll();
    EXPECT_NE(bar.TryGetAttractor(energy_blue), nullptr);
    EXPECT_EQ(bar.TryGetAttractor(IAPPayoutType::energy), nullptr);
}

}  // namespace
}  // namespace economy
