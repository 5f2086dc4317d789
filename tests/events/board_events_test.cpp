/*
 * Checks how a story page steps through its sections and lays itself out, how a book is chosen for
 * an event, which stickers count for which run, and which packs go when events are over. The tests
 * of runs play a restart of the game by making a new wrapper from the same row, so whatever is
 * still known afterwards must have been saved. Progress is written through short-lived
 * repositories that share it by book id. An id that the catalogue lacks is treated as a withdrawn
 * book.
 */
#include <gmock/gmock.h>

#include "content/catalogue/level_configs_container.h"
#include "content/packs/memory_free_up.h"
#include "engine/preferences.h"
#include "events/big_book/big_book_event.h"
#include "events/story/story_line_event.h"
#include "frame/time_utils.h"
#include "live/event_kind.h"
#include "live/events_system.h"
#include "support/settings.h"

using testing::Pair;

namespace events {
namespace {

using enum StoryGridSectionType;

// Positions and sizes stay at their defaults, and the text is the same everywhere, so sections
// differ only by type and order.
StoryGrid Page(std::initializer_list<StoryGridSectionType> types) {
    StoryGrid grid;
    for (auto type : types)
        grid.Sections.push_back({.Type = type, .AdditionalData = "A line or two of text."});
    return grid;
}

// Provides a catalogue with the books a, b and c. Wrappers and ChooseByPriority get no catalogue
// as an argument, so it is registered in the global container, which the destructor clears again.
class BoardEventRules : public testing::Test {
  protected:
    BoardEventRules() {
        // Progress is saved by book id and the tests use the same few ids again and again, so each
        // one begins with the preferences closed.
        engine::Preferences::Close();
        auto& catalogue = frame::AllServices::Container().RegisterSingle<content::ILevelConfigsContainer>(
            std::make_unique<content::LevelConfigsContainer>());
        content::LevelsConfiguration configuration;
        for (auto* id : {"a", "b", "c"}) configuration.AdditionalInfos.push_back({.Id = id});
        catalogue.Initialize(configuration);
    }
    ~BoardEventRules() override { frame::AllServices::Container().Clear(); }
};

TEST_F(BoardEventRules, AStoryRestsOnBooksOnly) {
    // The books stand at 1 and 4, and these are the only places where the index may rest before
    // the end.
    StoryLineGridWrapper story(Page({text, stickerbook, text, text, stickerbook, text}), "run");
    EXPECT_EQ(story.CurrentIndexSection(), 1);
    // The pair holds the first and the last section of the current passage: the text at 0 and its
    // book at 1.
    EXPECT_THAT(story.GetUnlocked(), Pair(0, 1));
    story.SetShowedOpenAnimation();
    story.IncrementIndexSection();
    EXPECT_EQ(story.CurrentIndexSection(), 4);
    // Moving on resets the flag, because the new passage has not been shown yet.
    EXPECT_FALSE(story.IsShowedOpenAnimation());
    EXPECT_THAT(story.GetUnlocked(), Pair(2, 4));
    story.IncrementIndexSection();
    // Six sections have the indices 0 to 5, so 6 means that no book is left. The passage is then
    // the text behind the last book, and a further step must stay at 6.
    EXPECT_EQ(story.CurrentIndexSection(), 6) << "past the end";
    EXPECT_THAT(story.GetUnlocked(), Pair(5, 5)) << "the last words";
    story.IncrementIndexSection();
    EXPECT_EQ(story.CurrentIndexSection(), 6);
    EXPECT_EQ(StoryLineGridWrapper(Page({stickerbook}), "other run").CurrentIndexSection(), 0);
}

TEST_F(BoardEventRules, APageWithoutPlacesArrangesItself) {
    StoryGrid page = Page({text, text, stickerbook, text, text, stickerbook, stickerbook, text});
    // Any width below that of the page gives 300 and the full width 150, so a text squeezed in
    // beside a book needs more room than one across the page.
    page.Arrange([](const std::string&, float width) { return width < StoryGrid::Width ? 300.0f : 150.0f; });
    // A position is the upper left corner and y grows upwards, so a box reaches down from it by
    // its height. That is why the lowest edge allowed is -Height().
    auto box = [&](size_t index) {
        const auto& [position, size, type, data] = page.Sections[index];
        return engine::Box{position - engine::Vec2(0, size.y), position + engine::Vec2(size.x, 0)};
    };
    for (size_t i = 0; i < page.Sections.size(); ++i) {
        for (size_t k = 0; k < i; ++k) EXPECT_FALSE(box(i).Overlaps(box(k))) << i << " lies over " << k;
        EXPECT_GE(box(i).min.x, 0);
        EXPECT_LE(box(i).max.x, StoryGrid::Width);
        EXPECT_GE(box(i).min.y, -page.Height());
    }
    EXPECT_EQ(box(3).max.y, box(2).max.y) << "a book is told beside its picture";
    EXPECT_GT(box(3).min.x, box(2).max.x);
    // Text 4 still belongs to the passage of book 2, so the top of book 5 must lie below its lower
    // edge.
    EXPECT_LT(box(5).max.y, box(4).min.y) << "the next one waits for the end of the passage";
}

TEST_F(BoardEventRules, TheBigBookThatWasPlayedLeastIsChosen) {
    BigStickerBookConfig books;
    // The last id has a config but no book in the catalogue.
    for (auto* id : {"a", "b", "c", "unknown"}) books.Infos.push_back({.UniqueId = id, .StickerBookId = id});
    // None has been played, and the first in the list wins a tie.
    EXPECT_EQ(books.ChooseByPriority("a,b,c"), "a");
    // Spaces around an id and empty entries are ignored, and an id without a book is passed over.
    EXPECT_EQ(books.ChooseByPriority(" unknown,,b "), "b");
    EXPECT_EQ(books.ChooseByPriority("unknown"), "unknown") << "a single one is not looked at";
    BigStickerBookRepository("a").SetStickerBookOpened();
    EXPECT_EQ(books.ChooseByPriority("a,b,c"), "b");
    BigStickerBookRepository("b").SilentSetStickerBookComplete();
    BigStickerBookRepository("c").SetStickerBookOpened();
    // b is complete and drops out. a and c have both been opened once, so the order of the list
    // decides again.
    EXPECT_EQ(books.ChooseByPriority("a,b,c"), "a");
    for (auto* id : {"a", "c"}) BigStickerBookRepository(id).SilentSetStickerBookComplete();
    // With all three complete, the choice falls on b, the only one for which SetStickerBookOpened
    // was not called.
    EXPECT_EQ(books.ChooseByPriority("a,b,c"), "b") << "all are finished";
    EXPECT_EQ(books.ChooseByPriority("a,b,c", {"b"}), "a") << "another event plays it";
    // Excluding every candidate would leave no book at all, so the result is the same as without
    // exclusions.
    EXPECT_EQ(books.ChooseByPriority("a,b,c", {"a", "b", "c"}), "b");
}

TEST_F(BoardEventRules, ABigBookKeepsWhatWasWonBeforeItMayStart) {
    test::Settings settings{{"BigStickerBookConfig",
                             R"({"Infos": [{"UniqueId": "a", "StickerBookId": "a", "AvailableCondition": ""},
                                           {"UniqueId": "b", "StickerBookId": "b", "AvailableCondition": ""}]})"}};
    auto row = std::make_shared<live::UniqueEventInfo>();
    row->Id = "run";
    row->UniqueEventId = "a,b";
    row->Start = frame::TimeUtils::NowTime().AddDays(-1);
    row->End = row->CriticalStart = row->Start.AddDays(3);
    row->IsCanStart = false;
    // As each start of the game makes it.
    auto event = [&row] { return std::make_shared<BigStickerBookEventWrapper>(row, [] { return 30; }); };
    // Begin ties the run to book a before the run may start. The wrapper is gone at the end of the
    // statement, so the choice has to be saved.
    event()->Begin("a");
    content::StickerBookRepository("a").SetStickerPasted(0);
    EXPECT_FALSE(event()->TrySetStarted());
    // Without the saved choice the rule of least play would switch to b, and the sticker pasted in
    // a would no longer count.
    EXPECT_EQ(event()->TargetStickerBookId(), "a") << "b was played less often";
    row->IsCanStart = true;
    EXPECT_TRUE(event()->TrySetStarted());
    EXPECT_EQ(event()->TargetStickerBookId(), "a");
    EXPECT_EQ(event()->CalculatePastedStickersCount(), 1);
    event()->SetDuration(3600);
    EXPECT_EQ(event()->CalculatePastedStickersCount(), 0) << "testers begin the run anew";
}

TEST_F(BoardEventRules, AStoryLosesNothingWithAWithdrawnBook) {
    // The first id of the story has no book in the catalogue, and the event must start all the
    // same.
    test::Settings settings{{"StoriesConfig", R"({"_configs": [{"Id": "story", "StoryIds": ["gone", "a", "b"],
                             "BattlePassConfig": {"Levels": [{"CountForOpen": 9}]}}]})"}};
    auto row = std::make_shared<live::UniqueEventInfo>();
    row->Id = "run";
    row->UniqueEventId = "story";
    row->Start = frame::TimeUtils::NowTime().AddDays(-1);
    row->End = row->CriticalStart = row->Start.AddDays(3);
    auto event = [&row] { return std::make_shared<StoryLineEventWrapper>(row, [] { return 30; }); };
    ASSERT_TRUE(event()->TrySetStarted());
    // Only the first Begin of a run reports this, even though the second call comes from a new
    // wrapper.
    EXPECT_TRUE(event()->Begin("a").IsFirstOfEvent);
    EXPECT_FALSE(event()->Begin("a").IsFirstOfEvent) << "each visit would bring new energy";
    content::StickerBookRepository("a").SetStickerPasted(0);
    EXPECT_EQ(event()->CalculatePastedStickersCount(), 1);
    // The new catalogue replaces the old one and holds only b, so a is withdrawn in the middle of
    // the run.
    content::LevelsConfiguration newer;
    newer.AdditionalInfos.push_back({.Id = "b"});
    content::Catalogue().Initialize(newer);
    EXPECT_EQ(event()->TargetStickerBookId(), "b");
    // The sticker was pasted in a, which is gone from the catalogue, and still counts.
    EXPECT_EQ(event()->CalculatePastedStickersCount(), 1);
}

