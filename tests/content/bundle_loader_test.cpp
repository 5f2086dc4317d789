/*
 * Loads real packs through BundleLoader from a folder of shipped files, a folder of kept downloads
 * and a test web server, while a headless game loop moves the work along. Restart() makes a new
 * loader over the same folders, so only files carry over, as after a restart of the game. Load()
 * requests a bundle, runs frames until the callback comes and returns the text inside the pack,
 * which tells the tests which copy was used. "none" means that the loader answered without a
 * bundle, "no answer" that it did not answer in time.
 */
#include "content/packs/bundle_loader.h"

#include <gmock/gmock.h>

#include <fstream>
#include <optional>

#include "config/error_events.h"
#include "engine/game_loop.h"
#include "engine/log.h"
#include "engine/pack.h"
#include "support/http_server.h"
#include "support/settings.h"
#include "support/temporary_folder.h"

namespace content {
namespace {

namespace fs = std::filesystem;

/// Real packs from a folder and from a web server, loaded by the running engine.
class Bundles : public testing::Test {
  protected:
    Bundles() { Restart(); }

    /// Only the device's files stay.
    void Restart(int tries = 0, const std::vector<std::string>& servers = {"/packs/"}) {
        // The loader is dropped before the settings it was made under are replaced.
        loader.reset();
        settings.reset();
        std::vector<std::string> links;
        for (const auto& folder : servers) links.push_back(server.Url(folder));
        settings.emplace(std::initializer_list<std::pair<const std::string, std::string>>{
            {"BackConfig", R"({"DelayBetweenSwitchServers": 0.01, "MaxDownloadTryCount": )" +
                               std::to_string(tries) + R"(, "BundleDownloadLinks": )" + frame::ToJson(links) +
                               "}"}});
        loader = std::make_unique<BundleLoader>(folder.Path() / "shipped", folder.Path() / "kept");
    }

    // Returns the bytes of a pack that can be told apart by its text. Its second sprite belongs to
    // a group loaded on demand, so not all of the content is needed to open the pack.
    std::string Pack(const std::string& text) {
        engine::PackWriter writer;
        writer.AddFile("text", text);
        // 2 by 2 pixels at 4 bytes each make the 16 bytes.
        writer.AddSprite({.name = "dot"}, {2, 2, std::vector<uint8_t>(16, 255)});
        writer.AddSprite({.name = "paper"}, {2, 2, std::vector<uint8_t>(16, 99)}, "drawn later");
        writer.SetOnDemand("drawn later");
        // Each call overwrites this file, and one test reads it back to find a page inside the
        // last pack.
        const auto file = folder.Path() / "made";
        writer.Write(file.string());
        std::ifstream stream(file, std::ios::binary);
        return {std::istreambuf_iterator<char>(stream), {}};
    }
    void Ship(const std::string& name, const std::string& bytes) {
        fs::create_directories(folder.Path() / "shipped");
        std::ofstream(folder.Path() / "shipped" / (name + ".bundle"), std::ios::binary) << bytes;
    }
    void Serve(const std::string& name, test::HttpAnswer answer) {
        server.Answer("/packs/" + name + ".bundle", std::move(answer));
    }

