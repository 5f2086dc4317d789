/*
 * Checks which daily tasks may be offered, given the calendar of events, the level of the player
 * and what is left to do in books and deliveries. Plan fills the event system with rows, and
 * IsOffered asks about one day of March 2025, in which the 3rd is a Monday. The level is read at
 * the time of the question, so a test can change it after planning. Tasks are refused as soon as
 * their target can't surely be reached.
 */
#include "board/board_save.h"
#include "board/deliveries/delivery_config.h"
#include "board/sticker_template.h"
#include "content/catalogue/level_configs_container.h"
#include "events/big_book/big_book_event.h"
#include "events/daily_tasks/daily_task_kinds.h"
#include "events/daily_tasks/daily_tasks_cycle_generator.h"
#include "frame/clock.h"
#include "frame/constants.h"
#include "live/event_kind.h"
#include "live/events_system.h"
#include "support/settings.h"

namespace events {
namespace {

using enum DailyTaskType;

// Registers an empty catalogue and an event system in the global container. The raw pointers
// belong to the container and serve the tests for filling both.
class DailyTaskAvailabilityTest : public frame::ClockTest {
  protected:
    DailyTaskAvailabilityTest() {
        auto& all = frame::AllServices::Container();
        levels = &all.RegisterSingle<content::ILevelConfigsContainer>(
            std::make_unique<content::LevelConfigsContainer>());
        system =
            &all.RegisterSingle<frame::IUniqueEventsSystem>(std::make_unique<live::UniqueEventsSystem>());
    }
    ~DailyTaskAvailabilityTest() override {
        // The function is global, so a level set by one test would otherwise reach the next.
        frame::Constants::PlayerLevel = [] { return 0; };
    }

    static bool IsOffered(DailyTaskType type, int dayOfMarch, int target = 1) {
        const TimeSave day{2025, 3, dayOfMarch};
        // The period runs from midnight to midnight, and the task must be possible in all of it.
        return IsDailyTaskAvailable({1, type, target}, {0, day, day.AddDays(1)});
    }
    /// Events of these types from Wednesday noon to Saturday midnight.
    void Plan(std::initializer_list<live::UniqueEventType> types) {
        live::UniqueEventsConfig config;
        for (auto type : types) {
            auto row = std::make_shared<live::UniqueEventInfo>();
            // The id doubles as the key of the config, which is why the big book in the settings
            // below is named after its event type.
            row->Id = row->UniqueEventId = live::ToText(type);
            row->UniqueEventType = type;
            row->Start = {2025, 3, 5, 12};
            row->CriticalStart = row->End = {2025, 3, 8};
            row->AccessibilityLevel = 4;
            config.Events.push_back(row);
        }
        // Captures the fixture and not the number, so a later change of level takes effect without
        // another Plan.
        system->Initialize(config, [this] { return level; });
    }
    // Well above the AccessibilityLevel of 4 that the planned events ask for.
    int level = 30;

    // Deliveries open at level 3. The last level of the big book asks for 10 stickers, which is
    // the number its tasks can count on.
    test::Settings settings{
        {"DeliveryConfig", R"({"_defaultOpenLevel": 3, "_deliveryPresets": [{"Condition": "true"}]})"},
        {"BigStickerBookConfig", R"({"Infos": [{"UniqueId": "BigStickerBook", "StickerBookId": "safari",
            "AvailableCondition": "", "BattlePassConfig": {"Levels": [{"CountForOpen": 10}]}}]})"}};
    content::ILevelConfigsContainer* levels;
    live::UniqueEventsSystem* system;
};

