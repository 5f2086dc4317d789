// The book maker turns good recipes into good packs, and clearly refuses all others.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "engine/game_loop.h"
#include "engine/pack.h"
#include "support/run_tool.h"

namespace {

using engine::PackData;
using engine::PackSprite;
using nlohmann::json;
using testing::HasSubstr;
namespace fs = std::filesystem;

const fs::path Content = engine::GameLoop::ContentFolder();

// A pack counts as a book when a file with its stem plus _preview.bundle lies beside it. For
// x_preview.bundle the search is for x_preview_preview.bundle, so previews drop out by the same
// check. The order of the names is not fixed.
std::vector<std::string> BookNames() {
    std::vector<std::string> names;
    for (auto& entry : fs::directory_iterator(Content / "LevelBundles")) {
        // Skins and grounds have no preview.
        const std::string name = entry.path().stem();
        if (fs::exists(Content / "LevelBundles" / (name + "_preview.bundle"))) names.push_back(name);
    }
    return names;
}

TEST(BookPacks, HoldEverythingThatTheGameBindsByName) {
    // Without this an empty folder would run the loop zero times and the test would pass having
    // checked nothing.
    ASSERT_FALSE(BookNames().empty());
    for (const std::string& name : BookNames()) {
        SCOPED_TRACE(name);
        PackData pack = engine::ReadPack(Content / "LevelBundles" / (name + ".bundle"));
        json data = json::parse(pack.files.at("LevelData.json"));
        // data is not const, so operator[] adds null for a missing key instead of failing. A
        // missing list therefore has size 0 and is caught by the size checks below.
        const json& stickers = data["StickersMergeData"]["StickersInitializeData"];
        const json& slots = data["StickerBookData"]["StickerBookStickers"];
        EXPECT_FALSE(data["LevelName"].get<std::string>().empty());
        EXPECT_TRUE(data["StickerBookData"]["BackgroundInfo"].is_object());
        ASSERT_EQ(stickers.size(), slots.size());
        EXPECT_GE(stickers.size(), 6u);
        EXPECT_LE(stickers.size(), 24u);
        // Five sprites for each sticker, with the endings checked in the loop, plus two more: 6
        // stickers need exactly 32 sprites, so a leftover sprite fails as well.
        EXPECT_EQ(pack.sprites.size(), stickers.size() * 5 + 2);

        std::set<int> orders;
        for (size_t i = 0; i < stickers.size(); i++) {
            std::string id = stickers[i]["Id"];
            EXPECT_EQ(id.find_first_not_of("0123456789"), std::string::npos) << id;
            // A missing sprite must stop the test here, because the checks after this loop
            // dereference what FindSprite returns.
            for (const char* ending : {"_1", "_2", "c", "s", "l"})
                ASSERT_TRUE(pack.FindSprite(id + ending)) << id << ending;
            for (const char* ending : {"_1", "_2", "c"})
                EXPECT_GE(pack.FindSprite(id + ending)->outline.size(), 3u) << id << ending;
            // A pasted piece must land exactly where its bordered twin was dropped.
            const PackSprite &piece = *pack.FindSprite(id + "c"), &twin = *pack.FindSprite(id + "s");
            EXPECT_EQ(piece.pivot, twin.pivot);
            EXPECT_EQ(piece.pixelsPerUnit, twin.pixelsPerUnit);
            EXPECT_EQ(piece.width, twin.width);
            EXPECT_EQ(piece.height, twin.height);
            orders.insert(slots[i]["OrderInLayer"].get<int>());
        }
        EXPECT_EQ(orders.size(), slots.size()) << "two pieces share a drawing order";

        PackData preview = engine::ReadPack(Content / "LevelBundles" / (name + "_preview.bundle"));
        for (const char* picture : {"bc", "bl", "picon"}) EXPECT_TRUE(preview.FindSprite(picture)) << picture;
    }
}

TEST(BookPacks, FitIntoAPhonesMemory) {
    for (const std::string& name : BookNames()) {
        PackData pack = engine::ReadPack(Content / "LevelBundles" / (name + ".bundle"));
        size_t board = 0, all = 0;
        for (const engine::PackPage& page : pack.pages) {
            // Four bytes a pixel, with the product taken as size_t. A 1024 x 1024 page counts 4
            // MiB, so two such pages stay under the 9 MiB limit for the board and three do not.
            size_t bytes = size_t(page.width) * page.height * 4;
            all += bytes;
            if (!page.onDemand) board += bytes;
        }
        // A sprite must have an outline exactly when its page counts towards board; sprites on
        // pages loaded on demand have none.
        for (const PackSprite& sprite : pack.sprites)
            EXPECT_EQ(pack.pages[sprite.page].onDemand, sprite.outline.empty()) << name << " " << sprite.name;
        // Four books lie on a board at once; one is open in its own scene.
        EXPECT_LT(board, 9u << 20) << name;
        EXPECT_LT(all, 30u << 20) << name;
    }
}

/// Books stand side by side on the board, where two pictures of the same thing would never merge.
TEST(BookPacks, NoObjectReturnsWithinThreeBooks) {
    const fs::path assets = Content.parent_path().parent_path() / "assets";
    const json catalogue = json::parse(std::ifstream(assets / "config/documents/LevelsConfiguration.json"));
    std::map<std::string, int> lastSeen;
    int number = 0;
    for (const json& book : catalogue["LevelInfos"]) {
        ++number;
        const std::string name = book["BundleName"];
        const json recipe = json::parse(std::ifstream(assets / "books" / (name + ".json")));
        for (const json& sticker : recipe["stickers"]) {
            const std::string object = sticker.value("of", "");
            if (object.empty()) continue;
            // try_emplace leaves an existing entry alone, so seen still holds the earlier book. An
            // object last used in book 2 fails in books 3 to 5 and passes in book 6, where 6 - 2 =
            // 4. A repeat inside one book gives 0 and fails too.
            auto [seen, isNew] = lastSeen.try_emplace(object, number);
            EXPECT_TRUE(isNew || number - seen->second > 3) << object << " in " << name;
            seen->second = number;
        }
    }
}

/// Runs the maker on a recipe and returns its complaint; empty when there is none.
std::string Complaint(const json& recipe, const std::string& name = "try") {
    fs::path root = Content.parent_path().parent_path(), folder = fs::temp_directory_path() / "books_test";
    fs::create_directories(folder);
    fs::path file = folder / (name + ".json");
    // The temporary stream closes at the end of this statement, so the recipe is fully written
    // before the tool reads it.
    std::ofstream(file) << recipe.dump();
    const auto [result, output] =
        test::RunTool("books", {root / "node_modules/@lobehub/fluent-emoji-3d/assets",
                                root / "assets/art/scenery.json", folder, file});
    // Must be asked before remove_all, which deletes the pack with the folder so that the next
    // call can't mistake it for its own.
    bool made = fs::exists(folder / (name + ".bundle"));
    fs::remove_all(folder);
    // Output and failure must go together: a tool that succeeds but prints something fails here,
    // and so does one that fails silently.
    EXPECT_EQ(result == 0, output.empty()) << output;
    EXPECT_EQ(made, output.empty());
    return output;
}

// A good recipe with the fewest stickers allowed: six in two rows, at x 200, 500 and 800 and y 400
// and 800, so index 4 lands at (500, 800). Neighbours are at least 300 apart at size 200, which
// leaves room between them.
json Recipe() {
    json stickers = json::array();
    const char* objects[] = {"🍎", "🍋", "🍇", "🍓", "🍒", "🍐"};
    for (int i = 0; i < 6; i++)
        stickers.push_back(
            {{"of", objects[i]}, {"at", {200 + i % 3 * 300, 400 + i / 3 * 400}}, {"size", 200}});
    return {{"title", "Try"}, {"icon", "🍎"}, {"background", {{{"fill", true}}}}, {"stickers", stickers}};
}

TEST(BookMaker, RefusesBadRecipesAndSaysWhy) {
    // The unchanged recipe must pass first; otherwise a complaint below could come from the recipe
    // and not from the patch.
    EXPECT_EQ(Complaint(Recipe()), "");
    struct Case {
        const char* change;  // a JSON patch
        const char* complaint;
    };
    // Patch paths count from 0 and complaints from 1, so /stickers/2 is reported as sticker 3.
    // Moving sticker 1 to (500, 410) puts it almost on sticker 2 at (500, 400), and the complaint
    // names the hidden one.
    for (const Case& c : {
             Case{R"([{"op": "remove", "path": "/stickers/5"}])", "5 stickers"},
             Case{R"([{"op": "replace", "path": "/stickers/2/of", "value": "Q"}])",
                  "sticker 3 (Q): the art package has no"},
             Case{R"([{"op": "replace", "path": "/stickers/1/of", "value": "🍎"}])",
                  "sticker 2 (🍎): looks like another"},
             Case{R"([{"op": "replace", "path": "/stickers/0/at", "value": [50, 400]}])",
                  "sticker 1 (🍎): sticks out"},
             Case{R"([{"op": "replace", "path": "/stickers/0/size", "value": 20}])", "size 20"},
             Case{R"([{"op": "replace", "path": "/stickers/0/at", "value": [500, 410]}])",
                  "sticker 2 (🍋): others hide"},
             Case{R"([{"op": "add", "path": "/stickers/0/colour", "value": 1}])", "unknown member 'colour'"},
             Case{R"([{"op": "replace", "path": "/icon", "value": "🚀"}])", "icon 🚀"},
             Case{R"([{"op": "replace", "path": "/background", "value": []}])", "background has holes"},
             Case{R"([{"op": "add", "path": "/background/0/color", "value": "red"}])", "'red' is no colour"},
             Case{R"([{"op": "add", "path": "/background/1", "value": {"like": "ufo"}}])", "no 'ufo'"},
         })
        EXPECT_THAT(Complaint(Recipe().patch(json::parse(c.change))), HasSubstr(c.complaint)) << c.change;
    EXPECT_THAT(Complaint(Recipe(), "Bad Name"), HasSubstr("pack name"));
}

}  // namespace