    void Start(const std::string& name, TypeLocation location, int64_t version = 1) {
        // Cleared before the call, so that an old answer isn't taken for the new one and a
        // callback that comes at once isn't lost.
        answer.reset();
        loader->LoadBundle(
            name, location, version,
            [this](const Bundle& bundle) { answer = bundle ? bundle->Text("text") : "none"; }, true);
    }
    std::string Load(const std::string& name, TypeLocation location, int64_t version = 1) {
        Start(name, location, version);
        // Downloads and loading move on only while frames run. The limit turns a callback that
        // never comes into "no answer" instead of a hang.
        for (int i = 0; i < 5000 && !answer; ++i) {
            game->RunFrame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return answer.value_or("no answer");
    }

    static void SetUpTestSuite() {
        // The loop keeps its data in this folder, so the folder is made before it and deleted
        // after it.
        folderOfGame = new test::TemporaryFolder;
        game = new engine::GameLoop(
            {.headless = true, .data = folderOfGame->Path(), .fast = true, .silent = true});
    }
    static void TearDownTestSuite() {
        delete game;
        delete folderOfGame;
    }
    static inline test::TemporaryFolder* folderOfGame;
    static inline engine::GameLoop* game;

    test::TemporaryFolder folder;
    test::HttpServer server;
    std::optional<test::Settings> settings;
    std::unique_ptr<BundleLoader> loader;
    std::optional<std::string> answer;
};

TEST_F(Bundles, ComeFromTheGameOrFromTheServer) {
    Ship("farm", Pack("shipped"));
    Serve("farm", {.body = Pack("served")});
    Serve("reef", {.body = Pack("reef")});
    EXPECT_EQ(Load("farm", TypeLocation::Local), "shipped");
    // A local bundle that isn't among the shipped files is fetched from the server.
    EXPECT_EQ(Load("reef", TypeLocation::Local), "reef") << "it did not ship";
    // Unloaded so that the next load has to choose its source again. This time both have the
    // bundle, and Remote prefers the server.
    loader->UnloadBundle("farm");
    EXPECT_EQ(Load("farm", TypeLocation::Remote), "served");

    Ship("city", Pack("shipped"));
    EXPECT_EQ(Load("city", TypeLocation::Remote), "shipped") << "the server does not have it";
    EXPECT_EQ(Load("nowhere", TypeLocation::Remote), "none");
}

TEST_F(Bundles, AreKeptByVersion) {
    Serve("reef", {.body = Pack("first")});
    EXPECT_EQ(Load("reef", TypeLocation::Remote, 1), "first");
    EXPECT_TRUE(loader->IsBundleDownloaded("reef", 1));
    EXPECT_FALSE(loader->IsBundleDownloaded("reef", 2));

    Restart();
    EXPECT_EQ(Load("reef", TypeLocation::Remote, 1), "first");
    // The count is still 1, so the load after the restart was served from the kept file.
    EXPECT_EQ(server.Requests().size(), 1);
    Restart();
    Serve("reef", {.body = Pack("second")});
    EXPECT_EQ(Load("reef", TypeLocation::Remote, 2), "second");
    EXPECT_EQ(server.Requests().size(), 2);
    // Keeping version 2 removed version 1, so one bundle doesn't pile up copies.
    EXPECT_FALSE(loader->IsBundleDownloaded("reef", 1)) << "nobody needs it any more";

    EXPECT_TRUE(loader->TryDeleteBundle("reef"));
    // The first call removed the file, so the second finds nothing. The loaded bundle is gone as
    // well, and no space stays occupied.
    EXPECT_FALSE(loader->TryDeleteBundle("reef"));
    EXPECT_FALSE(loader->TryGetLoadedBundle("reef"));
    EXPECT_EQ(loader->OccupiedBytes(), 0);
}

TEST_F(Bundles, AnOlderVersionServesUntilTheNewOneIsThere) {
    Serve("reef", {.body = Pack("first")});
    EXPECT_EQ(Load("reef", TypeLocation::Remote, 1), "first");
    // One server doesn't have the file, the other answers only after 1000 seconds. Either way
    // version 1 stands in and must stay on the device.
    for (test::HttpAnswer without : {test::HttpAnswer{.status = 404}, test::HttpAnswer{.delay = 1000}}) {
        Restart();
        Serve("reef", without);
        EXPECT_EQ(Load("reef", TypeLocation::Remote, 2), "first") << without.status;
        EXPECT_TRUE(loader->IsBundleDownloaded("reef", 1));
    }
    Restart();
    Serve("reef", {.body = Pack("second"), .delay = 1});
    // The caller gets version 1 without waiting for the slow answer, while the download of version
    // 2 goes on.
    EXPECT_EQ(Load("reef", TypeLocation::Remote, 2), "first");
    // Gives up the loaded version 1, so that the last load reads from the device again. The
    // download in the background isn't stopped by this.
    loader->UnloadBundle("reef");
    for (int i = 0; i < 5000 && !loader->IsBundleDownloaded("reef", 2); ++i) {
        game->RunFrame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(Load("reef", TypeLocation::Remote, 2), "second") << "it came in the background";
}

TEST_F(Bundles, AnyServersPackIsGoodForAll) {
    Serve("reef", {.body = Pack("reef")});
    EXPECT_EQ(Load("reef", TypeLocation::Remote), "reef");
    // Only the server's address changes; the kept file is found by name and version.
    settings.emplace(std::initializer_list<std::pair<const std::string, std::string>>{
        {"BackConfig", R"({"BundleDownloadLinks": [")" + server.Url("/elsewhere/") + R"("]})"}});
    loader = std::make_unique<BundleLoader>(folder.Path() / "shipped", folder.Path() / "kept");
    EXPECT_TRUE(loader->IsBundleDownloaded("reef", 1));
}

TEST_F(Bundles, DamagedOnesAreNeverKept) {
    const std::string whole = Pack("text");
    // Pack() has just left its file there. Reading it back gives the exact compressed bytes of one
    // page, which are then searched for in the whole pack.
    const auto compressed = engine::ReadPack((folder.Path() / "made").string()).pages[1].compressed;
    std::string flipped = whole;
    const auto page = std::ranges::search(flipped, std::string(compressed.begin(), compressed.end()));
    ASSERT_FALSE(page.empty());
    // Flips a single bit inside the string itself, since the range refers to it. The length and
    // all other bytes stay right, so only a check of the page's content can notice.
    page.front() ^= 1;
    for (const auto& damaged : {whole.substr(0, whole.size() / 2), flipped}) {
        Serve("reef", {.body = damaged});
        EXPECT_EQ(Load("reef", TypeLocation::Remote), "none");
        // Nothing of a damaged download may stay behind, not even a file that takes up space.
        EXPECT_EQ(loader->OccupiedBytes(), 0);
    }

    Serve("reef", {.body = Pack("whole")});
    EXPECT_EQ(Load("reef", TypeLocation::Remote), "whole") << "a failure is forgotten";
    // Overwrites whatever files the loader keeps, so the test doesn't depend on their names.
    for (const auto& file : fs::recursive_directory_iterator(folder.Path() / "kept"))
        if (file.is_regular_file()) std::ofstream(file.path(), std::ios::trunc) << "damaged on the device";
    Restart();
    EXPECT_EQ(Load("reef", TypeLocation::Remote), "whole") << "fetched again";
}

TEST_F(Bundles, ADamagedOneIsReportedAndSoughtOnTheNextServer) {
    std::vector<std::string> events;
    auto heard = config::ErrorEvents().Subscribe(
        [&events](const config::ErrorEvent& event) { events.push_back(event.Message); });
    // Two tries after the first allow three requests, which go around the two servers in turn.
    Restart(2, {"/broken/", "/packs/"});
    server.Answer("/broken/reef.bundle", {.body = "damaged"});
    Serve("reef", {.body = Pack("whole")});
    EXPECT_EQ(Load("reef", TypeLocation::Remote), "whole");
    // One message for the one damaged answer; the good pack from the second server adds none.
    EXPECT_THAT(events, testing::ElementsAre(testing::StartsWith("Bundle reef get content failed: ")));

    Serve("reef", {.body = "damaged, too"});
    loader->UnloadBundle("reef");
    EXPECT_EQ(Load("reef", TypeLocation::Remote, 2), "whole") << "the older one serves";
    // Version 2 is damaged on both servers, so each of its three requests adds a message to the
    // first one.
    EXPECT_EQ(events.size(), 4u);
    std::string asked;
    for (const auto& request : server.Requests()) asked += request.path[1];
    // The first load asks broken, then packs. The second begins with packs, which worked last, and
    // goes on to broken and packs again.
    EXPECT_EQ(asked, "bppbp");
}

TEST_F(Bundles, WaitingForAStoppedDownloadEnds) {
    Serve("reef", {.body = Pack("late"), .delay = 0.2f});
    Start("reef", TypeLocation::Remote);
    // One frame is enough to start the download, but not to finish it.
    game->RunFrame();
    EXPECT_TRUE(loader->IsDownloadingStarted("reef"));
    EXPECT_TRUE(loader->IsBundleAwaited("reef"));
    loader->UnloadBundle("reef");
    // No frame has run since the call, so UnloadBundle itself answers those who wait.
    EXPECT_EQ(answer, "none");
    EXPECT_FALSE(loader->IsDownloadingStarted("reef"));
    // The stopped download leaves nothing in the way of a new one.
    EXPECT_EQ(Load("reef", TypeLocation::Remote), "late");
}

TEST_F(Bundles, NamesNeverBecomePaths) {
    // Lies beside both folders, so "../secret" taken from either of them would reach it.
    std::ofstream(folder.Path() / "secret.bundle", std::ios::binary) << Pack("secret");
    // The folders have to exist, or a path through them would fail for that reason alone.
    fs::create_directories(folder.Path() / "shipped");
    fs::create_directories(folder.Path() / "kept");
    // Besides path separators and dots, the list has a question mark, which would start a query in
    // an address, and %2f, which is a slash in encoded form.
    for (const std::string name : {"../secret", "..", "", "a/b", "a?b", "a%2fb", "/etc", "a.b"}) {
        EXPECT_EQ(Load(name, TypeLocation::Local), "none") << name;
        EXPECT_FALSE(loader->TryDeleteBundle(name)) << name;
        EXPECT_FALSE(loader->IsBundleDownloaded(name, 1)) << name;
    }
    EXPECT_TRUE(fs::exists(folder.Path() / "secret.bundle"));
    // A local bundle that did not ship is normally sought on the server, so no requests means the
    // names were turned down before that.
    EXPECT_TRUE(server.Requests().empty());
}

}  // namespace
}  // namespace content