TEST_F(DailyTaskAvailabilityTest, ARowThatCantBeReadCostsOnlyItsOwnEvent) {
    // A bad row must not spoil the parsing of the whole list, so the config has to exist even
    // then.
    auto load = [this](const std::string& rows) {
        const auto config = frame::TryFromJson<live::UniqueEventsConfig>(R"({"Events": [)" + rows + "]}");
        ASSERT_TRUE(config);
        system->Initialize(*config, [] { return 30; });
    };
    const std::string good = frame::ToJson(live::UniqueEventInfo{
        .Id = "good", .Start = {2025, 3, 5}, .CriticalStart = {2025, 3, 6}, .End = {2025, 3, 8}});
    // Calling Errors() also tells the fixture to expect errors, which would otherwise fail the
    // test at its end.
    const int errors = Errors();
    for (const char* bad :
         {R"({"Id": "bad", "Start": "soon"})", R"({"Id": 5})", R"({"Id": "bad", "EndingDuration": 1e30})"}) {
        SCOPED_TRACE(bad);
        // The brackets make a string of the comma first, as two plain character pointers can't be
        // added.
        load(bad + ("," + good));
        EXPECT_EQ(system->GetAllEvents().size(), 1u);
        EXPECT_TRUE(system->GetEventById("good"));
    }
    EXPECT_GT(Errors(), errors) << "each bad row is reported";
}

TEST_F(DailyTaskAvailabilityTest, EventsMustBeOpenForTheWholeDay) {
    using enum live::UniqueEventType;
    // Both events open on the 5th at noon and close when the 8th begins. So the 5th is not a whole
    // day, the 6th and 7th are, and the 8th is too late.
    Plan({StoryLine, FallStickersEvent});
    struct Case {
        DailyTaskType type;
        int day;
        bool isOffered;
    };
    // Types that belong to other events are refused even on the 6th, while MergeCore needs no
    // event and is offered on the 1st, before any has begun.
    for (const auto& [type, day, isOffered] : std::initializer_list<Case>{{PasteStory, 5, false},
                                                                          {PasteStory, 6, true},
                                                                          {PasteStory, 7, true},
                                                                          {PasteStory, 8, false},
                                                                          {PasteStorySpecial, 6, false},
                                                                          {SpendBlueEnergy, 6, true},
                                                                          {SpendSpecialEnergy, 6, false},
                                                                          {UseHint, 6, true},
                                                                          {PasteBigStickerBook, 6, false},
                                                                          {MergeFruitDropItem, 6, true},
                                                                          {ReachHorseRaceStage, 6, false},
                                                                          {MergeCore, 1, true}})
        EXPECT_EQ(IsOffered(type, day), isOffered) << int(type) << " on " << day;
    EXPECT_FALSE(IsOffered(MergeCore, 6, 0)) << "without a target";
}

TEST_F(DailyTaskAvailabilityTest, NobodyIsAskedForAnEventThatIsClosedToHim) {
    Plan({live::UniqueEventType::StoryLine});
    level = 2;
    EXPECT_FALSE(IsOffered(PasteStory, 7)) << "he only sees a preview";
    // The required level itself is enough.
    level = 4;
    EXPECT_TRUE(IsOffered(PasteStory, 7));
    // One second after the end of the run, which has not been started.
    StartAt({2025, 3, 8, 0, 0, 1});
    EXPECT_FALSE(IsOffered(PasteStory, 7)) << "it can't be started any more";
}

TEST_F(DailyTaskAvailabilityTest, AWeekDealtLateAsksOnlyForWhatIsLeft) {
    Plan({live::UniqueEventType::StoryLine});
    const TimeSave monday{2025, 3, 3};
    // Asks as if the week were dealt out at the given moment, with days counted from 0 for Monday.
    auto isOffered = [&](DailyTaskDefinition task, int day, const TimeSave& now, bool hasLoggedIn = false) {
        return IsDailyTaskAvailable(
            task, DailyTasksCycleGenerator::CreateAvailabilityContext(day, monday, now, hasLoggedIn));
    };
    const DailyTaskDefinition story{1, PasteStory, 5};
    // The story opens on Wednesday, so it is no task for Monday if the week is dealt in time.
    EXPECT_FALSE(isOffered(story, 0, monday));
    EXPECT_TRUE(isOffered(story, 3, monday));
    EXPECT_TRUE(isOffered(story, 0, {2025, 3, 6, 12}))
        << "on Thursday the story can still be pasted for Monday";
    EXPECT_FALSE(isOffered(story, 3, {2025, 3, 9, 12})) << "on Sunday it is over";

    // From Monday on there are seven days to log in, so 7 is the highest target that can be
    // reached.
    EXPECT_TRUE(isOffered({1, LogInDays, 7}, 0, monday));
    // On Saturday two logins are left, today's and Sunday's. If today's has been counted only one
    // remains, and a target of 3 is out of reach in any case.
    EXPECT_TRUE(isOffered({1, LogInDays, 2}, 6, {2025, 3, 8, 12}));
    EXPECT_FALSE(isOffered({1, LogInDays, 2}, 6, {2025, 3, 8, 12}, true)) << "today has counted already";
    EXPECT_FALSE(isOffered({1, LogInDays, 3}, 0, {2025, 3, 8, 12}));
}

