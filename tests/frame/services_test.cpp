#include "engine/preferences.h"
#include "engine/world.h"
#include "frame/constants.h"
#include "frame/global_actions_service.h"
#include "frame/safe_routine_runner.h"
#include "frame/tickable_service.h"

namespace frame {
namespace {

using testing::ElementsAre;

TEST(Services, AreKeptOncePerInterface) {
    AllServices all;
    auto& first = all.RegisterSingle<ITickableService>(std::make_unique<TickableService>());
    EXPECT_THROW(all.RegisterSingle<ITickableService>(std::make_unique<TickableService>()), std::logic_error);
    ITickableService* tickable = nullptr;
    GlobalActionsService present, *missing = &present;
    all.Get(missing).Get(tickable);
    EXPECT_EQ(missing, nullptr);
    EXPECT_EQ(tickable, &first);
    EXPECT_THAT(all.Ticking(), ElementsAre(&first));
}

TEST(Services, ListenersMayLeaveDuringTheirTick) {
    struct Listener : ITick {
        void Tick() override {
            ++ticks;
            service->UnregisterTickListener(*leaves);
        }
        TickableService* service;
        Listener* leaves;
        int ticks = 0;
    };
    TickableService service;
    Listener one, two, three;
    for (auto* listener : {&one, &two, &three}) {
        listener->service = &service;
        service.RegisterTickListener(*listener);
        service.RegisterTickListener(*listener);
    }
    one.leaves = &one, two.leaves = &three, three.leaves = &three;
    service.Tick();
    service.Tick();
    EXPECT_THAT((std::vector{one.ticks, two.ticks, three.ticks}), ElementsAre(1, 2, 0));
}

TEST(GlobalActions, RaiseTheGeneralEventBeforeTheSpecificOne) {
    GlobalActionsService actions;
    std::vector<std::string> story;
    actions.StoryMerged.SubscribeForever([&] { story.push_back("story merged"); });
    actions.Merged.SubscribeForever([&] { story.push_back("merged"); });
    actions.StickerCollected.SubscribeForever([&] { story.push_back("collected"); });
    actions.HorseRaceStageReached.SubscribeForever(
        [&](int stage) { story.push_back(std::to_string(stage)); });
    actions.MergeStory();
    actions.CollectSticker();
    actions.ReachHorseRaceStage(3);
    EXPECT_THAT(story, ElementsAre("merged", "story merged", "collected", "3"));
}

TEST(Constants, CountCompletedBooksBeforeTellingOfThem) {
    engine::Preferences::Close();
    std::vector<int> counts;
    auto connection = Constants::OnLevelsCompleteCount().Subscribe([&](int count) {
        counts = {count, engine::Preferences::GetInt("ActualLevelIndex")};
    });
    EXPECT_EQ(Constants::LastActiveLevelType.Value(), LevelTypes::Merge);
    Constants::IncrementActualNumberOfLevelsComplete();
    EXPECT_THAT(counts, ElementsAre(1, 1));
    Constants::LastActiveLevelType = LevelTypes::LiveOps;
    EXPECT_EQ(engine::Preferences::GetInt("LastActiveLevelType"), 4);
}

class Runner : public engine::Component {};

engine::Routine FailAtTheThirdStep(std::vector<std::string>* story) {
    for (int step = 1; step < 3; ++step) {
        story->push_back("step");
        co_await engine::NextFrame();
    }
    throw std::runtime_error("on purpose");
}

using SafeRoutines = World;

TEST_F(SafeRoutines, RunOneAtATimeAndSurviveFailures) {
    SafeRoutineRunner runner(Scene().AddChild("runner").Add<Runner>());
    auto begin = [&] { runner.Run([this] { return FailAtTheThirdStep(&story); }); };
    begin();
    begin();
    EXPECT_THAT(story, ElementsAre("step"));
    EXPECT_FALSE(runner.HadError());
    Frames(3);
    EXPECT_THAT(story, ElementsAre("step", "step"));
    EXPECT_FALSE(runner.IsRunning());
    EXPECT_TRUE(runner.HadError());
    EXPECT_EQ(Errors(), 1);

    runner.Run([]() -> engine::Routine { throw std::runtime_error("no routine"); });
    EXPECT_FALSE(runner.IsRunning());
    EXPECT_TRUE(runner.HadError());
    begin();
    EXPECT_TRUE(runner.IsRunning());
    runner.Stop();
    EXPECT_FALSE(runner.HadError());
}

}  // namespace
}  // namespace frame
