/*
 * Checks the rules of deliveries and of the rewards for merging, without a board. The Deliveries
 * fixture drives a DeliveryModel over two books, moves the clock with Pass and StartAt, and
 * compares the model's state with the last output it sent. Trips and counts are stored outside the
 * model, so a model made anew has to reach the same answers. The later tests count merges towards
 * side rewards and bubbles, and check how spawn presets are chosen.
 */
#include <gtest/gtest.h>

#include "board/deliveries/delivery_model.h"
#include "board/drops/merge_rewards.h"
#include "config/shipped_only.h"
#include "content/catalogue/level_configs_container.h"
#include "engine/preferences.h"
#include "frame/clock.h"
#include "frame/constants.h"

namespace board {
namespace {

using enum DeliveryState;

// The model is built from config and catalogue, so both are declared before it. The output kept in
// seen changes only when the model raises OnOutput; the state asked from the model itself follows
// the clock.
class Deliveries : public frame::ClockTest {
  protected:
    Deliveries() {
        content::LevelsConfiguration configuration;
        configuration.LevelInfos.push_back({.Id = "farm"});
        for (auto* id : {"flowers", "pizza"}) {
            configuration.DeliveryInfos.push_back({.Id = id});
            content::StickerBookRepository(id).SetStickersCount(3);
        }
        catalogue.Initialize(configuration);
        config->_deliveryPresets = {{.Condition = ""}};
        frame::Constants::PlayerLevel = [this] { return level; };
        // Subscribed before the first selection, so that seen already holds its output.
        model.OnOutput.SubscribeForever([this](const DeliveryModelOutput& output) { seen = output; });
        model.UpdateSelectedDelivery();
    }
    ~Deliveries() override {
        // The function set in the constructor holds this fixture and would outlive it, as
        // PlayerLevel is global.
        frame::Constants::PlayerLevel = [] { return 0; };
    }
    // A start uses up one delivery, so one is added first.
    void Send() {
        model.IncrementDeliveriesCount();
        model.MarkDeliveryStarted();
    }
    static void Collect(const std::string& book) {
        for (int i = 0; i < 3; ++i) content::StickerBookRepository(book).SetStickerOpened(i);
    }

