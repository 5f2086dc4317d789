#include <gtest/gtest.h>

#include <fstream>
#include <nlohmann/json.hpp>

#include "book/hint_button.h"
#include "content/catalogue/level_configs_container.h"
#include "economy/paying.h"
#include "events/daily_tasks/daily_tasks_event.h"
#include "events/daily_tasks/daily_tasks_pop_up.h"
#include "events/event_board/event_board_scene.h"
#include "events/flowers/flowers_event.h"
#include "events/progress_road/progress_road_event.h"
#include "events/progress_road/progress_road_view.h"
#include "events/story/story_line_event.h"
#include "frame/popups/pop_up_service.h"
#include "game/paster.h"
#include "minigame/fall_sticker_merge_entry_point.h"
#include "minigame/fall_stickers_event.h"
#include "platform/local_ads.h"

using namespace events;
using frame::TimeSave;

namespace {

/// Somebody who has played for a while and comes back on a day of the test's choice.
class WeeklyGoals : public testing::Test {
  protected:
    void Start(const TimeSave& day) {
        player.reset();
        player.emplace(data);
        engine::Time::ShiftDeviceClock(int64_t(day.Date()) - engine::Time::DeviceClock());
        frame::SavedIntWrapper("player_info_stars") = 100;
        ASSERT_TRUE(player->Start());
        platform::LocalAds::Screen.Show = [](const auto& ad) { ad.Ended(platform::LocalAds::End::Watched); };
    }
    template <class T>
    std::shared_ptr<T> Running() {
        for (auto& event : live::Events().GetEvents<T>())
            if (event->State() != live::UniqueEventState::NotAvailable) return event;
        return nullptr;
    }
    /// One of each on Monday, whatever runs.
    void Offer(const std::vector<DailyTaskType>& kinds) {
        DailyTasksConfiguration configuration{
            .Id = 1, .ForceAllTasksAvailable = true, .TasksCountPerDay = 20};
        auto& difficulty = configuration.Difficulties.emplace_back();
        difficulty.Days.resize(7);
        for (auto kind : kinds)
            difficulty.Days[0].Tasks.push_back(
                {int(kind) + 1, kind, 1, 10, {economy::IAPPayoutType::energy, 1}});
        const nlohmann::json server{
            {"DailyTasksConfig", frame::ToJson(DailyTasksConfig{600, {configuration}})},
            {"BoostersConfig", R"({"IsBoostersActiveInCore": "true", "IsHintActiveInCore": true})"}};
        std::ofstream(data.Path() / "settings.json") << server;
        std::ofstream(data.Path() / "platform.json")
            << nlohmann::json{{"Server", {{"Address", data.Path().string() + "/"}}}};
    }
    bool IsDone(DailyTaskType kind) {
        return Running<DailyTasksEventWrapper>()->Tasks()->GetViewModel(int(kind) + 1)->IsCompleted();
    }

