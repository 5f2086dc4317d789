/*
 * Tests when the sticker book lesson may start: its template must exist, and either the lesson is
 * not yet learned or the first book is not yet finished.
 */
#include "core/tutorials/hint_service.h"

#include "core/tutorials/tutor_constants.h"
#include "engine/preferences.h"
#include "engine/world.h"

namespace core {
namespace {

TEST_F(World, TheStickerBookLessonIsForThoseWhoStillNeedIt) {
    engine::Preferences::Close();
    content::LevelConfigsContainer catalogue;
    content::LevelsConfiguration configuration;
    configuration.LevelInfos.push_back({.Id = "a"});
    catalogue.Initialize(configuration);
    HintService hints(catalogue);
    EXPECT_FALSE(hints.TryStartStickerBookTutor()) << "there is no lesson yet";

    // An empty template is enough, since only the node made from it matters.
    engine::Stage::DefineTemplate("StickerBookTutor", [](engine::Node&) {});
    EXPECT_TRUE(hints.TryStartStickerBookTutor());
    TutorConstants::SetStickerBookHardTutorComplete();
    EXPECT_TRUE(hints.TryStartStickerBookTutor()) << "the first book is not finished";
    // One node for each of the two successful starts; the refused one left nothing behind.
    EXPECT_EQ(Scene().ChildCount(), 2u);
    // Only now are both reasons gone, the unlearned lesson and the unfinished book.
    catalogue.GetFirstRepository().SilentSetStickerBookComplete();
    EXPECT_FALSE(hints.TryStartStickerBookTutor());
    engine::Preferences::Close();
}

}  // namespace
}  // namespace core
