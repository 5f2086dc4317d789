// Players whose phone is killed, and whose network comes and goes.

#include <gtest/gtest.h>

#include <fstream>

#include "content/catalogue/level_configs_container.h"
#include "engine/random.h"
#include "game/player.h"
#include "platform/reachability.h"
#include "support/http_server.h"

using namespace engine;
using test::Player;

namespace {

/// What a phone finds after its game was killed in this very frame.
void CopyAsKilled(const test::TemporaryFolder& from, const test::TemporaryFolder& to) {
    namespace fs = std::filesystem;
    // Emptied first, because a file that the killed game had deleted would otherwise live on from
    // an earlier copy.
    for (const auto& file : fs::directory_iterator(to.Path())) fs::remove_all(file);
    fs::copy(from.Path(), to.Path(), fs::copy_options::recursive | fs::copy_options::overwrite_existing);
}

// A file that cannot be opened gives an empty string, which shows later when the text searched for
// isn't found.
std::string ReadFile(const std::filesystem::path& path) {
    std::ifstream stream(path);
    return {std::istreambuf_iterator<char>(stream), {}};
}

}  // namespace

// Two folders take turns: life 0 plays in the first and is copied to the second, life 1 plays
// there and is copied back. Whatever the game writes while it shuts down stays in the old folder,
// and the next life doesn't see it.
TEST(HardLuck, AFirstBookIsCollectedThoughTheGameIsKilledAgainAndAgain) {
    test::TemporaryFolder folders[2];
    // A fixed seed, so the lives have the same lengths on each run.
    Random random(7);
    int collected = 0, last = 0;
    for (int life = 0; life < 14 && collected < last + 1; ++life) {
        Player player(folders[life % 2], uint64_t(life + 1));
        ASSERT_TRUE(player.Start()) << life;
        const auto book = frame::Service<content::ILevelConfigsContainer>().GetFirstRepository();
        EXPECT_GE(book.OpenedStickersCount(), collected)
            << "a collected sticker was forgotten in life " << life;
        last = book.StickersCount();
        const int end = random.Range(60, 1500);
        // A round counts as 50 frames even if a merge made it only 20 long, so the end limits the
        // rounds: 60 allows two of them, at 0 and at 50.
        for (int frame = 0; frame < end && book.OpenedStickersCount() < last;) {
            if (!player.Merge() && !player.Scene().Emitters().TryAutoSpawn()) player.game.Frames(30);
            player.game.Frames(20);
            frame += 50;
        }
        collected = book.OpenedStickersCount();
        if (collected == last) break;
        // Has to happen while this player still exists. After the closing brace the game would
        // have ended in good order, and that is not what a killed one leaves behind.
        CopyAsKilled(folders[life % 2], folders[(life + 1) % 2]);
    }
    EXPECT_EQ(collected, last);
}

TEST(HardLuck, StickersOfNewerBooksSurviveAStartWithoutANetwork) {
    test::HttpServer server;
    const auto content = GameLoop::ContentFolder() / "config";
    // The server's catalogue begins with another book than the shipped one.
    std::string catalogue = ReadFile(content / "documents/LevelsConfiguration.json");
    const auto first = catalogue.find("\"Id\": \"picnic\"");
    ASSERT_NE(first, std::string::npos);
    // The 14 characters are the whole of the text found, quotes included. Only its first
    // occurrence changes.
    catalogue.replace(first, 14, "\"Id\": \"newer_picnic\"");
    server.Answer("/levels_configuration.json", {.body = catalogue});
    // The ConfigName names the catalogue answered above, so the two must be changed together.
    server.Answer("/settings.json", {.body = R"({"LevelsConfigurationManifest":
                      {"Version": 2, "Key": "LevelsConfiguration", "ConfigName": "levels_configuration"}})"});

    test::TemporaryFolder data;
    // The stream is a temporary, so the file is complete before the first player reads it.
    std::ofstream(data.Path() / "platform.json") << R"({"Server": {"Address": ")" << server.Url() << "\"}}";
    size_t lay = 0;
    // Goes through both changes of the network, twice offline, always in the same folder.
    for (const bool isOnline : {true, false, true, false}) {
        platform::SetNetworkReachability(isOnline ? platform::Reachability::ReachableViaLocalNetwork
                                                  : platform::Reachability::NotReachable);
        Player player(data);
        ASSERT_TRUE(player.Start());
        ASSERT_TRUE(player.Settle());
        // Holds offline as well, where the name can only come from what an earlier start has
        // stored.
        EXPECT_EQ(player.FirstEmitter().EmitterId(), "newer_picnic");
        if (lay > 0) {
            EXPECT_EQ(player.Stickers().size(), lay) << (isOnline ? "online" : "offline");
        }
        lay = player.Stickers().size();
        // Without this, two empty boards would pass as equal in the next round.
        EXPECT_GT(lay, 0u);
    }
    // The network's state belongs to the whole program, so it is put back for the tests that
    // follow.
    platform::SetNetworkReachability(platform::Reachability::ReachableViaLocalNetwork);
}

TEST(HardLuck, WithoutANetworkTheMenuDoesNotDenyThatEventsAreOn) {
    // Set before the player exists, so that the start itself finds no network.
    platform::SetNetworkReachability(platform::Reachability::NotReachable);
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    player.Scene().BackButtonClicked.Raise();
    ASSERT_TRUE(player.game.WaitFor([&] { return player.game.IsSeen("Events"); }));
    player.game.Seconds(1);
    for (const char* page : {"Events", "Stories"}) {
        player.game.Tap(page);
        player.game.Seconds(1);
        EXPECT_TRUE(player.game.IsSeen("Connect to the internet to see what is on!")) << page;
    }
    player.game.Picture("menu_offline");
    platform::SetNetworkReachability(platform::Reachability::ReachableViaLocalNetwork);
}
