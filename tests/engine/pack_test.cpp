/*
 * Tests that a pack written by PackWriter comes back whole through ReadPack and that a broken one
 * ends in a PackError. Sound packs are compared by content, pixel for pixel where pictures share
 * pages. Broken ones are made by running SQL on a good pack, by overwriting or cutting its bytes,
 * or by not being a pack at all. Pixel data is unpacked only by Decode, so a test that cares about
 * pixels has to call it on the pages after reading.
 */
#include "engine/pack.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sqlite3.h>

#include <filesystem>
#include <fstream>

namespace engine {
namespace {

using testing::HasSubstr;

class PackTest : public testing::Test {
  protected:
    void SetUp() override { std::filesystem::create_directories(_folder); }
    void TearDown() override { std::filesystem::remove_all(_folder); }
    std::string Path(const std::string& name) const { return (_folder / name).string(); }

    // All four channels of all pixels hold the same value, so a single byte tells which picture a
    // pixel came from. The size is widened before multiplying, which keeps the product out of int.
    static PackImage Plain(int width, int height, uint8_t value) {
        return {width, height, std::vector<uint8_t>(size_t(width) * height * 4, value)};
    }

    /// A sound pack that `sql` has changed afterwards.
    std::string Damaged(const std::string& sql) {
        // The pack is written anew on each call, so damage from an earlier call does not add up.
        // It holds one file and one 8 by 8 picture, and therefore a single page with index 0.
        PackWriter writer;
        writer.AddFile("a.txt", "text");
        writer.AddSprite({.name = "a"}, Plain(8, 8, 1));
        writer.Write(Path("damaged.pack"));
        sqlite3* db = nullptr;
        sqlite3_open(Path("damaged.pack").c_str(), &db);
        // A statement that SQLite rejects fails the test, since the pack would otherwise stay
        // sound and prove nothing.
        EXPECT_EQ(sqlite3_exec(db, sql.c_str(), nullptr, nullptr, nullptr), SQLITE_OK) << sqlite3_errmsg(db);
        sqlite3_close(db);
        return Path("damaged.pack");
    }

