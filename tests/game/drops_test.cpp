/*
 * Plays the board's special drops (energy and gem balls, bubbles, pinatas with their bats,
 * delivery parcels) through a simulated player and checks what is left on the board, in the purse
 * and in the van. The fixture prepares a folder of saved data and a player on top of it; tests
 * drop things by id, drag and tap them, let game time pass and then count. Leaving and coming back
 * is played by destroying the player and building another on the same folder, so what is checked
 * afterwards has to come from outside the old player. Several tests also change settings, clocks
 * or static hooks that are shared beyond one player, and have to put them in place before the
 * visit that reads them.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <fstream>

#include "board/drops/bubble.h"
#include "board/drops/collectables.h"
#include "board/drops/custom_emitter.h"
#include "board/drops/delivery_stickers.h"
#include "board/drops/droppable_items.h"
#include "board/drops/pinata.h"
#include "board/emitters/double_game_mode.h"
#include "content/catalogue/level_configs_container.h"
#include "core/deliveries/delivery_engine.h"
#include "core/deliveries/delivery_rewards_pop_up.h"
#include "core/deliveries/delivery_skins.h"
#include "core/deliveries/delivery_view.h"
#include "core/tutorials/tutor_constants.h"
#include "economy/chests_config.h"
#include "economy/currency/currency_storage.h"
#include "economy/shop/not_enough_energy_pop_up.h"
#include "engine/preferences.h"
#include "engine/time.h"
#include "frame/popups/pop_up_service.h"
#include "frame/time_utils.h"
#include "game/player.h"
#include "platform/local_ads.h"
#include "platform/vesk_core.h"
#include "profile/player_info_provider.h"
#include "support/served_settings.h"
#include "support/where_is.h"

using namespace engine;
using board::DeliveryState;
using board::Sticker;
using test::Player;

namespace {

/// A player whose level allows deliveries, and who has had the lessons.
class Drops : public testing::Test {
  protected:
    // The beginner lives in a scope of its own so that it is gone before Return builds the next
    // player on the same folder. Stars and finished lessons are set first because the lessons
    // block other taps while they run; tests about a lesson switch its flag back. The bat that
    // comes with the daily tasks is destroyed, so tests that count bats start from none.
    Drops() {
        {
            Player beginner(data);
            EXPECT_TRUE(beginner.Start());
            frame::Service<profile::IPlayerInfoProvider>().AddStars(100);
            core::TutorConstants::SetMergeHardTutorComplete();
            core::TutorConstants::IsCollectableMergeHardTutorComplete = true;
            Preferences::SetInt("delivery_hard_tutor_complete", 1);
            Preferences::SetInt("delivery_is_info_show", 1);
            beginner.game.Seconds(1);
        }
        Return();
        // This week's daily tasks have begun, and their bat is out of the way.
        board::DailyTasksLinks::ActiveChestId();
        player->game.Seconds(1.5f);
        for (Sticker* bat : player->Board().Stickers().GetStickers(board::PinataKeySticker))
            bat->DestroySticker();
    }
    // Ends the visit and begins another, secondsLater after this one ended. The clock is moved by
    // the difference to what it shows once the new player exists: if the visit ended at 1000, the
    // clock now says 940 and an hour is wanted, it moves by 3660 to 4600. Sticker references taken
    // before this call belong to the destroyed player, so tests look their stickers up again.
    void Return(int64_t secondsLater = 0) {
        // The game has run faster than the machine's clock, on which the next visit would begin.
        const int64_t left = Time::DeviceClock();
        // Without this the new player would be built while the old one still held the folder,
        // since an assignment destroys the old object only after the new one is made.
        player.reset();
        player = std::make_unique<Player>(data);
        // Has to come before Start, so that loading already sees the later time.
        Time::ShiftDeviceClock(left + secondsLater - Time::DeviceClock());
        frame::TimeUtils::Reset();
        EXPECT_TRUE(player->Start());
        player->CloseWindows();
        EXPECT_TRUE(player->Settle());
    }
    // Does not wait for the fall. The new sticker is taken from the end of the list, so nothing
    // else may be added between the two lines.
    Sticker& Spawn(const char* id) {
        EXPECT_TRUE(player->Scene().CustomEmitter().TrySpawn(id, {0, 0})) << id;
        return *player->Stickers().back();
    }
    /// It has landed on the heap.
    Sticker& Get(const char* id) {
        Sticker& sticker = Spawn(id);
        player->game.Seconds(1.2f);
        player->Settle();
        return sticker;
    }
    // Both places are read when the call is made, so the stickers should be at rest by then. When
    // two merge, the one dragged onto remains and has gone up a stage; tests go on using that
    // reference and drop the other.
    void Drag(Sticker& from, Sticker& to) { player->game.Drag(Player::Where(from), Player::Where(to), 8); }
    // A sticker dropped in a bubble is counted under the kind for bubbles, and stays there after
    // its bubble has been opened.
    size_t Count(const board::StickerKind& kind) {
        return player->Board().Stickers().GetStickers(kind).size();
    }
    // Looked up on each call, because Return replaces the scene.
    core::DeliveryEngine& Deliveries() {
        return *player->Scene().GetNode().GetInChildren<core::DeliveryEngine>();
    }
    static int Gems() {
        return frame::Service<economy::IMultiCurrencyStorage>()
            .Get(economy::CurrencyType::Hard)
            .CurrencyCount();
    }

    // Declared before the player so that it is destroyed after it: the folder is still there while
    // the last player shuts down.
    test::TemporaryFolder data;
    std::unique_ptr<Player> player;
};

// Drops one of many kinds together, then checks that an unknown id is refused and that the heap
// has the same size after a new visit.
TEST_F(Drops, AreEachSomethingOfTheirOwn) {
    for (const char* id : {"energy_ball_1", "energy_ball_3", "energy_ball_5", "hard_ball_1", "hard_ball_5",
                           "pinata_key", "pinata_chest", "delivery", "delivery", "bubble_delivery_2",
                           "bubble_energy_ball_4", "bubble_hard_ball_2", "chest", "bubble_chick"})
        Spawn(id);
    // Spawn does not wait, so this gives the whole pile time to come down.
    player->game.Seconds(4);
    player->game.Picture("drops_all");
    EXPECT_FALSE(player->Scene().CustomEmitter().TrySpawn("no_such_thing", {0, 0}));
    const size_t count = player->Stickers().size();
    Return();
    EXPECT_EQ(player->Stickers().size(), count);
}

TEST_F(Drops, ExplainThemselves) {
    for (const auto& [id, text] : {std::pair{"pinata_key", "Piñata Bat"},
                                   {"delivery", "FLOWERS(1lvl)"},
                                   {"hard_ball_1", "1 gem for you,\nor merge two and get more!"},
                                   {"hard_ball_2", "3 gems for you,\nor merge two and get more!"}}) {
        // Get waits for the landing, so the tap hits the item where it came to rest.
        player->game.TapAt(Player::Where(Get(id)));
        player->game.Seconds(0.5f);
        player->game.Picture(std::string("explained_") + id);
        EXPECT_TRUE(player->game.IsSeen(text));
        // A tap elsewhere puts the explanation away before the next item is dropped.
        player->game.TapAt({540, 1300});
        player->game.Seconds(0.5f);
    }
}

TEST_F(Drops, BallsMergeAndArePaidOnce) {
    Sticker& first = Get("hard_ball_2");
    Sticker& second = Get("hard_ball_2");
    Drag(first, second);
    EXPECT_EQ(Count(board::HardBall), 1u);
    player->game.Seconds(0.5f);
    // Read after the merge and before the tap, so only the collecting is measured.
    const int had = Gems();
    player->game.TapAt(Player::Where(second));
    player->game.Seconds(0.5f);
    player->game.Picture("drops_collect");
    player->game.Tap("Collect");
    // A ball of the second size promises 3 gems, so two apart would bring 6; merged they bring 7.
    EXPECT_EQ(Gems(), had + 7);
    // The game is killed at this moment: neither the ball nor the gems come twice.
    Return();
    EXPECT_EQ(Count(board::HardBall), 0u);
    EXPECT_EQ(Gems(), had + 7);
}

TEST_F(Drops, AFreeBubbleWaitsForThePlayerHoweverLongThatTakes) {
    // This tap, which brings up the free offer, is what differs from ABubbleBurstsInTheEnd, where
    // the same bubble left untouched is gone after 1000 seconds.
    player->game.TapAt(Player::Where(Get("bubble_energy_ball_2")));
    player->game.Seconds(0.5f);
    ASSERT_TRUE(player->game.IsSeen("Free"));
    // Two visits a day apart, so the waiting has to survive being loaded and stored again, not
    // just once.
    for (int visit = 0; visit < 2; ++visit) {
        Return(Time::SecondsInDay);
        EXPECT_EQ(Count(board::EnergyBallInBubble), 1u);
    }
}

TEST_F(Drops, ABubbleHoldsItsStickerUntilItIsOpened) {
    Sticker& inBubble = Get("bubble_energy_ball_2");
    Sticker& free = Get("energy_ball_2");
    // Must not merge, although both are of the same size: the free ball is still counted on the
    // next line.
    Drag(free, inBubble);
    EXPECT_EQ(Count(board::EnergyBall), 1u);
    const float left = inBubble.GetNode().Get<board::Bubble>()->BubbleTime();
    Return();
    // The old reference went with the old player, so the bubble is found again by its kind.
    Sticker& again = *player->Board().Stickers().GetStickers(board::EnergyBallInBubble).front();
    // With 100.4 seconds left before the visit, anything above 40.4 and up to 101.4 passes.
    EXPECT_LE(again.GetNode().Get<board::Bubble>()->BubbleTime(), left + 1) << "whole seconds are stored";
    EXPECT_GT(again.GetNode().Get<board::Bubble>()->BubbleTime(), left - 60) << "loading takes a while";
    again.GetNode().Get<board::Bubble>()->SetBubble(false);
    EXPECT_TRUE(again.IsCanDragAndDrop());
    // Opening the bubble lets the sticker be moved and merged, but not thrown away.
    EXPECT_FALSE(again.IsCanDelete());
    player->Settle();
    Drag(*player->Board().Stickers().GetStickers(board::EnergyBall).front(), again);
    // The opened one still counts as a sticker in a bubble, so zero here means that the dragged
    // ball was used up.
    EXPECT_EQ(Count(board::EnergyBall), 0u);
    // Stages count from zero: two energy_ball_2 at index 1 make one at index 2.
    EXPECT_EQ(again.CurrentStageIndex(), 2);
    player->game.Frames(1);
}

TEST_F(Drops, ABubbleBurstsInTheEnd) {
    Get("bubble_energy_ball_2");
    Return(1000);
    player->game.Seconds(1);
    EXPECT_EQ(Count(board::EnergyBallInBubble), 0u);
}

TEST_F(Drops, ThePinataIsOpenedWithItsBat) {
    const auto links = std::exchange(board::DailyTasksLinks::ActiveChestId, [] { return ""; });
    Sticker& pinata = Get("pinata_chest");
    Sticker& bat = Get("pinata_key");
    Drag(bat, pinata);
    EXPECT_EQ(Count(board::PinataKeySticker), 1u) << "there is no chest to be had";
    board::DailyTasksLinks::ActiveChestId = links;
    // The refused bat has to come to rest before its place is read again for the second drag.
    player->Settle();
    const int had = Gems();
    Drag(bat, pinata);
    // Counts cannot be negative, so a sum of zero means that both the bat and the pinata are gone.
    EXPECT_EQ(Count(board::PinataKeySticker) + Count(board::OpenableChestSticker), 0u);
    const auto chests = config::GetConfig<economy::ChestsConfig>();
    // The gems are there as soon as the bat has struck, before any of the five taps; the taps only
    // play the opening.
    EXPECT_EQ(Gems(), had + chests->TryGetChestConfig(links())->IAPPayouts.front().Amount);
    for (int left = 5; left > 0; --left) {
        ASSERT_TRUE(
            player->game.WaitFor([&] { return player->game.IsSeen(fmt::format("Taps to open {}", left)); }));
        player->game.Seconds(0.8f);
        player->game.TapAt({540, 960});
        player->game.Seconds(0.2f);
        player->game.Picture(fmt::format("drops_pinata_{}", left));
    }
    EXPECT_TRUE(player->game.WaitFor([this] { return player->game.IsSeen("Hooray!"); }));
    player->game.Seconds(1);
    player->game.Picture("drops_pinata_open");
}

// Three bats and one pinata lie on the board. While a chest is active two bats stay, one for the
// pinata and one for this week's; without a chest only the pinata's stays, which makes one.
TEST_F(Drops, BatsAreTakenAwayWhenNoPinataWillCome) {
    for (const char* id : {"pinata_key", "pinata_chest", "pinata_key", "pinata_key"}) Spawn(id);
    board::CleanUpSurplusBats(player->Board());
    EXPECT_EQ(Count(board::PinataKeySticker), 2u) << "this week's is still to come";
    const auto links = std::exchange(board::DailyTasksLinks::ActiveChestId, [] { return ""; });
    board::CleanUpSurplusBats(player->Board());
    EXPECT_EQ(Count(board::PinataKeySticker), 1u);
    board::DailyTasksLinks::ActiveChestId = links;
    // The hook is back in place by now, so loading gives this week's bat again and the count goes
    // from one to two.
    Return();
    EXPECT_EQ(Count(board::PinataKeySticker), 2u) << "there were no tasks by mistake";
}

TEST_F(Drops, ABatOutlivesADayOfWrongSettings) {
    Spawn("pinata_key");
    // Points the server address at the data folder itself, so settings.json written there is what
    // the game is served. The doubled braces are how fmt writes single ones. The unnamed stream
    // closes at the end of the statement, so the file is complete before it is read.
    std::ofstream(data.Path() / "platform.json")
        << fmt::format(R"({{"Server": {{"Address": "{}"}}}})", data.Path().string());
    auto returnWith = [this](const char* settings) {
        SCOPED_TRACE(settings);
        std::ofstream(data.Path() / "settings.json") << settings;
        platform::SetVeskCore(nullptr);  // The next one reads the files again.
        Return();
        return Count(board::PinataKeySticker);
    };
    // Tries an empty list, a list with a blank entry and a settings file without daily tasks in
    // turn; the bat must be neither lost nor doubled when plain settings return.
    EXPECT_EQ(returnWith(R"({"DailyTasksConfig": {"Configurations": []}})"), 1u);
    EXPECT_EQ(returnWith(R"({"DailyTasksConfig": {"Configurations": [{}]}})"), 1u);
    returnWith(R"({"UniqueEventsConfig": {"Events": []}})");
    EXPECT_EQ(returnWith("{}"), 1u);
    // Drops the core that has read this folder, so that the next user does not inherit its
    // settings.
    platform::SetVeskCore(nullptr);
}

TEST_F(Drops, RewardsForTheBoardWaitForIt) {
    // Used on both sides of Return and still right about the count, so the queue is kept outside
    // this object.
    const board::DroppableItemsStorage storage;
    // In the menu there is no board to take the rewards, so they have to queue.
    frame::GameStateMachine::Instance().Enter(frame::StateName::menu);
    player->game.Seconds(1);
    // Ids are matched without regard to case, and the same id twice means two rewards. Of these
    // four, three land on the next visit and the unknown one stays.
    for (const char* id : {"ENERGY_BALL_1", "forgotten_thing", "hard_ball_1", "hard_ball_1"})
        storage.Enqueue(id);
    EXPECT_EQ(storage.QueueCount(), 4);
    Return();
    player->game.Seconds(3);
    EXPECT_EQ(Count(board::EnergyBall), 1u);
    EXPECT_EQ(Count(board::HardBall), 2u);
    EXPECT_EQ(storage.QueueCount(), 1) << "what no board knows waits without holding up the others";
    // With a board present the reward is dropped within the call: no frame passes before the
    // count, and the unknown id ahead of it does not hold it up.
    storage.Enqueue("pinata_key");
    EXPECT_EQ(Count(board::PinataKeySticker), 1u);
}

// Walks through the lesson: bought energy, then a merge, brings two balls; they must be merged
// first and the result collected, while the rest of the board is locked. A second purchase must
// not start it again.
TEST_F(Drops, AreTaughtAfterTheFirstEnergyThatWasNotWaitedFor) {
    core::TutorConstants::IsCollectableMergeHardTutorComplete = false;
    auto& energy = frame::Service<frame::IPopUpService>().GetPopUp<economy::NotEnoughEnergyPopUp>();
    energy.OnEnergyBuy.Raise();
    player->game.Seconds(1.5f);
    ASSERT_TRUE(player->Merge());
    ASSERT_TRUE(player->game.WaitFor([this] { return Count(board::EnergyBall) == 2; }));
    player->game.Frames(2);
    const size_t lay = player->Stickers().size();
    player->game.Tap(player->FirstEmitter().GetNode());
    EXPECT_EQ(player->Stickers().size(), lay) << "nothing answers while they fall";
    player->game.Seconds(6);
    player->game.Picture("balls_lesson_merge");
    // Kept for the rest of the lesson. The comparison below serves as the index, so balls[0] goes
    // to x = -2 and balls[1] to x = 2.
    const auto balls = player->Board().Stickers().GetStickers(board::EnergyBall);
    // A tap beside the other one would merge them.
    for (float side : {-1.0f, 1.0f}) balls[side > 0]->GetNode().SetWorldPosition({side * 2, 1});
    player->Settle();
    EXPECT_FALSE(player->Stickers().front()->IsCanDragAndDrop());
    player->game.TapAt(Player::Where(*balls[0]));
    // While merging is being taught, a tap on a single ball must not open the collecting window
    // and skip the step.
    EXPECT_FALSE(player->game.IsSeen("Collect"));
    Drag(*balls[0], *balls[1]);
    ASSERT_EQ(Count(board::EnergyBall), 1u);
    player->game.Seconds(2);
    player->game.Picture("balls_lesson_tap");
    // balls[1] was the one dragged onto, so it is the one that is left.
    player->game.TapAt(Player::Where(*balls[1]));
    player->game.Seconds(1);
    player->game.Picture("balls_lesson_collect");
    EXPECT_TRUE(player->game.Tap("Collect"));
    player->game.Seconds(1);
    EXPECT_FALSE(player->game.IsSeen("Collect"));
    EXPECT_TRUE(core::TutorConstants::IsCollectableMergeHardTutorComplete);
    EXPECT_TRUE(player->Stickers().front()->IsCanDragAndDrop());
    energy.OnEnergyBuy.Raise();
    player->game.Seconds(2);
    EXPECT_TRUE(player->Merge());
    player->game.Seconds(1);
    EXPECT_EQ(Count(board::EnergyBall), 0u) << "once is enough";
}

TEST_F(Drops, TheFirstDeliveryIsPlayedByTheHand) {
    Preferences::SetInt("delivery_hard_tutor_complete", 0);
    Preferences::SetInt("delivery_is_info_show", 0);
    // A parcel has to be waiting before the visit begins, as the lesson starts from its Send
    // button.
    board::DeliveryGlobalRepository().IncrementReadyToSendCount();
    Return();
    player->game.Seconds(2);
    player->game.Picture("delivery_lesson_send");
    const size_t lay = player->Stickers().size();
    player->game.Tap(player->FirstEmitter().GetNode());
    EXPECT_EQ(player->Stickers().size(), lay) << "only the card answers";
    EXPECT_TRUE(player->game.Tap("Send"));
    player->game.Seconds(2);
    player->game.Picture("delivery_lesson_free");
    EXPECT_TRUE(player->game.Tap("Free"));
    player->game.Seconds(2);
    EXPECT_TRUE(player->game.Tap("Take!"));
    player->game.Seconds(3);
    EXPECT_TRUE(player->game.Tap("Take"));
    EXPECT_TRUE(player->game.WaitFor([this] { return player->game.IsSeen("Got it!"); }));
    player->game.Seconds(0.5f);
    player->game.Picture("delivery_info");
    EXPECT_TRUE(player->game.Tap("Got it!"));
    player->game.Seconds(1);
    player->game.Tap(player->FirstEmitter().GetNode());
    EXPECT_GT(player->Stickers().size(), lay);
}

TEST_F(Drops, DeliveriesAreExplainedLaterToWhoeverLeftTooSoon) {
    // The hand lesson stays marked as done and only the explanation is missing, as for a player
    // who left between the two.
    Preferences::SetInt("delivery_is_info_show", 0);
    Return();
    EXPECT_TRUE(player->game.WaitFor([] { return Preferences::GetInt("delivery_is_info_show") == 1; }));
}

TEST_F(Drops, WhoTapsOnSendOnAndOnPaysForNoSpeedUp) {
    board::DeliveryGlobalRepository().IncrementReadyToSendCount();
    Return();
    // The place is remembered because the label changes: after sending, the same spot speeds the
    // trip up for gems. The first of twelve quick taps sends, the others must be ignored; half a
    // second later a single tap counts.
    const Vec2 send = test::WhereIs("Send");
    const int gems = Gems();
    for (int fast = 0; fast < 12; ++fast) player->game.TapAt(send);
    EXPECT_EQ(Deliveries().DeliveryState(), DeliveryState::InProgress);
    EXPECT_EQ(Gems(), gems);
    player->game.Seconds(0.5f);
    player->game.TapAt(send);
    EXPECT_EQ(Deliveries().DeliveryState(), DeliveryState::ReadyToTakeReward) << "now it was meant";
}

TEST_F(Drops, ADeliveryGoesAndComesHome) {
    // A parcel in a bubble must not merge with a free one, so two of them are still there to be
    // taken by index below.
    for (int i = 0; i < 2; ++i) Drag(Get("bubble_delivery_2"), Get("delivery"));
    auto items = player->Board().Stickers().GetStickers(board::DeliveryStickerInBubble);
    for (Sticker* item : items) item->GetNode().Get<board::Bubble>()->SetBubble(false);
    player->Settle();
    bool hasArrived = false;
    Deliveries().OnCollectDeliverySticker.SubscribeForever([&] { hasArrived = true; });
    Drag(*items[0], *items[1]);
    // The merged parcels leave the board at once, but the van is ready only when they have flown
    // to it, hence the wait for the event.
    EXPECT_EQ(Count(board::DeliveryStickerInBubble), 0u);
    player->game.Seconds(1);
    player->game.Picture("delivery_flight");
    EXPECT_TRUE(player->game.WaitFor([&] { return hasArrived; }));
    EXPECT_EQ(Deliveries().DeliveryState(), DeliveryState::ReadyToSend);
    player->game.Seconds(0.5f);
    player->game.Picture("delivery_ready");
    player->game.Tap("Send");
    EXPECT_EQ(Deliveries().DeliveryState(), DeliveryState::InProgress);
    player->game.Seconds(1);
    player->game.Picture("delivery_trip");

    // Coming back at once must neither finish nor lose the trip; a week later it is over.
    Return();
    EXPECT_EQ(Deliveries().DeliveryState(), DeliveryState::InProgress);
    Return(7 * 24 * 3600);
    EXPECT_EQ(Deliveries().DeliveryState(), DeliveryState::ReadyToTakeReward);
    const size_t lay = player->Stickers().size();
    EXPECT_TRUE(player->game.Tap("Take!"));
    player->game.Seconds(3);
    player->game.Picture("delivery_rewards");
    const int had = Gems();
    EXPECT_TRUE(player->game.Tap("Take"));
    EXPECT_GT(Gems(), had);
    player->game.Seconds(1);
    player->game.Picture("delivery_stickers");
    // The trip brings between two and four stickers.
    EXPECT_GE(player->Stickers().size(), lay + 2);
    EXPECT_LE(player->Stickers().size(), lay + 4);
    EXPECT_EQ(Deliveries().DeliveryState(), DeliveryState::NotReadyToSend);
}

TEST_F(Drops, DoubledRewardsAreNotLostWithTheGame) {
    board::DeliveryGlobalRepository().IncrementReadyToSendCount();
    // Makes sure that the doubling, which costs 10 gems here, can be paid.
    frame::Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::Hard).AddCurrency(50);
    Return();
    player->game.Tap("Send");
    Return(3600);
    auto& rewards = frame::Service<frame::IPopUpService>().GetPopUp<core::DeliveryRewardsPopUp>();
    const int had = Gems();
    // The window is opened by hand with fixed numbers: 3 stickers, 7 gems and a price of 10.
    // Doubled, that is 6 stickers and 14 gems, so a purse of 60 ends at 60 - 10 + 14 = 64.
    rewards.ShowPopUp(core::GetDeliverySkin(0), "", {3, {{economy::IAPPayoutType::hard_curr, 7}}}, 10);
    player->game.Seconds(0.5f);
    player->game.Tap("10");
    EXPECT_EQ(Gems(), had - 10 + 14);
    player->game.Seconds(0.5f);
    player->game.Picture("delivery_doubled");
    EXPECT_TRUE(player->game.IsSeen("x6") && player->game.IsSeen("x14"));
    const size_t lay = player->Stickers().size();
    // The player leaves without taking anything. The gems were already paid and must not come
    // again, while the six stickers are still owed and fall on the next visit.
    Return(3600);
    EXPECT_EQ(Gems(), had - 10 + 14);
    EXPECT_EQ(Deliveries().DeliveryState(), DeliveryState::NotReadyToSend) << "the van is empty";
    player->game.Seconds(1);
    EXPECT_EQ(player->Stickers().size(), lay + 6);
}

TEST_F(Drops, TheVanPromisesWhatItsBookStillHas) {
    const std::string id = "delivery_flowers";
    content::StickerBookRepository book(id);
    // Starts from 1, so the sticker at index 0 is the only one still closed.
    for (int i = 1; i < book.StickersCount(); ++i) book.SetStickerOpened(i);
    board::DeliveryGlobalRepository().IncrementReadyToSendCount();
    Return();
    // All but one of the last sticker's parts lie on the board.
    for (const int stage : {2, 1, 0}) player->Board().SpawnElementFromEmitter(id, 0, "delivery", stage);
    // Counted in smallest parts, a stage is worth twice the one before: 4 + 2 + 1 = 7 lie on the
    // board, and two of stage 2 would finish the sticker with 8. So one part is missing.
    player->game.Tap("Send");
    Return(3600);
    const size_t lay = player->Stickers().size();
    EXPECT_TRUE(player->game.Tap("Take!"));
    player->game.Seconds(3);
    player->game.Picture("delivery_last_sticker");
    auto& window = frame::Service<frame::IPopUpService>().GetPopUp<core::DeliveryRewardsPopUp>();
    int promised = 0;
    const auto taken = window.OnTakeRewards.Subscribe(
        [&promised](const core::DeliveryRewards& rewards) { promised = rewards.StickersCount; });
    // The advert ends at once as watched, so the doubling is granted without waiting.
    platform::LocalAds::Screen.Show = [](const auto& ad) { ad.Ended(platform::LocalAds::End::Watched); };
    EXPECT_TRUE(player->game.Tap("Double it!"));
    player->game.Seconds(1);
    // Doubling one sticker would make two, but the book has room for one more part, so the promise
    // stays at one and one falls.
    EXPECT_EQ(promised, 1);
    player->game.Picture("delivery_last_sticker_doubled");
    EXPECT_TRUE(player->game.Tap("Take!"));
    player->game.Seconds(2);
    EXPECT_EQ(player->Stickers().size(), lay + 1);
}

TEST_F(Drops, WhatWaitsForTheVanIsPaidWhenItsLastBookIsDone) {
    const board::DeliveryGlobalRepository deliveries;
    // Three are ready: sending one leaves two waiting. On the board the free parcel and the one
    // whose bubble was opened count as well, while the one still in its bubble does not.
    board::DeliveryGlobalRepository().IncrementReadyToSendCount(3);
    Return();
    player->game.Tap("Send");
    Get("delivery");
    Sticker& bought = Get("bubble_delivery_2");
    bought.GetNode().Get<board::Bubble>()->SetBubble(false);
    Get("bubble_delivery_2");
    for (const std::string& id : content::Catalogue().GetIds(content::IdsKey::Delivery))
        content::StickerBookRepository(id).SilentSetStickerBookComplete();
    // Read after the books were completed, so the payment measured is the one made on the next
    // visit.
    const int had = Gems();
    Return();
    player->game.Picture("delivery_end");
    // The one under way, two that wait, and two that were on the board.
    constexpr int Parcels = 5;
    // Each of the five parcels is worth one or two gems, so the purse grows by 5 to 10.
    EXPECT_GE(Gems(), had + Parcels);
    EXPECT_LE(Gems(), had + 2 * Parcels);
    EXPECT_EQ(deliveries.ReadyToSendCount(), 0);
    const int has = Gems();
    // By now the trip that was under way would have ended, and it must not be paid a second time.
    Return(3600);
    EXPECT_EQ(Gems(), has) << "once";
}

TEST_F(Drops, DeliveriesBeginWithTheLevelAndNotWithTheNextVisit) {
    Preferences::SetInt("player_info_stars", 0);
    Return();
    EXPECT_TRUE(player->game.IsSeen("Open in Level 3"));
    // No Return follows: the van has to open for deliveries while the board is running.
    frame::Service<profile::IPlayerInfoProvider>().AddStars(100);
    EXPECT_TRUE(player->game.WaitFor([&] { return player->game.IsSeen("Send"); }));
    EXPECT_EQ(Deliveries().DeliveryState(), DeliveryState::NotReadyToSend);
    EXPECT_TRUE(Deliveries().IsWantingItems());
    // Spawn itself checks that the parcel is accepted now.
    Get("delivery");
}

TEST_F(Drops, AVanWithoutDeliveriesPromisesNewOnesToBeginnersToo) {
    Preferences::SetInt("player_info_stars", 0);
    // Served before Return, because the next visit reads it. With no deliveries at all, this
    // message takes the place of the one about the level.
    test::ServeSettings(data, R"({"DeliveryConfig": {"_deliveryPresets": []}})");
    Return();
    EXPECT_TRUE(player->game.IsSeen("New Levels Coming Soon"));
}

TEST_F(Drops, TheDoubleModeIsTaughtWhereItIsOffered) {
    namespace Mode = board::DoubleGameModeConstants;
    // Static, so it outlives the player: it is set before the visit that reads it and cleared at
    // the end. The checks in between do not leave the test early, so the clearing is reached.
    Mode::IsOfferedToAll = true;
    Return();
    player->game.Seconds(1.5f);
    player->game.Picture("double_mode_lesson");
    const size_t lay = player->Stickers().size();
    player->game.Tap(player->FirstEmitter().GetNode());
    EXPECT_EQ(player->Stickers().size(), lay) << "only the switch answers";
    player->game.Tap("x1");
    EXPECT_TRUE(Mode::IsDoubleGameModeActive());
    player->game.Seconds(0.5f);
    player->game.Picture("double_mode_board");
    player->game.Tap(player->FirstEmitter().GetNode());
    // With the mode on, the emitter gives a piece one stage up, index 1 instead of 0.
    EXPECT_EQ(player->Stickers().back()->CurrentStageIndex(), 1);
    Mode::IsOfferedToAll = false;
}

TEST_F(Drops, ADoubleModeThatWasBoughtIsForEver) {
    namespace Mode = board::DoubleGameModeConstants;
    Mode::SetDoubleGameModePurchased(true);
    player->game.Seconds(1);
    ASSERT_TRUE(player->Start()) << "the board is built anew";
    player->CloseWindows();
    auto& energy = frame::Service<economy::IEnergyService>();
    const int had = energy.GetEnergy(economy::EnergyType::Base);
    player->game.Tap(player->FirstEmitter().GetNode());
    EXPECT_EQ(player->Stickers().back()->CurrentStageIndex(), 1);
    // One energy is taken even though the piece is of the second stage.
    EXPECT_EQ(energy.GetEnergy(economy::EnergyType::Base), had - 1);
    // Clears the value in memory, so that the check below can pass only if Initialize finds the
    // purchase in what was stored.
    Mode::IsDoubleGameModePurchased = false;
    Mode::Initialize();
    EXPECT_TRUE(Mode::IsDoubleGameModePurchased) << "the account remembers";
}

TEST_F(Drops, ACollectedDeliveryShowsItsBook) {
    const std::string id = "delivery_flowers";
    content::StickerBookRepository book(id);
    for (int i = 1; i < book.StickersCount(); ++i) book.SetStickerOpened(i);
    board::DeliveryGlobalRepository().IncrementReadyToSendCount();
    Return();
    std::vector<Sticker*> last;
    // Gives stages 2, 2 and 0. Merging the first two completes the last sticker and with it the
    // book, and the spare part has to vanish from the board as well.
    for (int i = 0; i < 3; ++i)
        last.push_back(player->Board().SpawnElementFromEmitter(id, 0, "delivery", i < 2 ? 2 : 0));
    player->game.Seconds(3);
    player->game.Picture("delivery_book_stickers");
    Drag(*last[0], *last[1]);
    EXPECT_TRUE(player->Board().Stickers().GetStickers(id).empty());
    player->game.Seconds(1.5f);
    player->game.Picture("delivery_collected");
    EXPECT_EQ(Deliveries().DeliveryState(), DeliveryState::ReadyToPlay);
    EXPECT_EQ(player->Scene().MainButton()->Alpha(), 1) << "there is a book to go to";
    Return();
    EXPECT_EQ(player->Scene().MainButton()->Alpha(), 1) << "on every visit";
    player->game.Seconds(3);
    player->game.Picture("delivery_book");
    std::string opened;
    // Subscribed after Return, on the scene that will receive the tap; with the book finished, a
    // tap on the van leads to it.
    player->Scene().OnGoToStickerBook.SubscribeForever([&](const std::string& went) { opened = went; });
    player->game.Tap(Deliveries().View().GetNode());
    EXPECT_EQ(opened, id);
}

}  // namespace