    test::TemporaryFolder data;
    std::optional<test::Paster> player;
};

TEST_F(WeeklyGoals, DailyTasksAreCountedByPlaying) {
    using enum DailyTaskType;
    const std::vector kinds{LogInDays,       MergeCore, CollectCoreSticker,
                            SpendBaseEnergy, SpendGems, WatchRewardedVideo};
    Offer(kinds);
    Start({2026, 12, 17, 12});
    ASSERT_TRUE(player->CloseWindows<DailyTasksPopUp>()) << "it shows itself now and then";
    player->game.Seconds(1);
    player->game.Picture("goals_daily_tasks");
    player->CloseWindows();
    auto tasks = Running<DailyTasksEventWrapper>()->Tasks();
    auto isDone = [&](DailyTaskType kind) { return IsDone(kind); };
    EXPECT_TRUE(isDone(LogInDays));

    player->Settle();
    EXPECT_FALSE(isDone(MergeCore));
    player->Merge();
    player->game.Seconds(1);
    EXPECT_TRUE(isDone(MergeCore));
    player->MergeAll();
    EXPECT_TRUE(isDone(CollectCoreSticker));
    player->CloseWindows(2);
    player->game.Tap(player->FirstEmitter().GetNode());
    player->game.Seconds(1);
    EXPECT_TRUE(isDone(SpendBaseEnergy));
    EXPECT_TRUE(economy::PayGems(1, "test"));
    EXPECT_TRUE(isDone(SpendGems));
    economy::WatchAd(config::AdRewardPlacement::not_enough_energy, {}, [] {});
    EXPECT_TRUE(player->game.WaitFor([&] { return isDone(WatchRewardedVideo); }));
    player->game.Picture("goals_toast");
    EXPECT_EQ(tasks->GetClaimableRewardsCount(), int(kinds.size()));
}

TEST_F(WeeklyGoals, DailyTasksAreCountedInOtherScenesToo) {
    using enum DailyTaskType;
    Offer({CompleteClassicStickerBook, UseHint, MergeFruitDropItem, ReachFruitDropScore});
    Start({2026, 12, 18, 12});
    player->CloseWindows();
    auto book = frame::Service<content::ILevelConfigsContainer>().GetFirstRepository();
    for (int i = 0; i < book.StickersCount(); ++i) book.SetStickerOpened(i);
    player->Scene().OnGoToStickerBook.Raise(book.Id());
    ASSERT_TRUE(player->WaitForBook());
    player->game.Seconds(2);
    player->game.Tap(player->Book()->GetNode().GetInChildren<book::HintButton>()->GetNode());
    EXPECT_TRUE(IsDone(UseHint));
    player->game.Seconds(1);
    for (int i = 0; i < book.StickersCount() + 2 && !book.IsStickerBookComplete(); ++i) {
        player->Paste();
        player->game.Seconds(0.4f);
    }
    ASSERT_TRUE(player->WatchFinale());
    EXPECT_TRUE(IsDone(CompleteClassicStickerBook));

    auto fruits = Running<minigame::FallStickersEventWrapper>();
    ASSERT_TRUE(fruits);
    fruits->TrySetStarted();
    fruits->FetchEventSkin();
    ASSERT_TRUE(fruits->TryStartEvent());
    auto box = [] { return engine::Stage::Scene().GetInChildren<minigame::FallStickerMergeEntryPoint>(); };
    ASSERT_TRUE(player->game.WaitFor([&] { return box() && box()->GetNode().Find("Engine"); }));
    player->game.Seconds(2);
    for (int i = 0; i < 40 && !IsDone(MergeFruitDropItem); ++i) {
        player->game.TapAt({540, 1100});
        player->game.Seconds(1);
    }
    EXPECT_TRUE(IsDone(MergeFruitDropItem));
    EXPECT_TRUE(IsDone(ReachFruitDropScore));
}

TEST_F(WeeklyGoals, DailyTasksAreCountedInAStory) {
    using enum DailyTaskType;
    Offer({SpendBlueEnergy, PasteStory});
    Start({2026, 12, 24, 12});
    player->CloseWindows();
    auto story = Running<StoryLineEventWrapper>();
    ASSERT_TRUE(story && story->TryStartEvent());
    player->game.Seconds(10);
    player->game.Tap("Play");
    auto board = [] { return engine::Stage::Scene().GetInChildren<EventBoardScene>(); };
    ASSERT_TRUE(
        player->game.WaitFor([&] { return board() && board()->GetNode().Find("Interface/OpenBattlePass"); }));
    player->CloseWindows(10);
    const std::string id = story->TargetStickerBookId();
    player->game.Tap(board()->Emitters().Find(id)->GetNode());
    player->game.Seconds(1);
    EXPECT_TRUE(IsDone(SpendBlueEnergy));

    content::StickerBookRepository book(id);
    for (int i = 0; i < book.StickersCount(); ++i) book.SetStickerOpened(i);
    frame::SavedIntWrapper("sticker_book_hint_tutor_end") = 1;
    player->game.Tap("Stick it!");
    ASSERT_TRUE(player->WaitForBook());
    for (int i = 0; i < 10 && !IsDone(PasteStory); ++i) {
        player->game.Seconds(0.5f);
        player->Paste();
    }
    EXPECT_TRUE(IsDone(PasteStory));
}

TEST_F(WeeklyGoals, BooksFinishedMeanwhileMoveOnTheRoad) {
    Start({2026, 12, 30, 12});
    auto road = Running<ProgressRoadEventWrapper>();
    ASSERT_TRUE(road && road->Road());
    player->CloseWindows();
    content::StickerBookRepository(road->Road()->GetCell(0).StickerBookId).SilentSetStickerBookComplete();
    Start({2026, 12, 30, 13});
    road = Running<ProgressRoadEventWrapper>();
    EXPECT_EQ(road->Road()->MiniPresentedCount(), 0);
    for (int i = 0; i < 3 && road->Road()->MiniPresentedCount() == 0; ++i) player->CloseWindows();
    EXPECT_EQ(road->Road()->MiniPresentedCount(), 1);
    player->CloseWindows();
    player->game.Picture("goals_board");
    ASSERT_TRUE(road->ShowProgressRoad(true));
    player->game.Seconds(4);
    player->game.Picture("goals_road");

    Start({2027, 1, 3, 12});
    EXPECT_TRUE(player->CloseWindows<ProgressRoadFailPopUp>())
        << "the time was over while the player was away";
    EXPECT_FALSE(Running<ProgressRoadEventWrapper>());
}

TEST_F(WeeklyGoals, FlowersGrowOnTheBoard) {
    Start({2026, 12, 25, 12});
    auto flowers = Running<FlowersEventWrapper>();
    ASSERT_TRUE(flowers);
    player->CloseWindows();
    player->Settle();
    for (int i = 0; i < 40 && flowers->PassModel().Level() == 0; ++i)
        player->Board().Events.OnCollect.Raise(*player->Stickers().front());
    EXPECT_GT(flowers->PassModel().Level(), 0);
    player->game.Seconds(3);
    player->CloseWindows();
    player->game.Picture("goals_flowers");
    ASSERT_TRUE(player->game.Tap(flowers->CalculateProgress().Text()));
    player->game.Seconds(2);
    player->game.Picture("goals_flowers_pass");
    EXPECT_TRUE(player->game.IsSeen(flowers->PassModel().Config().Name));
}

}  // namespace