    int level = 3;
    std::shared_ptr<DeliveryConfig> config = std::make_shared<DeliveryConfig>();
    content::LevelConfigsContainer catalogue;
    DeliveryModel model{config, catalogue};
    DeliveryModelOutput seen;
};

// Follows both books to the end. Of two deliveries one is sent and one is left, so taking the
// reward leads straight back to ReadyToSend. A trip belongs to no particular book: it goes on when
// the selection moves from flowers to pizza.
TEST_F(Deliveries, GoRoundAndRoundUntilTheirBookIsCollected) {
    EXPECT_EQ(model.DeliveryState(), NotReadyToSend);
    EXPECT_TRUE(content::StickerBookRepository("flowers").IsStickerBookOpened());
    model.IncrementDeliveriesCount();
    model.IncrementDeliveriesCount();
    EXPECT_EQ(model.DeliveryState(), ReadyToSend);
    model.MarkDeliveryStarted();
    EXPECT_EQ(seen.DeliveryState, InProgress);
    EXPECT_EQ(seen.ReadyToSendCount, 1);
    EXPECT_EQ(DeliveryGlobalRepository().DeliveriesCount(), 1);
    const double trip = model.SecondsUntilDeliveryEnd();
    EXPECT_GE(trip, 30);
    EXPECT_LE(trip, 90);
    Pass(trip - 1);
    EXPECT_EQ(model.DeliveryState(), InProgress);
    Pass(1);
    EXPECT_EQ(model.DeliveryState(), ReadyToTakeReward);
    model.MarkRewardsReceived();
    EXPECT_EQ(model.DeliveryState(), ReadyToSend);

    Send();
    Collect("flowers");
    // A fully collected book comes before a running trip in the order of states.
    EXPECT_EQ(model.DeliveryState(), ReadyToPlay) << "while the van is out";
    content::StickerBookRepository("flowers").SetStickerBookComplete();
    model.UpdateSelectedDelivery();
    EXPECT_EQ(seen.StickerBookId, "pizza");
    EXPECT_EQ(seen.DeliveryIndex, 1);
    EXPECT_EQ(seen.DeliveryState, InProgress) << "the same trip";
    content::StickerBookRepository("pizza").SetStickerBookComplete();
    model.UpdateSelectedDelivery();
    EXPECT_EQ(seen.DeliveryState, DeliveriesEnd);
    EXPECT_EQ(model.DeliveryState(), DeliveriesEnd);
    // With only shipped content at hand the end is not final, so IsOver stays false. The loop
    // finishes with false, which leaves the global switch off.
    for (const bool isCareful : {true, false}) {
        config::UseShippedOnly = isCareful;
        EXPECT_EQ(model.IsOver(), !isCareful) << "a server may have added a book";
    }
}

TEST_F(Deliveries, ARevisedBookCanBeFinished) {
    model.UpdateSelectedDelivery();
    Collect(seen.StickerBookId);
    // Three stickers are collected. The book is ready when its current size is 2 or 3 but not 4,
    // so the size is read afresh and not remembered from the moment of collecting.
    for (const auto& [count, isReady] : {std::pair(2, true), {4, false}, {3, true}}) {
        content::StickerBookRepository(seen.StickerBookId).SetStickersCount(count);
        EXPECT_EQ(model.DeliveryState() == DeliveryState::ReadyToPlay, isReady) << count;
    }
}

TEST_F(Deliveries, LookRightAtEveryMomentOfATrip) {
    Send();
    const frame::TimeSave sent = frame::TimeUtils::NowTime();
    const double trip = model.SecondsUntilDeliveryEnd();
    // Each moment gets a new model, which knows the trip only from storage. A clock set back by a
    // week must not lengthen the wait beyond the trip. That case comes last, because the Pass
    // below goes on from it.
    for (auto [moment, state] : {std::pair{sent.AddSeconds(10), InProgress},
                                 {sent.AddDays(7), ReadyToTakeReward},
                                 {sent.AddSeconds(trip), ReadyToTakeReward},
                                 {sent.AddDays(-7), InProgress}}) {
        StartAt(moment);
        DeliveryModel restarted(config, catalogue);
        restarted.UpdateSelectedDelivery();
        EXPECT_EQ(restarted.DeliveryState(), state) << moment.ToString();
        EXPECT_LE(restarted.SecondsUntilDeliveryEnd(), trip);
    }
    Pass(trip);
    EXPECT_EQ(model.DeliveryState(), ReadyToTakeReward) << "a clock that went back costs one trip at most";
}

TEST_F(Deliveries, ASpeedUpBringsTheVanHome) {
    Send();
    model.SpeedUp(5);
    EXPECT_EQ(seen.DeliveryState, InProgress);
    model.SpeedUp(model.SecondsUntilDeliveryEnd() + 1);
    EXPECT_EQ(seen.DeliveryState, ReadyToTakeReward);

    model.MarkRewardsReceived();
    StartAt(frame::TimeUtils::NowTime().AddDays(30));
    Send();
    // The trip now seems to start thirty days ahead, and the time left is capped. A speed-up must
    // shorten that capped time by its full 10 seconds and not get lost in the thirty days.
    StartAt(frame::TimeUtils::NowTime().AddDays(-30));
    const double left = model.SecondsUntilDeliveryEnd();
    model.SpeedUp(10);
    EXPECT_EQ(model.SecondsUntilDeliveryEnd(), left - 10) << "sent while the clock was ahead";
    model.SpeedUp(left);
    EXPECT_EQ(seen.DeliveryState, ReadyToTakeReward);

    const SpeedUpSettings speedUp;
    // One per full 60 seconds, rounded down but never below 1: 659 seconds still cost 10, and 59
    // cost 1.
    for (auto [seconds, price] : {std::pair{59, 1}, {600, 10}, {659, 10}})
        EXPECT_EQ(speedUp.CalculatePrice(seconds), price);
    // A setting of zero gives the lowest price instead of a division by zero.
    EXPECT_EQ(SpeedUpSettings{.SecondsPerHard = 0}.CalculatePrice(100), 1);
}

TEST_F(Deliveries, AreForThoseWhoAreFarEnoughAndHaveAPreset) {
    Send();
    level = 2;
    EXPECT_EQ(model.DeliveryState(), Locked);
    // The first preset that holds decides: the one for level 1 is off, the next asks for level 2,
    // and the one for level 9 is not reached.
    config->_openLevelPresets = {{"false", 1}, {"", 2}, {"", 9}};
    EXPECT_EQ(model.DeliveryState(), InProgress);
    // Neither of these presets applies, so there is no book to select. The running trip stays
    // stored and is back once the old presets return.
    const auto presets = std::exchange(config->_deliveryPresets, {{}, {.Condition = "false"}});
    model.UpdateSelectedDelivery();
    EXPECT_EQ(seen.DeliveryState, DeliveriesEnd);
    EXPECT_EQ(model.SelectedStickerBookId(), "");
    config->_deliveryPresets = presets;
    model.UpdateSelectedDelivery();
    EXPECT_EQ(seen.DeliveryState, InProgress) << "nothing was lost meanwhile";
}

// The older text is taken over once and its key removed. Sent at 11:59:50 for 40 seconds, the trip
// ends at 12:00:30, which is 30 seconds from the fixture's noon.
TEST_F(Deliveries, ATripOfAnOlderVersionGoesOn) {
    engine::Preferences::SetString(
        "delivery_save_pizza",
        R"({"DeliverySendTime":{"Year":2025,"Month":3,"Day":7,"Hour":11,"Minute":59,"Second":50},"DeliveryDuration":40})");
    EXPECT_EQ(DeliveryRepository("pizza").SecondsUntilDeliveryEnd(), 30);
    EXPECT_FALSE(engine::Preferences::Has("delivery_save_pizza"));
    // Unreadable text is dropped with one logged error, and the trip taken over before stays as it
    // was.
    engine::Preferences::SetString("delivery_save_pizza", "{broken");
    EXPECT_EQ(DeliveryRepository("pizza").SecondsUntilDeliveryEnd(), 30);
    EXPECT_FALSE(engine::Preferences::Has("delivery_save_pizza"));
    EXPECT_EQ(Errors(), 1);
}

class MergeRewardsTest : public frame::ClockTest {
  protected:
    /// The ids that this many merges brought, in order.
    std::string Merge(int count, bool isRoom = true) {
        std::string came;
        for (int i = 0; i < count; ++i)
            MergeRewards().HandleMerge(settings, [&](const std::string& id) {
                if (isRoom) came += id;
                return isRoom;
            });
        return came;
    }
    // One-letter ids make the result readable as a sequence. The entry with weight 0 must not turn
    // up in it.
    CustomEmitterSettings settings{.MergesForSideMerge = 2,
                                   .MergesForBubbling = 5,
                                   .MaxBubblingPerDay = 2,
                                   .SideMergeWeights = {{"never", 0}, {"r", 1}},
                                   .BubblingWeights = {{"B", 1}}};
};

// Rewards fall on merges 2, 4, 6 and 8, bubbles on 5 and 10. At 10 both are due and the bubble
// wins. With two bubbles the day's limit is reached, so merges 11 to 20 bring five rewards; the
// next day merge 25 brings a bubble again.
TEST_F(MergeRewardsTest, EveryFewMergesBringSomething) {
    EXPECT_EQ(Merge(5), "rrB");
    EXPECT_EQ(Merge(5), "rrB") << "the bubble took the reward's turn";
    EXPECT_EQ(Merge(10), "rrrrr") << "no third bubble on that day";
    Pass(24 * 3600);
    EXPECT_EQ(Merge(5), "rrB");
}

TEST_F(MergeRewardsTest, WhatHasNoPlaceIsNotCountedAsABubble) {
    settings.IsSideMergeOn = false;
    // Five bubbles come due here and are refused. None may count towards the limit of two a day,
    // so the next 15 merges still bring two, and the third is held back.
    EXPECT_EQ(Merge(25, false), "");
    EXPECT_EQ(Merge(15), "BB");
    settings.IsBubbleOn = false;
    Pass(24 * 3600);
    EXPECT_EQ(Merge(15), "");
}

// The first preset is off, so the second decides for both kinds. It has no bubble for 2, and the
// answer is empty although the third preset has one: presets are not combined.
TEST(DeliverySpawns, TheFirstPresetThatHoldsDecidesAlone) {
    const DeliverySpawnConfig config{
        {{.IsOn = "false", ._sideMergeWeights = {{"a", 1}}},
         {._sideMergeWeights = {{"b", 1}}, ._bubbleWeights = {{1, {{"c", 1}}}}},
         {._sideMergeWeights = {{"d", 1}}, ._bubbleWeights = {{2, {{"e", 1}}}}}}};
    EXPECT_EQ(config.GetRandomSideMergeId(), "b");
    EXPECT_EQ(config.GetRandomBubbleId(1), "c");
    EXPECT_EQ(config.GetRandomBubbleId(2), "");
    EXPECT_EQ(DeliverySpawnConfig().GetRandomSideMergeId(), "");
}

}  // namespace
}  // namespace board
