/*
 * Checks how one service's section of platform.json becomes a record: a member that is absent or
 * of the wrong type keeps its default. A section that is no object, or a missing file, leaves the
 * whole record at its defaults.
 */
#include "platform/settings.h"

#include <gtest/gtest.h>

#include <fstream>

#include "engine/log.h"
#include "support/temporary_folder.h"

namespace platform {
namespace {

enum class Mood { Calm, Cross };
struct Pretend {
    int Count = 3;
    float Wait = 0.5f;
    std::string Name = "local";
    bool Fails = false;
    Mood How = Mood::Calm;
    RECORD(Count, Wait, Name, Fails, How)
};

TEST(Settings, EachServiceReadsItsOwnMember) {
    test::TemporaryFolder folder;
    EXPECT_EQ(Settings<Pretend>("Ads", folder.Path()).Name, "local") << "no file";
    // The stream is a temporary and closes at the end of the statement, so the file is complete
    // before it is read.
    std::ofstream(folder.Path() / "platform.json")
        << R"({"Ads": {"Count": 7, "Name": 5, "Fails": true, "How": 1}, "Store": {"Wait": 2}, "Broken": 1})";
    auto ads = Settings<Pretend>("Ads", folder.Path());
    EXPECT_EQ(ads.Count, 7);
    EXPECT_TRUE(ads.Fails);
    EXPECT_EQ(ads.How, Mood::Cross);
    EXPECT_EQ(ads.Wait, 0.5f);
    EXPECT_EQ(ads.Name, "local") << "a number is no name";
    EXPECT_EQ(Settings<Pretend>("Store", folder.Path()).Wait, 2);
    EXPECT_EQ(Settings<Pretend>("Broken", folder.Path()).Count, 3);

    // Opening the file again empties it first, which leaves a lone brace. That is logged as one
    // error, and Count falls back to 3.
    std::ofstream(folder.Path() / "platform.json") << "{";
    int errors = engine::log::ErrorCount();
    EXPECT_EQ(Settings<Pretend>("Ads", folder.Path()).Count, 3);
    EXPECT_EQ(engine::log::ErrorCount(), errors + 1);
}

}  // namespace
}  // namespace platform
