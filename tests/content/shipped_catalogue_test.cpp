/*
 * Checks the real content folder instead of made-up data: the level configuration and the packs it
 * names. One test loads the catalogue from it, the other takes each listed book through the same
 * conversion steps and then looks for packs that no list names. Missing pictures and repeated ids
 * show up as logged errors, so both tests compare the error count before and after.
 */
#include <gmock/gmock.h>

#include <fstream>
#include <set>

#include "content/catalogue/level_configs_container.h"
#include "content/catalogue/level_data.h"
#include "engine/game_loop.h"
#include "engine/log.h"
#include "engine/pack.h"
#include "engine/preferences.h"

namespace content {
namespace {

const std::filesystem::path Content = engine::GameLoop::ContentFolder();

LevelsConfiguration Shipped() {
    std::ifstream file(Content / "config/documents/LevelsConfiguration.json");
    return frame::FromJson<LevelsConfiguration>(std::string(std::istreambuf_iterator<char>(file), {}));
}

engine::PackData Pack(const std::string& name) {
    return engine::ReadPack((Content / "LevelBundles" / (name + ".bundle")).string());
}

// Makes sprites that carry nothing but their name, which is enough to find out whether a picture
// that the level data asks for is in the pack.
std::vector<engine::Sprite> Sprites(const engine::PackData& pack) {
    std::vector<engine::Sprite> sprites;
    for (const auto& sprite : pack.sprites)
        sprites.push_back(std::make_shared<engine::SpriteData>(engine::SpriteData{.name = sprite.name}));
    return sprites;
}

TEST(ShippedCatalogue, GoesOnAfterItsLastBook) {
    engine::Preferences::Close();
    const auto shipped = Shipped();
    // The counter runs on through the whole process, so only the difference from this value says
    // something about this test.
    const int errors = engine::log::ErrorCount();
    LevelConfigsContainer catalogue;
    catalogue.Initialize(shipped);
    EXPECT_EQ(engine::log::ErrorCount(), errors) << "an id stands there twice";
    EXPECT_FALSE(catalogue.TryIncreaseLevelConfiguration(catalogue.LevelAlwaysOpenCount()))
        << "too few main books: loops would be appended without end";

    // The groups have to divide the main books without rest: groups of 3 and 4, for example, need
    // exactly seven entries in LevelInfos.
    int grouped = 0;
    for (const auto& group : shipped.GroupInfos) grouped += group.Count;
    EXPECT_EQ(grouped, int(shipped.LevelInfos.size()));
}

TEST(ShippedCatalogue, EveryBookHasSoundPacksAndEveryPackIsListed) {
    // Begins with the names of all pack files; the loop over the books takes out those that are
    // listed, and what is left is examined at the end.
    std::set<std::string> packs;
    for (const auto& file : std::filesystem::directory_iterator(Content / "LevelBundles"))
        packs.insert(file.path().stem().string());

    const auto shipped = Shipped();
    const int errors = engine::log::ErrorCount();
    for (const auto* list : {&shipped.LevelInfos, &shipped.AdditionalInfos, &shipped.FruitMergeInfos,
                             &shipped.DeliveryInfos, &shipped.StoryInfos})
        for (const auto& book : *list) {
            SCOPED_TRACE(book.Id);
            auto pack = Pack(book.BundleName);
            auto level = frame::FromJson<LevelData>(pack.files["LevelData.json"]);
            EXPECT_EQ(level.LevelName, book.LevelName);
            // The pointer is dereferenced below, so a missing background ends the whole test here,
            // not just the check of this book.
            ASSERT_TRUE(level.StickerBookData.BackgroundInfo);
            // Must run before the two picture checks, since it connects the level data with the
            // sprites of the pack.
            DataConverter::FillLevelData(level, Sprites(pack));
            EXPECT_TRUE(level.StickerBookData.BackgroundInfo->Color);
            EXPECT_TRUE(level.StickerBookData.BackgroundInfo->WhiteAndBlackBorder);

            const size_t count = level.StickersMergeData.StickersInitializeData.size();
            EXPECT_EQ(level.StickerBookData.StickerBookStickers.size(), count)
                << "a slot that is never filled";
            const bool isFruit = list == &shipped.FruitMergeInfos;
            // Both limits are inclusive: 8 to 11 stickers for a fruit book, 6 to 24 for the
            // others.
            EXPECT_GE(count, isFruit ? 8 : 6);
            EXPECT_LE(count, isFruit ? 11 : 24);
            if (isFruit) {
                // Rebuilds the level so that its first entry has one stage for each sticker. The
                // count was taken before this call and so still describes the original level.
                DataConverter::RefillLevelDataForFallEvent(level);
                EXPECT_EQ(level.StickersMergeData.StickersInitializeData[0].Stages.size(), count);
            }

            PreviewBundleInfo preview;
            DataConverter::FillPreviewBundleInfo(preview, Sprites(Pack(book.BundleName + "_preview")));
            EXPECT_TRUE(preview.White && preview.Color && preview.Icon);
            // The preview pack stays in the set on purpose. It passes the last check only because
            // it holds no LevelData.json.
            packs.erase(book.BundleName);
        }
    EXPECT_EQ(engine::log::ErrorCount(), errors) << "a picture is missing";
    for (const auto& name : packs)
        EXPECT_EQ(Pack(name).files.count("LevelData.json"), 0) << name << " is in no list";
}

}  // namespace
}  // namespace content
