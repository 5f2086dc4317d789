#include <algorithm>

#include "game/fruit_event.h"
#include "game/fruit_player.h"
#include "game/life_hand.h"
#include "game/life_witness.h"

using namespace engine;

namespace {

using LifeInTheFruitDrop = minigame::FruitEvent;

constexpr const char* Windows[] = {"RevivePopUp", "LosePopUp"};
constexpr const char* Buttons[] = {"FallStickerMerge/bomb", "FallStickerMerge/fruit_drop_shuffle", "an ad"};

/// An unlucky player loses a run every few fruits, also while a booster is at work or is being bought.
TEST_F(LifeInTheFruitDrop, GoesOnAfterLostRunsAdsAndBoosters) {
    const test::Mood mood{"fruits", 10, 0.2f, 60, 8, true, true, {live::UniqueEventType::FallStickersEvent}};
    constexpr int Careless = 1, ActsToARun = 40;
    test::Diary diary;
    test::Witness witness(diary);
    Start();
    diary.begin = diary.clock = Time::DeviceClock();
    test::Hand hand(player->game, diary, witness, mood, Careless);
    const auto hasMetAll = [&diary] {
        const auto isIn = [](const auto& met) {
            return [&met](const char* name) { return met.contains(name); };
        };
        return std::ranges::all_of(Windows, isIn(diary.seen)) &&
               std::ranges::all_of(Buttons, isIn(diary.buttons));
    };
    for (int i = 1; i < 800 && !(i > 200 && hasMetAll()) && diary.errors.empty(); ++i) {
        if (!test::FruitPlayer::Scene()) Start();
        hand.Act();
        const bool isRunning = test::FruitPlayer::Scene() && !Stage::Persistent().Find("TestAd");
        if (i % ActsToARun == 0 && isRunning && !Game().IsLose()) Scene().ForceLose();
    }
    player->game.Picture("life_fruits");
    for (const auto& error : diary.errors) ADD_FAILURE() << error;
    for (const char* window : Windows) EXPECT_TRUE(diary.seen.contains(window)) << window;
    for (const char* button : Buttons) EXPECT_TRUE(diary.buttons.contains(button)) << button;
}

}  // namespace