  private:
    // Named after the running test, so that tests running side by side do not delete each other's
    // files.
    std::filesystem::path _folder =
        std::filesystem::temp_directory_path() /
        ("pack_test_" + std::string(testing::UnitTest::GetInstance()->current_test_info()->name()));
};

TEST_F(PackTest, GivesBackWhatWasPutIn) {
    PackWriter writer;
    // The length is given because the text holds a zero byte, at which a string made from the bare
    // literal would end.
    std::string binary("a\0b\xff", 4);
    writer.AddFile("LevelData.json", "{\"Name\": \"Ä\"}");
    writer.AddFile("data", binary);
    writer.AddFile("empty", "");
    PackSprite piece{
        .name = "12c", .pivot = {0.25f, 1}, .pixelsPerUnit = 64, .outline = {{0, 0}, {1, 0}, {0, 1}}};
    writer.AddSprite(piece, Plain(5, 9, 77));
    writer.Write(Path("a.pack"));

    PackData pack = ReadPack(Path("a.pack"));
    EXPECT_EQ(pack.files["LevelData.json"], "{\"Name\": \"Ä\"}");
    EXPECT_EQ(pack.files["data"], binary);
    // Asked with count because the square brackets would add a missing entry and return it empty,
    // just like the file expected here.
    EXPECT_TRUE(pack.files.count("empty"));
    const PackSprite* sprite = pack.FindSprite("12c");
    ASSERT_TRUE(sprite);
    EXPECT_EQ(sprite->pivot, Vec2(0.25f, 1));
    EXPECT_EQ(sprite->pixelsPerUnit, 64);
    EXPECT_EQ(sprite->outline, piece.outline);
    EXPECT_EQ(pack.FindSprite("12C"), nullptr);
}

TEST_F(PackTest, EveryPictureKeepsItsOwnPixels) {
    // More than one page full, in awkward sizes, plus a group of its own.
    PackWriter writer;
    // Sizes vary from picture to picture: number 1 is 40 + 37 = 77 wide and 30 + 53 = 83 high. The
    // fill value i + 1 is never 0, so blank page space cannot pass for a picture.
    for (int i = 0; i < 60; i++)
        writer.AddSprite({.name = std::to_string(i)},
                         Plain(40 + i * 37 % 300, 30 + i * 53 % 250, uint8_t(i + 1)));
    writer.AddSprite({.name = "alone"}, Plain(1500, 70, 200), "background");
    writer.SetOnDemand("background");
    writer.Write(Path("a.pack"));

    PackData pack = ReadPack(Path("a.pack"));
    std::vector<PackImage> pages;
    for (const PackPage& page : pack.pages) pages.push_back(page.Decode());
    // The lone group takes one page, so more than two means that the other sixty pictures did not
    // fit on one.
    EXPECT_GT(pages.size(), 2u);
    ASSERT_EQ(pack.sprites.size(), 61u);
    for (int i = 0; i < 60; i++) {
        const PackSprite& s = pack.sprites[i];
        ASSERT_EQ(s.name, std::to_string(i));
        const PackImage& page = pages[s.page];
        // Steps to the picture's corner within its page, then row by row, four bytes to a pixel.
        // ASSERT stops at the first wrong pixel instead of reporting thousands.
        for (int y = 0; y < s.height; y++)
            for (int x = 0; x < s.width; x++)
                ASSERT_EQ(page.pixels[(size_t(s.y + y) * page.width + s.x + x) * 4], i + 1) << i;
    }
    const PackPage& alone = pack.pages[pack.FindSprite("alone")->page];
    // The page of a group with a single picture is exactly as large as that picture.
    EXPECT_EQ(alone.width, 1500);
    EXPECT_EQ(alone.height, 70);
    EXPECT_TRUE(alone.onDemand);
    EXPECT_FALSE(pack.pages[pack.FindSprite("0")->page].onDemand);
}

TEST_F(PackTest, RefusesBrokenFiles) {
    EXPECT_THROW(ReadPack(Path("none.pack")), PackError);
    // The stream is a temporary that closes at the end of the statement, so the text is on disk
    // before it is read.
    std::ofstream(Path("text.pack")) << "<html>404 Not Found, and a good deal more of it</html>";
    EXPECT_THROW(ReadPack(Path("text.pack")), PackError);
    std::ofstream(Path("empty.pack"));
    EXPECT_THROW(ReadPack(Path("empty.pack")), PackError);

    // Each statement breaks one rule. The number 2147483647 as x would overflow a 32-bit int once
    // the width of 8 is added, and a width of -1 at x = 4 would pass a check of their sum alone.
    // SQLite reads 9e999 as infinity.
    for (const char* damage : {
             "PRAGMA user_version = 99",
             "DROP TABLE files",
             "UPDATE pages SET width = 100000, height = 100000",
             "UPDATE pages SET width = 9",
             "UPDATE pages SET pixels = x'00'",
             "UPDATE sprites SET page = 1",
             "UPDATE sprites SET x = 1",
             "UPDATE sprites SET x = 2147483647",
             "UPDATE sprites SET width = -1, x = 4",
             "UPDATE sprites SET pixels_per_unit = 0",
             "UPDATE sprites SET pixels_per_unit = 1e30",
             "UPDATE sprites SET pixels_per_unit = 1e-30",
             "UPDATE sprites SET pivot_x = 9e999",
             "UPDATE sprites SET outline = zeroblob(8)",
             "UPDATE sprites SET outline = zeroblob(72)",
             // Computed rows, which may have no end or cost any amount of time.
             "DROP TABLE files; CREATE VIEW files AS WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i "
             "FROM n) "
             "SELECT 'a' AS name, 'b' AS content FROM n",
             "DROP TABLE files; CREATE TABLE files(name TEXT, content AS (zeroblob(100000000)))",
             "DROP TABLE files; CREATE VIRTUAL TABLE files USING fts5(name, content)",
         })
        EXPECT_THROW(ReadPack(Damaged(damage)), PackError) << damage;

    // The loop above already requires this damage to throw. Here the message has to name both the
    // file and the picture.
    try {
        ReadPack(Damaged("UPDATE sprites SET page = 1"));
    } catch (const PackError& e) {
        EXPECT_THAT(e.what(), HasSubstr("damaged.pack"));
        EXPECT_THAT(e.what(), HasSubstr("picture a"));
    }
}

TEST_F(PackTest, ACutOrChangedFileShowsWhenItsPagesAreDecoded) {
    PackWriter writer;
    PackImage noise = Plain(256, 256, 0);
    uint32_t random = 1;
    // Unsigned arithmetic wraps by definition, so the noise is the same in each run. Noise hardly
    // compresses, so its 262144 bytes stay the bulk of the file and the middle falls among them.
    for (uint8_t& byte : noise.pixels) byte = uint8_t((random = random * 1664525 + 1013904223) >> 24);
    writer.AddSprite({.name = "a"}, noise);
    writer.Write(Path("a.pack"));
    // The error may come from reading or from decoding, and either will do.
    auto readAll = [&] {
        for (const PackPage& page : ReadPack(Path("a.pack")).pages) page.Decode();
    };
    EXPECT_NO_THROW(readAll());

    auto size = std::filesystem::file_size(Path("a.pack"));
    // Opening for both reading and writing keeps the content, so the 16 bytes replace others in
    // place and the file size stays the same.
    std::fstream file(Path("a.pack"), std::ios::in | std::ios::out | std::ios::binary);
    file.seekp(long(size / 2));
    file << "some other bytes";
    // Closing flushes the change, which the next read must see.
    file.close();
    EXPECT_THROW(readAll(), PackError);

    std::filesystem::resize_file(Path("a.pack"), size / 2);
    EXPECT_THROW(readAll(), PackError);
}

TEST_F(PackTest, AFailedWriteLeavesTheOldFile) {
    PackWriter good;
    good.AddFile("a", "old");
    good.Write(Path("a.pack"));
    PackWriter bad;
    bad.AddSprite({.name = "a", .pixelsPerUnit = 0}, Plain(4, 4, 1));
    // A picture with 0 pixels per unit is refused at writing, and the file already at that path
    // must still read as before.
    EXPECT_THROW(bad.Write(Path("a.pack")), PackError);
    EXPECT_EQ(ReadPack(Path("a.pack")).files["a"], "old");
    // Write does not create missing folders.
    EXPECT_THROW(good.Write(Path("no/such/folder/a.pack")), PackError);
}

}  // namespace
}  // namespace engine
