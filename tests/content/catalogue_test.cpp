/*
 * Checks how the catalogue builds its books from a configuration and from what the player has
 * finished. The saved state is in the global engine::Preferences: a test writes finished books and
 * a loop count there, initializes the catalogue and asks it for ids, numbers and group rewards.
 * Groups and side lists must be in the fixture's configuration before Start, which replaces the
 * main books alone. Books finished before Start belong to an earlier session.
 */
#include <gmock/gmock.h>

#include "config/shipped_only.h"
#include "content/catalogue/level_configs_container.h"
#include "engine/log.h"
#include "engine/preferences.h"
#include "frame/constants.h"

namespace content {
namespace {

using testing::ElementsAre;

class Catalogue : public testing::Test {
  protected:
    Catalogue() { engine::Preferences::Close(); }

    static std::vector<LevelInfo> Books(std::initializer_list<const char*> ids) {
        std::vector<LevelInfo> books;
        for (auto* id : ids)
            books.push_back({.Id = id, .LevelName = std::string("Book ") + id, .BundleName = id});
        return books;
    }
    static std::vector<LevelInfo> Books(int count) {
        std::vector<LevelInfo> books;
        for (int i = 1; i <= count; ++i) books.push_back({.Id = std::to_string(i)});
        return books;
    }
    // The loop count must be saved before Initialize reads it. It counts repeats, so 3 makes loop
    // 4 the newest. Each call overwrites it, with 0 by default.
    void Start(std::vector<LevelInfo> mainBooks, int loops = 0) {
        engine::Preferences::SetInt("SavedLoopValue", loops);
        configuration.LevelInfos = std::move(mainBooks);
        catalogue.Initialize(configuration);
    }
    static void Finish(std::initializer_list<std::string> ids) {
        for (const auto& id : ids) StickerBookRepository(id).SilentSetStickerBookComplete();
    }
    static LevelGroupInfo Group(int count, int gems) { return {.Count = count, .Reward = {.Amount = gems}}; }
    /// What the groups pay when this book is finished.
    std::vector<int> Pay(const std::string& finished) {
        // Tests call this before Finish for the same book: its id is enough, it need not be saved
        // as complete. What is returned counts as paid, so a second call gives nothing.
        std::vector<int> gems;
        for (const auto& reward : catalogue.TakeGroupRewards(finished)) gems.push_back(reward.Amount);
        return gems;
    }
    /// What the groups of the first loop still promise.
    std::vector<int> Shown() const {
        // Gives one number for each group, 0 where it has nothing to pay, and takes nothing.
        std::vector<int> gems;
        for (const auto& reward : catalogue.GetGroupRewards(0)) gems.push_back(reward.Amount);
        return gems;
    }

