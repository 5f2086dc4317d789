#include <gtest/gtest.h>

#include <cmath>

#include "economy/currency/currency_storage.h"
#include "frame/popups/pop_up_service.h"
#include "frame/time_utils.h"
#include "game/player.h"
#include "minigame/box_wrapper.h"
#include "minigame/fall_event_game_pop_up.h"
#include "minigame/fall_sticker_merge_entry_point.h"
#include "minigame/fall_stickers_input_handler.h"
#include "minigame/pop_ups/buy_booster_pop_up.h"
#include "minigame/pop_ups/revive_pop_up.h"
#include "minigame/pop_ups/your_score_pop_up.h"
#include "minigame/sticker_engine.h"

using namespace engine;
using namespace minigame;

namespace {

/// A player of the main game who goes over to the fruit event.
class FruitEvent : public testing::Test {
  protected:
    void Start() {
        player.reset();
        player.emplace(data);
        ASSERT_TRUE(player->Start());
        auto row = std::make_shared<live::UniqueEventInfo>();
        row->Id = "run_1";
        row->UniqueEventId = "fruit_basket";
        row->UniqueEventType = live::UniqueEventType::FallStickersEvent;
        const auto now = frame::TimeUtils::NowTime();
        row->Start = now.AddSeconds(-60);
        row->CriticalStart = row->End = now.AddSeconds(86400);
        event = std::make_shared<FallStickersEventWrapper>(row, [] { return 99; });
        event->TrySetStarted();
        event->FetchEventSkin();
        ASSERT_TRUE(event->TryStartEvent());
        ASSERT_TRUE(player->game.WaitFor([this] {
            auto* scene = Stage::Scene().GetInChildren<FallStickerMergeEntryPoint>();
            return scene && scene->GetNode().Find("Engine") && Game().Hand().PickedObject();
        }));
        player->game.Seconds(1);
    }
    FallStickerMergeEntryPoint& Scene() {
        return *Stage::Scene().GetInChildren<FallStickerMergeEntryPoint>();
    }
    StickerEnginFallStickersEvent& Game() { return Scene().Engine(); }
    void DropAt(float x) {
        ASSERT_TRUE(player->game.WaitFor([this] { return Game().Hand().IsReadyToDrop(); }, 2));
        player->game.TapAt(View::WorldToScreen(Game().Box().Arena().ToWorld({x, 0})));
    }
    template <class T>
    T& PopUp() {
        return *Scene().GetNode().GetInChildren<T>();
    }

    test::TemporaryFolder data;
    std::optional<test::Player> player;
    std::shared_ptr<FallStickersEventWrapper> event;
};

}  // namespace

TEST_F(FruitEvent, IsPlayedLostRevivedAndBegunAnew) {
    Start();
    player->game.Picture("fruit_start");
    for (int i = 0; i < 30; ++i) DropAt(std::sin(float(i) * 2.1f) * 2.3f);
    player->game.Seconds(1);
    player->game.Picture("fruit_play");
    Scene().ForceLose();
    player->game.Seconds(0.7f);
    player->game.Picture("fruit_revive");

    auto& gems = frame::Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::Hard);
    const int had = gems.CurrencyCount();
    ASSERT_TRUE(player->game.Tap("<sprite=hard_curr> 50"));
    EXPECT_EQ(gems.CurrencyCount(), had - 50);
    player->game.Seconds(2);
    EXPECT_FALSE(PopUp<RevivePopUp>().IsOpen() || Game().IsLose());
    DropAt(0);
    player->game.Seconds(1);

    const int score = ScoreWrapper().CurrentValue();
    Scene().ForceLose();
    player->game.Seconds(0.7f);
    ASSERT_TRUE(PopUp<YourScorePopUp>().IsOpen()) << "one revive a run";
    EXPECT_TRUE(player->game.IsSeen("New record!"));
    player->game.Picture("fruit_score");
    ASSERT_TRUE(player->game.Tap("Try again"));
    player->game.Seconds(0.7f);
    player->game.Picture("fruit_lose");
    ASSERT_TRUE(player->game.Tap("Start again"));
    player->game.Seconds(2);
    EXPECT_TRUE(Game().Fruits().empty());
    EXPECT_TRUE(Game().Hand().IsReadyToDrop());
    EXPECT_EQ(ScoreWrapper().CurrentValue(), 0);
    EXPECT_EQ(ScoreWrapper().PreviousMaxValue(), score);

    Scene().ForceLose();
    player->game.Seconds(0.7f);
    EXPECT_TRUE(PopUp<RevivePopUp>().IsOpen()) << "the next run has its own revive";
}