TEST_F(BoardEventRules, AStickerCountsForOneRunOfItsStory) {
    test::Settings settings{{"StoriesConfig", R"({"_configs": [{"Id": "story", "StoryIds": ["a", "b"],
                             "BattlePassConfig": {"Levels": [{"CountForOpen": 3}, {"CountForOpen": 9}]}}]})"}};
    auto row = std::make_shared<live::UniqueEventInfo>();
    row->UniqueEventId = "story";
    // Changes the one shared row and plays a start of the game with it. A run lasts three days:
    // with day 1 it has two days left, with day 5 it ended two days ago.
    auto comeOn = [&row](const std::string& run, int day) {
        row->Id = run;
        row->Start = frame::TimeUtils::NowTime().AddDays(-day);
        row->End = row->CriticalStart = row->Start.AddDays(3);
        auto event = std::make_shared<StoryLineEventWrapper>(row, [] { return 30; });
        event->LateInitialize();
        event->TrySetStarted();
        return event;
    };
    content::StickerBookRepository book("a");
    book.SetStickersCount(10);
    const auto first = comeOn("first", 1);
    first->Begin("a");
    // Three opened stickers are just what the first level asks for, but only one of them gets
    // pasted.
    for (int i = 0; i < 3; ++i) book.SetStickerOpened(i);
    first->StickerFinished();
    book.SetStickerPasted(0);
    EXPECT_EQ(live::BattlePassModel(*comeOn("first", 1)->Pass()).Level(), 0) << "they can still be pasted";
    // Once the run is over, the opened stickers count as well: three reach CountForOpen 3 and give
    // level 1.
    EXPECT_EQ(live::BattlePassModel(*comeOn("first", 5)->Pass()).Level(), 1);

    const auto second = comeOn("second", 1);
    second->Begin("a");
    // Stickers 1 and 2 were opened in the first run and counted there at its end, so pasting them
    // now adds nothing to the second.
    for (int i = 1; i < 3; ++i) book.SetStickerPasted(i);
    EXPECT_EQ(second->CalculatePastedStickersCount(), 0) << "they have counted";
    book.SetStickerOpened(3), book.SetStickerPasted(3);
    EXPECT_EQ(second->CalculatePastedStickersCount(), 1);
}

