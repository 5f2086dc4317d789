/*
 * Tests rules that turn stored progress into what the player gets: which books are open and
 * downloaded, how long a hint waits and which lessons count as learned. The books are catalogue
 * entries with nothing but an id, as their order and their stored state alone decide here.
 * Progress is therefore written before the controller is built and asked.
 */
#include <gmock/gmock.h>

#include "core/core_utils.h"
#include "core/ids_controller.h"
#include "core/tutorials/clicker_level_tutor_config.h"
#include "core/tutorials/tutor_constants.h"
#include "engine/preferences.h"
#include "frame/constants.h"
#include "support/settings.h"

using content::StickerBookRepository;
using testing::ElementsAre;

namespace core {
namespace {

class Books : public testing::Test {
  protected:
    // The preferences are closed before the catalogue is set up, so that all six books start as
    // untouched ones.
    Books() {
        engine::Preferences::Close();
        content::LevelsConfiguration configuration;
        for (auto* id : {"a", "b", "c", "d", "e", "f"}) configuration.LevelInfos.push_back({.Id = id});
        catalogue.Initialize(configuration);
    }
    // Reduces the infos to their ids and keeps their order, which the tests compare too.
    std::vector<std::string> NeedToDownload(const BaseIdsController& ids) {
        std::vector<std::string> found;
        for (const auto& info : ids.GetNeedToDownloadInfos()) found.push_back(info->Id);
        return found;
    }
    content::LevelConfigsContainer catalogue;
};

TEST(CoreUtils, AllBooksGetTheSameMechanics) {
    content::LevelsConfiguration configuration{.LevelInfos = {{}, {}}, .StoryInfos = {{}}};
    CoreUtils::SetMechanicsToAll(configuration, {.Depth = 3});
    // Looks at the second main book, since a change that reached only the first entry of a list
    // would go unnoticed otherwise.
    EXPECT_EQ(configuration.LevelInfos[1].EmitterSettings.EmitterMechanics.Depth, 3);
    EXPECT_EQ(configuration.StoryInfos[0].EmitterSettings.EmitterMechanics.Depth, 3);
}

TEST_F(Books, ANewPlayerHasOneOpenBook) {
    BaseIdsController ids(catalogue);
    EXPECT_THAT(ids.ActualIds(), ElementsAre("a", "b", "c", "d", "e", "f"));
    // Six books are known, but with none finished only the first is opened and fetched.
    EXPECT_THAT(NeedToDownload(ids), ElementsAre("a"));
    EXPECT_TRUE(StickerBookRepository("a").IsStickerBookOpened());
    EXPECT_FALSE(StickerBookRepository("b").IsStickerBookOpened());
    EXPECT_EQ(frame::Constants::LastActiveStickerBookId.Value(), "a");
}

TEST_F(Books, LaterTheFirstThreeThatAreNotFinishedAreOpen) {
    // With "a" and "c" finished, b, d, e and f remain; the first three of them are open and "f"
    // has to wait. The silent call leaves the global count alone, so the books' own state is
    // enough to leave the beginner's single book behind.
    for (auto* id : {"a", "c"}) StickerBookRepository(id).SilentSetStickerBookComplete();
    BaseIdsController ids(catalogue);
    EXPECT_THAT(NeedToDownload(ids), ElementsAre("b", "d", "e"));
    EXPECT_TRUE(StickerBookRepository("e").IsStickerBookOpened());
    EXPECT_FALSE(StickerBookRepository("f").IsStickerBookOpened());
    EXPECT_EQ(frame::Constants::LastActiveStickerBookId.Value(), "b");
}

TEST(HintDelays, TheFirstEntryThatReachesTheLevelCounts) {
    // An entry holds the delay and then the last level it is for, and the list is searched in
    // order. Level 2 gets 3 seconds from {3, 5}, although {1, 2} would fit as well but stands
    // later. Level 6 is beyond the first two and gets 8; level 10 is beyond all three and gets
    // none.
    const ClickerLevelTutorData data{.MergeDelayDatas = {{3, 5}, {1, 2}, {8, 9}}};
    for (auto [level, delay] : {std::pair{2, 3.0f}, {5, 3.0f}, {6, 8.0f}})
        EXPECT_EQ(data.TryGetSoftMergeTutorDelay(level), delay) << level;
    EXPECT_FALSE(data.TryGetSoftMergeTutorDelay(10));
    EXPECT_FALSE(data.TryGetSoftClickTutorDelay(1));
}

TEST(TutorFlags, FinishedBooksCountAsLessonsLearned) {
    for (bool startsInBook : {false, true}) {
        // Both rounds expect a player who has learned nothing, so what the first round counted
        // must be gone.
        engine::Preferences::Close();
        test::Settings settings(
            {{"OnboardingConfig", startsInBook ? R"({"IsStartFromStickerBookABEnabled": true})"
                                               : R"({"PastedStickersCountAtStart": 0})"}});
        EXPECT_FALSE(TutorConstants::IsMergeHardTutorComplete());
        EXPECT_FALSE(TutorConstants::IsStickerBookHardTutorComplete());
        EXPECT_FALSE(TutorConstants::IsStickerBookMoveMapTutorComplete());
        // Before any book is finished, the map lesson is offered only to players who don't start
        // inside a book.
        EXPECT_EQ(TutorConstants::CanShowStickerBookMoveMapTutor(), !startsInBook);

        // One finished book stands for the merge and the sticker book lessons, though neither was
        // marked as complete. It also turns the offer of the map lesson round: now those who
        // started inside a book get it.
        frame::Constants::IncrementActualNumberOfLevelsComplete();
        EXPECT_TRUE(TutorConstants::IsMergeHardTutorComplete());
        EXPECT_TRUE(TutorConstants::IsStickerBookHardTutorComplete());
        EXPECT_EQ(TutorConstants::CanShowStickerBookMoveMapTutor(), startsInBook);

        // The map lesson needs two finished books to count as learned, in both ways of starting.
        frame::Constants::IncrementActualNumberOfLevelsComplete();
        EXPECT_TRUE(TutorConstants::IsStickerBookMoveMapTutorComplete());
    }
}

}  // namespace
}  // namespace core