    LevelsConfiguration configuration;
    LevelConfigsContainer catalogue;
};

// Loop n adds " n" to the id, from loop 2 on, and keeps BundleName, so a repeat uses the same
// pack. LoopNames are split at the comma and used in turn: loops 2, 3 and 4 of "a" are Sea, Sky
// and Sea.
TEST_F(Catalogue, LoopsRepeatTheMainBooksUnderNewIdsAndNames) {
    auto books = Books({"a", "b", "c"});
    books[0].LoopNames = "Sea, Sky";
    Start(books);
    EXPECT_THAT(catalogue.GetIds(IdsKey::CoreAll), ElementsAre("a", "b", "c"));
    EXPECT_EQ(catalogue.GetIds(IdsKey::CoreLastLoop), catalogue.GetIds(IdsKey::CoreBaseIds));
    EXPECT_THAT(catalogue.GetNextCoreLoopIds(1), ElementsAre("a 2", "b 2", "c 2"));

    Start(books, 3);
    EXPECT_THAT(catalogue.GetIds(IdsKey::CoreLastLoop), ElementsAre("a 4", "b 4", "c 4"));
    EXPECT_EQ(catalogue.GetInfo("a 2")->LevelName, "Sea");
    EXPECT_EQ(catalogue.GetInfo("a 3")->LevelName, "Sky");
    EXPECT_EQ(catalogue.GetInfo("a 4")->LevelName, "Sea");
    EXPECT_EQ(catalogue.GetInfo("b 2")->LevelName, "Book b 2");
    EXPECT_EQ(catalogue.GetInfo("b 2")->BundleName, "b");
}

// Loops 2 and 3 are finished and disappear at the start, but the numbers still count them: "a 4"
// is 3 * 2 + 1 = 7. FirstRetainedCoreLoop counts the main books as 0, so loop 4 is saved as 3.
TEST_F(Catalogue, FinishedLoopsAreDroppedAndNumbersStay) {
    Finish({"a 2", "b 2", "a 3", "b 3"});
    Start(Books({"a", "b"}), 3);
    EXPECT_THAT(catalogue.GetIds(IdsKey::CoreAll), ElementsAre("a", "b", "a 4", "b 4"));
    EXPECT_EQ(engine::Preferences::GetInt("FirstRetainedCoreLoop"), 3);
    EXPECT_EQ(catalogue.GetAnalyticLevelNumber("b"), 2);
    EXPECT_EQ(catalogue.GetAnalyticLevelNumber("a 4"), 7);
    EXPECT_EQ(catalogue.GetAnalyticLevelNumber("b 4"), 8);

    // The newest loop stays even when it is finished too.
    Finish({"a 4", "b 4"});
    // Start would save a loop count of 0 here; Initialize alone keeps the 3.
    catalogue.Initialize(configuration);
    EXPECT_THAT(catalogue.GetIds(IdsKey::CoreAll), ElementsAre("a", "b", "a 4", "b 4"));
}

// With just the shipped "a", loop 2 looks finished. Dropping it for good would lose "from a server
// 2" once the full list is back, so a start with UseShippedOnly must not save that decision.
TEST_F(Catalogue, ACarefulStartCostsNoLoopThatWasBegun) {
    Finish({"a 2"});
    config::UseShippedOnly = true;
    Start(Books({"a"}), 2);
    config::UseShippedOnly = false;
    Start(Books({"a", "from a server"}), 2);
    EXPECT_TRUE(catalogue.IsContains("from a server 2"));
}

TEST_F(Catalogue, ACarefulStartRepeatsNoBooksForGood) {
    Finish({"a"});
    config::UseShippedOnly = true;
    Start(Books({"a"}));
    EXPECT_TRUE(catalogue.TryIncreaseLevelConfiguration(0));
    EXPECT_TRUE(catalogue.IsContains("a 2")) << "there is something to play";
    config::UseShippedOnly = false;
    // Start would write a loop count of 0 and hide one saved by TryIncreaseLevelConfiguration, so
    // Initialize is called directly.
    configuration.LevelInfos = Books({"a", "from a server"});
    catalogue.Initialize(configuration);
    EXPECT_FALSE(catalogue.IsContains("a 2"));
}

// The list stays bounded though no book is finished, and numbers don't depend on how many loops
// are held. Older unfinished loops don't hold back the next one: finishing the newest is enough.
TEST_F(Catalogue, LoopsGoOnForEver) {
    Start(Books({"a"}), 5000);
    EXPECT_EQ(catalogue.GetIds(IdsKey::CoreLastLoop).front(), "a 5001");
    EXPECT_EQ(catalogue.GetAnalyticLevelNumber("a 5001"), 5001);
    EXPECT_LT(catalogue.GetIds(IdsKey::CoreAll).size(), 1000u) << "nobody has so many unfinished books";
    Finish({"a 5001"});
    EXPECT_TRUE(catalogue.TryIncreaseLevelConfiguration(0));
    EXPECT_EQ(catalogue.GetIds(IdsKey::CoreLastLoop).front(), "a 5002");
}

// The argument is how many books of the newest loop may still be unfinished. After six of ten, 4
// are left and a limit of 3 refuses; after the seventh, 3 are left, which satisfies 3 but not 0.
// The new loop brings ten unfinished books, so the last call refuses again.
TEST_F(Catalogue, TheNextLoopComesWhenTheNewestIsNearlyFinished) {
    Start(Books(10));
    Finish({"1", "2", "3", "4", "5", "6"});
    EXPECT_FALSE(catalogue.TryIncreaseLevelConfiguration(3));
    Finish({"7"});
    EXPECT_FALSE(catalogue.TryIncreaseLevelConfiguration(0));
    EXPECT_TRUE(catalogue.TryIncreaseLevelConfiguration(3));
    EXPECT_EQ(catalogue.GetIds(IdsKey::CoreAll).size(), 20);
    EXPECT_EQ(catalogue.GetIds(IdsKey::CoreLastLoop).front(), "1 2");
    EXPECT_EQ(catalogue.GetAnalyticLevelNumber("10 2"), 20);
    EXPECT_FALSE(catalogue.TryIncreaseLevelConfiguration(3));

    Start({});
    EXPECT_FALSE(catalogue.TryIncreaseLevelConfiguration(3)) << "an empty catalogue has nothing to repeat";
}

// Main books are numbered from 1, deliveries from 10000, fruit books from 20000 and additional
// ones from 40000. "same" keeps its delivery number although the stories list it too.
TEST_F(Catalogue, BooksAreFoundByIdAndPosition) {
    configuration.DeliveryInfos = Books({"same", "truck"});
    configuration.StoryInfos = Books({"same"});
    configuration.AdditionalInfos = Books({"castle"});
    configuration.FruitMergeInfos = Books({"fruits"});
    int errors = engine::log::ErrorCount();
    Start(Books({"a", "b"}));
    EXPECT_EQ(engine::log::ErrorCount(), errors + 1) << "one id stands in two lists";

    EXPECT_EQ(catalogue.GetAnalyticLevelNumber("castle"), 40000);
    EXPECT_EQ(catalogue.GetAnalyticLevelNumber("fruits"), 20000);
    EXPECT_EQ(catalogue.GetAnalyticLevelNumber("same"), 10000);
    EXPECT_EQ(catalogue.GetAnalyticLevelNumber("truck"), 10001);
    EXPECT_EQ(catalogue.GetAnalyticLevelNumber("nowhere"), 5);
    EXPECT_EQ(catalogue.GetId(1), "b");
    EXPECT_EQ(catalogue.GetId(99), "truck");
    EXPECT_EQ(catalogue.GetId(-1), "truck");
    EXPECT_EQ(catalogue.GetFirstRepository().Id(), "a");
    EXPECT_FALSE(catalogue.IsContains(""));
    EXPECT_EQ(catalogue.GetInfo("nowhere"), nullptr);
}

// Groups take books in order until none are left: 4, then the remaining 2, so the second group
// shrinks and the third disappears.
TEST_F(Catalogue, AGroupPaysForItsLastBookInEveryLoop) {
    configuration.GroupInfos = {Group(4, 10), Group(4, 20), Group(1, 30)};
    Start(Books(6), 1);
    ASSERT_EQ(catalogue.GroupInfos().size(), 2);
    EXPECT_EQ(catalogue.GroupInfos()[1].Count, 2);

    EXPECT_THAT(Pay("5"), ElementsAre());
    // With 6 saved, naming 5 completes the group. Loop 2 has its own account, so "5 2" and "6 2"
    // earn the 20 again.
    Finish({"6", "5 2"});
    EXPECT_THAT(Pay("5"), ElementsAre(20));
    EXPECT_THAT(Pay("5"), ElementsAre()) << "only once";
    EXPECT_THAT(Pay("1 2"), ElementsAre());
    EXPECT_THAT(Pay("6 2"), ElementsAre(20));
}

// A book put in front changes the groups from 1-2-3 and 4-5-6 to new-1-2, 3-4-5 and 6. The 10
// counts as paid, because 1 to 3 were complete at the first start. The 20 is still owed and moves
// to the first unfinished group.
TEST_F(Catalogue, ANewBookMakesNoGroupPayTwiceOrNever) {
    configuration.GroupInfos = {Group(3, 10), Group(3, 20)};
    // An older version has paid for them.
    Finish({"1", "2", "3"});
    Start(Books(6));
    EXPECT_THAT(Pay("4"), ElementsAre());
    Finish({"4", "5"});

    Start(Books({"new", "1", "2", "3", "4", "5", "6"}));
    EXPECT_THAT(Shown(), ElementsAre(20, 0, 0)) << "3, 4 and 5 are complete";
    EXPECT_EQ(catalogue.GroupInfos().back().Count, 1) << "no group has room for the last book";
    EXPECT_THAT(Pay("new"), ElementsAre(20));
    Finish({"new"});
    EXPECT_THAT(Pay("6"), ElementsAre());
}

// There was no start with the old list, so past payments follow from the finished books: four of
// them fill one group of three, which settles the 10. The group new-1-2 therefore shows 0 though
// it is unfinished.
TEST_F(Catalogue, WhatAnOlderVersionHasPaidIsKnownThoughNewBooksComeWithThisOne) {
    configuration.GroupInfos = {Group(3, 10), Group(3, 20), Group(1, 30)};
    Finish({"1", "2", "3", "4"});
    Start(Books({"new", "1", "2", "3", "4", "5", "6"}));
    EXPECT_THAT(Shown(), ElementsAre(0, 20, 30));
    EXPECT_THAT(Pay("new"), ElementsAre());
    Finish({"new"});
    EXPECT_THAT(Pay("5"), ElementsAre(20));
    Finish({"5"});
    EXPECT_THAT(Pay("6"), ElementsAre(30));
}

// The groups become new-newer, 1-2 and 3-4. The 10 was taken with book 2, so 20 and 30 go in order
// to the two unfinished groups.
TEST_F(Catalogue, ANewGroupMakesNoOtherPayTwiceOrNever) {
    configuration.GroupInfos = {Group(2, 10), Group(2, 20)};
    Start(Books(4));
    Finish({"1"});
    EXPECT_THAT(Pay("2"), ElementsAre(10));
    Finish({"2"});

    configuration.GroupInfos = {Group(2, 10), Group(2, 20), Group(2, 30)};
    Start(Books({"new", "newer", "1", "2", "3", "4"}));
    EXPECT_THAT(Shown(), ElementsAre(20, 0, 30));
    Finish({"3"});
    EXPECT_THAT(Pay("4"), ElementsAre(30));
    Finish({"4", "new"});
    EXPECT_THAT(Shown(), ElementsAre(20, 0, 0));
    EXPECT_THAT(Pay("newer"), ElementsAre(20));
}

// A payment must not shift what the other groups show, and neither must the group without a
// reward, which pays an empty list instead of a zero.
TEST_F(Catalogue, AGroupPaysWhatItShowsInWhateverOrderTheyAreFinished) {
    configuration.GroupInfos = {Group(2, 10), Group(2, 0), Group(2, 20), Group(2, 30)};
    Start(Books(8));
    Finish({"1", "3", "5"});
    EXPECT_THAT(Shown(), ElementsAre(10, 0, 20, 30));
    EXPECT_THAT(Pay("6"), ElementsAre(20));
    Finish({"6"});
    EXPECT_THAT(Pay("4"), ElementsAre()) << "this group has no reward";
    Finish({"4"});
    EXPECT_THAT(Shown(), ElementsAre(10, 0, 0, 30));
    EXPECT_THAT(Pay("2"), ElementsAre(10));
}

// The results agree with the position less the default LevelAlwaysOpenCount of 3, less the
// finished books, but at least 1: 5 - 3 = 2, then 6 - 3 - 1 = 2.
TEST_F(Catalogue, BooksOpenAfterEnoughEarlierOnes) {
    Start(Books(6));
    EXPECT_EQ(catalogue.CalculateNeedLevelsCompleteToOpenLevel("2"), 1);
    EXPECT_EQ(catalogue.CalculateNeedLevelsCompleteToOpenLevel("5"), 2);
    Finish({"1"});
    EXPECT_EQ(catalogue.CalculateNeedLevelsCompleteToOpenLevel("6"), 2);
}

TEST_F(Catalogue, ConfigurationReadsWithItsDefaults) {
    auto read = frame::FromJson<LevelsConfiguration>(R"({"LevelInfos": [{"Id": "7", "BundleName": "farm",
        "BundleVersion": 4294967295, "Location": 1, "EmitterSettings": {"CountInSubCycle": 5},
        "RewardsForComplete": [{"Type": 12, "Amount": 1, "Id": "wooden"}]}]})");
    ASSERT_EQ(read.LevelInfos.size(), 1);
    const auto& book = read.LevelInfos[0];
    EXPECT_EQ(read.LevelAlwaysOpenCount, 3);
    EXPECT_EQ(book.BundleVersion, 4294967295);
    EXPECT_EQ(book.Location, TypeLocation::Remote);
    EXPECT_EQ(book.EmitterSettings.CountInSubCycle, 5);
    EXPECT_EQ(book.EmitterSettings.CooldownBetweenCycles, 600);
    EXPECT_EQ(book.RewardsForComplete[0].Type, economy::IAPPayoutType::chest);
}

TEST_F(Catalogue, ABookWithoutANameIsRefused) {
    // The second record has no Id, and that fails the whole document although the first is good.
    // Doubled braces are literal for fmt; the single pair takes the list's name.
    for (const char* list :
         {"LevelInfos", "AdditionalInfos", "FruitMergeInfos", "DeliveryInfos", "StoryInfos"})
        EXPECT_FALSE(frame::TryFromJson<LevelsConfiguration>(
            fmt::format(R"({{"{}": [{{"Id": "farm"}}, {{}}]}})", list)))
            << list;
}

}  // namespace
}  // namespace content
