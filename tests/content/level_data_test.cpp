/*
 * Checks how DataConverter binds a pack's pictures to a book's records by name, scales sticker
 * sizes, turns a fruit book into a single sticker and fills a preview. Pictures and Book make the
 * input, and NameOf and Names turn bound pictures back into text, with an empty string for a
 * missing one.
 */
#include "content/catalogue/level_data.h"

#include <gmock/gmock.h>

#include "engine/log.h"

namespace content {
namespace {

using engine::Sprite;

std::vector<Sprite> Pictures(std::initializer_list<const char*> names) {
    std::vector<Sprite> sprites;
    for (auto* name : names)
        sprites.push_back(std::make_shared<engine::SpriteData>(engine::SpriteData{.name = name}));
    return sprites;
}

std::string NameOf(const Sprite& sprite) {
    return sprite ? sprite->name : "";
}

std::vector<std::string> Names(const std::vector<Sprite>& sprites) {
    std::vector<std::string> names;
    for (const auto& sprite : sprites) names.push_back(NameOf(sprite));
    return names;
}

// The number of slots is independent of the ids, so a test can have stickers without a slot or
// slots without a sticker. The background must exist for its pictures to have a place.
LevelData Book(std::initializer_list<const char*> ids, size_t slots) {
    LevelData level{.LevelName = "Farm"};
    for (auto* id : ids) level.StickersMergeData.StickersInitializeData.push_back({.Id = id});
    level.StickerBookData.StickerBookStickers.resize(slots);
    level.StickerBookData.BackgroundInfo.emplace();
    return level;
}

// For id 12, the numbered pictures become stages in order and the "c" picture is both the last
// stage and the slot's Color; "s" and "l" fill the two bordered ones. Id 5 has no slot, which is
// no error, and its stages are bound all the same.
TEST(LevelData, PicturesAreBoundByName) {
    auto level = Book({"12", "5"}, 1);
    int errors = engine::log::ErrorCount();
    DataConverter::FillLevelData(level, Pictures({"12_1", "12_2", "12C", "12s", "12l", "bc", "BL", "5_1",
                                                  "5_2", "5s", "5l", "5c", "5C"}));
    EXPECT_EQ(engine::log::ErrorCount(), errors);

    const auto& stickers = level.StickersMergeData.StickersInitializeData;
    const auto& book = level.StickerBookData;
    EXPECT_THAT(Names(stickers[0].Stages), testing::ElementsAre("12_1", "12_2", "12C"));
    EXPECT_THAT(Names(stickers[1].Stages), testing::ElementsAre("5_1", "5_2", "5C")) << "the later one wins";
    EXPECT_EQ(NameOf(book.StickerBookStickers[0].Color), "12C");
    EXPECT_EQ(NameOf(book.StickerBookStickers[0].ColorAndWhiteBorder), "12s");
    EXPECT_EQ(NameOf(book.StickerBookStickers[0].WhiteAndBlackBorder), "12l");
    EXPECT_EQ(NameOf(book.BackgroundInfo->Color), "bc");
    EXPECT_EQ(NameOf(book.BackgroundInfo->WhiteAndBlackBorder), "BL");
}

TEST(LevelData, MissingPicturesStayEmptyAndAreReported) {
    auto level = Book({"A7", "3"}, 3);
    int errors = engine::log::ErrorCount();
    DataConverter::FillLevelData(level, Pictures({"A7_1", "A7_2", "A7c", "A7s", "A7l", "3_1"}));
    EXPECT_EQ(engine::log::ErrorCount(), errors + 2) << "an id with a capital never binds";
    // Missing stages leave empty places instead of shortening the list, so the colour keeps its
    // position at the end.
    EXPECT_THAT(Names(level.StickersMergeData.StickersInitializeData[1].Stages),
                testing::ElementsAre("3_1", "", ""));
    EXPECT_EQ(level.StickerBookData.StickerBookStickers[2].Color, nullptr);
}

// Three factors meet: the sticker's size, 1 by default, the book's percent and the argument. 1 *
// 1.5 * 0.8 = 1.2 and 2 * 1.5 * 0.8 = 2.4.
TEST(LevelData, SizesAreMultiplied) {
    auto level = frame::FromJson<LevelData>(R"({"StickersMergeData": {"GeneralSizePercent": 1.5,
        "StickersInitializeData": [{"Id": "1"}, {"Id": "2", "TargetWorldSize": 2}]}})");
    DataConverter::ConfirmSizeMultiplierToLevelData(level, 0.8f);
    EXPECT_FLOAT_EQ(level.StickersMergeData.StickersInitializeData[0].TargetWorldSize, 1.2f);
    EXPECT_FLOAT_EQ(level.StickersMergeData.StickersInitializeData[1].TargetWorldSize, 2.4f);
}

TEST(LevelData, FruitsAreTheStagesOfOneSticker) {
    auto level = Book({"3", "7"}, 2);
    DataConverter::FillLevelData(level,
                                 Pictures({"3_1", "3_2", "3c", "3s", "3l", "7_1", "7_2", "7c", "7s", "7l"}));
    // Has to follow FillLevelData, because the new stages are the colour pictures bound there. The
    // remaining sticker keeps the first id.
    DataConverter::RefillLevelDataForFallEvent(level);
    const auto& stickers = level.StickersMergeData.StickersInitializeData;
    ASSERT_EQ(stickers.size(), 1);
    EXPECT_EQ(stickers[0].Id, "3");
    EXPECT_THAT(Names(stickers[0].Stages), testing::ElementsAre("3c", "7c"));
}

TEST(LevelData, PreviewsAreFoundInAnyCase) {
    PreviewBundleInfo preview;
    DataConverter::FillPreviewBundleInfo(preview, Pictures({"BL", "PICON"}));
    EXPECT_EQ(NameOf(preview.White), "BL");
    EXPECT_EQ(NameOf(preview.Icon), "PICON");
    EXPECT_EQ(preview.Color, nullptr);
}

}  // namespace
}  // namespace content