TEST_F(DailyTaskAvailabilityTest, NobodyIsAskedForMoreStickersThanTheEventHas) {
    content::LevelsConfiguration books;
    books.AdditionalInfos = {{.Id = "safari"}};
    levels->Initialize(books);
    live::EventKinds() = {{live::UniqueEventType::BigStickerBook, BigStickerBookKind()}};
    StartAt({2025, 3, 6, 12});
    Plan({live::UniqueEventType::BigStickerBook});
    EXPECT_TRUE(IsOffered(PasteBigStickerBook, 6, 10));
    EXPECT_FALSE(IsOffered(PasteBigStickerBook, 6, 11));
    // The cast to a reference throws if the event is not one of a board.
    auto& event = dynamic_cast<BoardEventWrapper&>(*live::Events().GetAllEvents()[0]);
    ASSERT_TRUE(event.TrySetStarted());
    event.Begin("safari");
    content::StickerBookRepository("safari").SetStickerOpened(0);
    content::StickerBookRepository("safari").SetStickerPasted(0);
    // One of the ten is pasted, so nine are left to ask for. Hints are limited by the same number.
    EXPECT_TRUE(IsOffered(PasteBigStickerBook, 6, 9));
    EXPECT_FALSE(IsOffered(PasteBigStickerBook, 6, 10));
    EXPECT_TRUE(IsOffered(UseHint, 6, 9));
    EXPECT_FALSE(IsOffered(UseHint, 6, 10));
    EXPECT_FALSE(IsOffered(UseHint, 7)) << "by tomorrow all may be pasted";

    // Nine stickers take 72 energy. A small one and one of the third stage lie on the board.
    const std::string emitter(board::CustomEmitterId);
    // Saved under the key that the event itself uses for this book, so the check finds these
    // pieces as if the board had been played.
    board::ActiveStickersSaver(event.MapSaveKey("safari"))
        .SaveData({{{.EmitterId = "safari", .StickerIndex = 1}, {"safari", 2, 2}, {emitter, 0, 2}}});
    // Pieces on the board have their energy behind them: 1 for the small one and 4 for the third
    // stage, so 72 - 5 = 67 is left. The piece of the custom emitter takes nothing off.
    EXPECT_TRUE(IsOffered(SpendBlueEnergy, 6, 67));
    EXPECT_FALSE(IsOffered(SpendBlueEnergy, 6, 68));
    live::EventKinds().clear();
}

TEST_F(DailyTaskAvailabilityTest, DeliveriesNeedAPlayerAndBooks) {
    content::LevelsConfiguration books;
    books.DeliveryInfos = {{.Id = "pizza"}, {.Id = "cake"}};
    levels->Initialize(books);
    EXPECT_FALSE(IsOffered(SendDeliveryElement, 6)) << "the player is too new";
    // Level 3 equals _defaultOpenLevel, so the bound is inclusive.
    frame::Constants::PlayerLevel = [] { return 3; };
    EXPECT_TRUE(IsOffered(SendDeliveryElement, 6));
    // Two books are unfinished, so two can be asked for. Once pizza is complete only cake remains,
    // and a target of 2 is refused.
    EXPECT_TRUE(IsOffered(CompleteDeliveryBook, 6, 2));
    content::StickerBookRepository("pizza").SilentSetStickerBookComplete();
    EXPECT_FALSE(IsOffered(CompleteDeliveryBook, 6, 2));
}

}  // namespace
}  // namespace events