TEST(PacksOfEvents, AreDeletedWhenNoRunningEventNeedsThem) {
    engine::Preferences::Close();
    // Each config names its own book and background, but all share one skin pack.
    const auto info = [](const std::string& id) {
        return R"({"UniqueId": ")" + id + R"(", "StickerBookId": "book_)" + id +
               R"(", "BackgroundId": "ground_)" + id +
               R"(", "AvailableCondition": "", "BattlePassConfig": {"Levels": [{"CountForOpen": 1}],)" +
               R"("SkinBundle": {"BundleName": "skin"}}})";
    };
    test::Settings settings{{"BigStickerBookConfig", R"({"Infos": [)" + info("now") + "," + info("over") +
                                                         "," + info("shipped") + "]}"}};
    auto& container = frame::AllServices::Container();
    content::LevelsConfiguration books;
    for (const std::string id : {"book_now", "book_over"})
        books.AdditionalInfos.push_back(
            {.Id = id, .BundleName = id + "_pack", .Location = content::TypeLocation::Remote});
    // This book is not marked as remote, so no decision about its pack is expected below.
    books.AdditionalInfos.push_back({.Id = "book_shipped", .BundleName = "shipped_pack"});
    container
        .RegisterSingle<content::ILevelConfigsContainer>(std::make_unique<content::LevelConfigsContainer>())
        .Initialize(books);
    container.RegisterSingle<frame::IUniqueEventsSystem>(std::make_unique<live::UniqueEventsSystem>());
    // The table of kinds is global and is emptied at the end of the test.
    live::EventKinds() = {{live::UniqueEventType::BigStickerBook, BigStickerBookKind()}};

    live::UniqueEventsConfig rows;
    for (const std::string id : {"now", "over"}) {
        auto row = std::make_shared<live::UniqueEventInfo>();
        row->Id = row->UniqueEventId = id;
        // One run has two days left, the other ended six days ago. The third config has no row at
        // all.
        row->Start = frame::TimeUtils::NowTime().AddDays(id == "now" ? -1 : -9);
        row->End = row->CriticalStart = row->Start.AddDays(3);
        rows.Events.push_back(row);
    }
    live::Events().Initialize(rows, [] { return 30; });
    content::BundleDecisions decisions;
    live::DecideEventPacks(decisions);
    // True means that the pack may be deleted. The skin is used by all three configs, and the one
    // running event is enough to keep it. The matcher accepts no further entries, so a decision on
    // shipped_pack would fail.
    EXPECT_THAT(decisions.All(),
                testing::UnorderedElementsAre(Pair("book_now_pack", false), Pair("ground_now", false),
                                              Pair("skin", false), Pair("book_over_pack", true),
                                              Pair("ground_over", true), Pair("ground_shipped", true)));
    live::EventKinds().clear();
}

}  // namespace
}  // namespace events
