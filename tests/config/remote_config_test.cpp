/*
 * Runs the download of documents and settings against a test web server, with a cache folder, a
 * preferences file and a hand-driven game clock. Load() builds a new service over the same folder
 * and preferences, so each call acts like a restart of the game and only stored data carries over.
 * The server's answer, the reachability, the manifest's version and the shipped version together
 * decide whether the title comes from the server, the cache or the shipped default. Two tests go
 * around Load() to drive the server rotation and the remote settings directly.
 */
#include <gmock/gmock.h>

#include <fstream>

#include "config/error_events.h"
#include "config/xor_encryptor.h"
#include "engine/preferences.h"
#include "engine/time.h"
#include "platform/reachability.h"
#include "support/http_server.h"
#include "support/settings.h"
#include "support/temporary_folder.h"

using namespace config;

namespace {

// The smallest possible document. Title keeps the text "empty" when the JSON has no such field,
// which lets a test tell a foreign object from a real Book.
struct Book {
    static constexpr char DocumentKey[] = "Book";
    std::string Title = "empty";
    RECORD(Title)
};

// The title goes in unescaped, so it must not contain quotes or backslashes.
std::string Titled(const std::string& title) {
    return R"({"Title": ")" + title + R"("})";
}

/// Loads documents from a real server.
class RemoteConfigTest : public testing::Test {
  protected:
    RemoteConfigTest() {
        engine::Time::Reset();
        engine::Time::SetManual(true);
        engine::Preferences::Open(folder.Path() / "preferences.db");
    }
    // The service goes first, while the routines and preferences it works with still exist.
    // Reachability is global and some tests switch it off, so it is put back for the next one.
    ~RemoteConfigTest() override {
        service.reset();
        engine::Routines::Reset();
        engine::Preferences::Close();
        engine::Time::Reset();
        platform::SetNetworkReachability(platform::Reachability::ReachableViaLocalNetwork);
    }

    // The count is of tries after the first, so 0 still asks a server once. The timeout of one
    // second and the tiny delay keep failing loads short.
    static std::string BackConfig(const std::vector<std::string>& links, int tries = 0) {
        return R"({"JsonDownloaderConfig": {"SecondsTimeout": 1, "DelayBetweenSwitchServers": 0.01, "TryCount": )" +
               std::to_string(tries) + R"(, "DownloadLinks": )" + frame::ToJson(links) + "}}";
    }

    /// The game's clock runs ten times as fast as the real one.
    static void WaitFor(const int& answers) {
        // Each round sleeps 1 ms for the server and moves the game by 10 ms, so 10000 rounds give
        // an answer 100 game seconds to arrive. HTTP is polled before the routines step, so that a
        // result can reach them in the same round.
        for (int i = 0; i < 10000 && answers == 0; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            engine::Time::Advance(0.01);
            engine::PollHttp();
            engine::Routines::StepFrame();
        }
        // No answer at all fails here, and so does a callback that was called twice.
        EXPECT_EQ(answers, 1);
    }

    /// The title that the game sees after a load.
    std::string Load(RemoteConfigManifest manifest = {.Version = 1, .ConfigName = "Book"}) {
        ShippedDefaults defaults;
        // Two versions are in play: the manifest's says which copy is wanted, this one says how
        // new the built-in copy is.
        defaults.Set("Book", {false, Titled("shipped"), shippedVersion});
        // A new service forgets what the last one held in memory; the Configs folder and the
        // preferences stay.
        service = std::make_unique<RemoteConfigService>(defaults, folder.Path() / "Configs");
        service->Initialize();
        int answers = 0;
        engine::RunGlobal(service->DownloadConfigs({manifest}, [&answers] { ++answers; }));
        WaitFor(answers);
        auto book = service->GetConfig<Book>();
        return book ? book->Title : "none";
    }
    int shippedVersion = 1;
    size_t Requests() { return server.Requests().size(); }

    test::TemporaryFolder folder;
    test::HttpServer server;
    // Declared after the server because its initializer asks for the server's address.
    test::Settings settings{{"BackConfig", BackConfig({server.Url()})}};
    std::unique_ptr<RemoteConfigService> service;
};

TEST_F(RemoteConfigTest, ADocumentIsDownloadedOnceAVersion) {
    server.Answer("/Book.json", {.body = Titled("first")});
    EXPECT_EQ(Load(), "first");
    server.Answer("/Book.json", {.body = Titled("second")});
    // Version 1 is in the cache, so the changed answer goes unnoticed and the request count stays
    // at 1.
    EXPECT_EQ(Load(), "first");
    EXPECT_EQ(Requests(), 1u);
    // Version 0 goes to the server although a copy is cached.
    EXPECT_EQ(Load({.Version = 0, .ConfigName = "Book"}), "second");
    EXPECT_EQ(Requests(), 2u);
}

TEST_F(RemoteConfigTest, AVersionMayBeADateAndTime) {
    // Both numbers are too large for 32 bits and differ by 1. Kept as a float they would round to
    // the same value, and "noon" would not be fetched.
    const std::pair<int64_t, std::string> versions[] = {{202612270129, "morning"}, {202612270130, "noon"}};
    for (const auto& [version, title] : versions) {
        server.Answer("/Book.json", {.body = Titled(title)});
        EXPECT_EQ(Load({.Version = version, .ConfigName = "Book"}), title);
    }
    // The third load finds its version in the cache, hence two requests for three loads.
    EXPECT_EQ(Load({.Version = 202612270130, .ConfigName = "Book"}), "noon");
    EXPECT_EQ(Requests(), 2u);
}

TEST_F(RemoteConfigTest, AnEncipheredDocumentIsReadAndStaysEncipheredInTheCache) {
    RemoteConfigManifest manifest{.Version = 1, .ConfigName = "Book", .IsEncrypted = true};
    server.Answer("/Book.json", {.body = XOREncryptor::Encrypt(Titled("sécret"))});
    EXPECT_EQ(Load(manifest), "sécret");
    manifest.IsEncrypted = false;  // the cache knows better
    // The manifest now calls the document plain, yet the cached copy is still deciphered, so its
    // form must be known from the cache and not from the manifest.
    EXPECT_EQ(Load(manifest), "sécret");
    EXPECT_EQ(Requests(), 1u);

    // A cached file that can't be read doesn't count as version 1, so the document is fetched
    // again.
    std::ofstream(folder.Path() / "Configs" / "Book.json") << "damaged";
    EXPECT_EQ(Load({.Version = 1, .ConfigName = "Book", .IsEncrypted = true}), "sécret");
    EXPECT_EQ(Requests(), 2u);
}

TEST_F(RemoteConfigTest, WhatIsNoDocumentGivesTheShippedOneAndIsNeverCached) {
    // The answers are a login page, JSON that is no object, a body cut after 5 bytes, an error
    // status with a good body, an empty body, and one that comes after 3 seconds against a timeout
    // of 1.
    for (test::HttpAnswer answer :
         {test::HttpAnswer{.body = "<html>Please log in</html>"}, test::HttpAnswer{.body = "[1, 2]"},
          test::HttpAnswer{.body = Titled("cut off"), .cutOffAfter = 5},
          test::HttpAnswer{.body = Titled("error"), .status = 500}, test::HttpAnswer{.body = ""},
          test::HttpAnswer{.body = Titled("too late"), .delay = 3}}) {
        // Without this, the good copy cached for version 1 in the round before would be used and
        // the bad answer not asked for.
        engine::Preferences::DeleteAll();
        server.Answer("/Book.json", answer);
        EXPECT_EQ(Load(), "shipped") << answer.body;
        server.Answer("/Book.json", {.body = Titled("good")});
        // The version is the same as before, so this succeeds only if the bad answer was not
        // stored under it.
        EXPECT_EQ(Load(), "good") << answer.body;
    }
    engine::Preferences::DeleteAll();
    // The text is JSON, but not this record.
    server.Answer("/Book.json", {.body = R"({"Title": 5})"});
    EXPECT_EQ(Load(), "shipped");
    server.Answer("/Book.json", {.body = Titled("mended")});
    EXPECT_EQ(Load(), "mended");
}

TEST_F(RemoteConfigTest, WithoutANetworkTheCacheCountsAndElseTheShippedDocument) {
    server.Answer("/Book.json", {.body = Titled("cached")});
    // Nothing is cached yet, so the shipped document is used and no request goes out.
    platform::SetNetworkReachability(platform::Reachability::NotReachable);
    EXPECT_EQ(Load(), "shipped");
    EXPECT_EQ(Requests(), 0u);
    // Carrier data counts as a network, and this load fills the cache for the next one.
    platform::SetNetworkReachability(platform::Reachability::ReachableViaCarrierData);
    EXPECT_EQ(Load(), "cached");
    platform::SetNetworkReachability(platform::Reachability::NotReachable);
    EXPECT_EQ(Load(), "cached");
}

TEST_F(RemoteConfigTest, AnEarlierCopyComesBeforeTheShippedDocumentUnlessThatIsNewer) {
    server.Answer("/Book.json", {.body = Titled("second")});
    EXPECT_EQ(Load({.Version = 2, .ConfigName = "Book"}), "second");
    server.Answer("/Book.json", {.status = 500});
    // The server fails, and the cached version 2 is newer than the shipped version 1.
    EXPECT_EQ(Load({.Version = 3, .ConfigName = "Book"}), "second");
    platform::SetNetworkReachability(platform::Reachability::NotReachable);
    // A cached copy newer than the manifest's version is not used, so the shipped one steps in.
    // The next check shows that it was kept all the same.
    EXPECT_EQ(Load({.Version = 1, .ConfigName = "Book"}), "shipped") << "the second one was withdrawn";
    EXPECT_EQ(Load({.Version = 3, .ConfigName = "Book"}), "second");
    shippedVersion = 3;
    // The shipped document is now version 3 and beats the cached version 2.
    EXPECT_EQ(Load({.Version = 3, .ConfigName = "Book"}), "shipped");
}

TEST_F(RemoteConfigTest, AFailedWriteLeavesTheEarlierCopy) {
    server.Answer("/Book.json", {.body = Titled("first")});
    EXPECT_EQ(Load(), "first");
    // A folder that takes the temporary file's name makes the write fail before Book.json is
    // touched.
    std::filesystem::create_directory(folder.Path() / "Configs" / "temp_config.json");
    server.Answer("/Book.json", {.body = Titled("second")});
    const RemoteConfigManifest next{.Version = 2, .ConfigName = "Book"};
    // The download is still used in this run although it could not be stored. The offline load
    // below then finds version 1 intact.
    EXPECT_EQ(Load(next), "second");
    platform::SetNetworkReachability(platform::Reachability::NotReachable);
    EXPECT_EQ(Load(next), "first");
}

TEST_F(RemoteConfigTest, EveryFailureNamesItsDocument) {
    std::vector<std::string> events;
    auto heard =
        ErrorEvents().Subscribe([&events](const ErrorEvent& event) { events.push_back(event.Message); });
    auto load = [&](const test::HttpAnswer& answer) {
        events.clear();
        server.Answer("/Book.json", answer);
        Load();
        // Hands out the messages heard so far and leaves the list empty for the next load.
        return std::exchange(events, {});
    };
    using testing::AllOf, testing::ElementsAre, testing::EndsWith, testing::StartsWith;
    const std::string fallback = "Remote Config Service return default (download failed): Book";
    // A failed request gives two messages, one for the request and one for the fallback. An
    // unreadable body gives a single one that mentions the defaults itself. Without a network
    // there is no request to fail, so only the fallback is reported.
    EXPECT_THAT(load({.status = 500}), ElementsAre(StartsWith("Book request error: "), fallback));
    EXPECT_THAT(load({.body = "<html>"}), ElementsAre(AllOf(StartsWith("Decrypt error for Book: "),
                                                            EndsWith(", using local defaults"))));
    platform::SetNetworkReachability(platform::Reachability::NotReachable);
    EXPECT_THAT(load({}), ElementsAre(fallback));
}

TEST_F(RemoteConfigTest, AnotherDocumentIsRefusedBeforeItIsCached) {
    // An object without a title would otherwise pass as a Book named "empty". The check is
    // registered globally, so it has to be cleared at the end or it would also apply to later
    // tests.
    CheckDocument<Book>([](const Book& book) { return book.Title != "empty"; });
    server.Answer("/Book.json", {.body = R"({"error": "not found"})"});
    EXPECT_EQ(Load(), "shipped");
    server.Answer("/Book.json", {.body = Titled("good")});
    EXPECT_EQ(Load(), "good");
    std::ofstream(folder.Path() / "Configs" / "Book.json") << "{}";
    EXPECT_EQ(Load(), "good") << "a bad copy in the cache is fetched again";
    // With 80000 open brackets, a parser that recurses without a limit would run out of stack. The
    // load must fail in the ordinary way and fall back to the cached copy.
    server.Answer("/Book.json", {.body = std::string(80000, '[')});
    EXPECT_EQ(Load({.Version = 2, .ConfigName = "Book"}), "good");
    DocumentChecks().clear();
}

TEST_F(RemoteConfigTest, SlowServersDelayTheStartByTwentySecondsAtMost) {
    // The answer always makes progress but takes too long.
    server.Answer("/Book.json", {.body = Titled(std::string(1000, 'x')), .bytesPerSecond = 20});
    const double start = engine::Time::RealNow();
    EXPECT_EQ(Load(), "shipped");
    // Measured in real time: the limit of 20 seconds plus 2 for slack.
    EXPECT_LT(engine::Time::RealNow() - start, 22);
}

TEST_F(RemoteConfigTest, ADocumentThatNoManifestNamesIsTheShippedOne) {
    // The manifest covers only "Other", while Load() still asks for the Book.
    EXPECT_EQ(Load({.Version = 1, .Key = "Other", .ConfigName = "Other"}), "shipped");
}

TEST_F(RemoteConfigTest, NamesThatLeaveTheFolderAreRefused) {
    // Each name is tried as the file's name and as the document's key, since either could end up
    // in a path. Paired with the harmless name "evil", only /evil.json may be requested.
    for (const char* name : {"../Book", "a/b", "..", "", "Book?x=", "C:\\Book"}) {
        Load({.Version = 1, .Key = "Book", .ConfigName = name});
        Load({.Version = 1, .Key = name, .ConfigName = "evil"});
    }
    for (const auto& request : server.Requests()) EXPECT_EQ(request.path, "/evil.json");
    // "../Book" taken from the Configs folder would have ended up here.
    EXPECT_FALSE(std::filesystem::exists(folder.Path() / "Book.json"));
}

TEST_F(RemoteConfigTest, AFailedDownloadGoesOnToTheNextServer) {
    // Each link has a folder of one letter, and path[1] picks it out. The server remembers
    // requests across calls, so the text grows from one check to the next.
    auto download = [this](int tries) {
        NetworkDownloaderCore core(
            "index", {.DownloadLinks = {server.Url("/a/"), server.Url("/b/"), server.Url("/c/")},
                      .MaxDownloadTries = tries,
                      .DelayBetweenServers = 0});
        int answers = 0;
        engine::RunGlobal(core.Download("Test", "f", [&answers](auto) { ++answers; }));
        WaitFor(answers);
        std::string paths;
        for (const auto& request : server.Requests()) paths += request.path[1];
        return paths;
    };
    EXPECT_EQ(download(-1), "");
    // Three tries after the first make four requests, and the list wraps around from c to a.
    EXPECT_EQ(download(3), "abca");
    server.Answer("/b/f", {.body = "here"});
    // The search resumes at a, the last server asked, and stops at b, which answers. The next
    // download therefore starts at b.
    EXPECT_EQ(download(3), "abcaab");
    EXPECT_EQ(download(3), "abcaabb");
    // An index of 5 is out of range for three links, and the search starts over at a. Taking it
    // modulo 3 would have given c.
    engine::Preferences::SetInt("index", 5);
    EXPECT_EQ(download(0), "abcaabba");
}

TEST_F(RemoteConfigTest, TheRemoteSettingsCanComeFromAServerOrAFolder) {
    const auto memory = folder.Path() / "remote_settings.json";
    auto fetch = [&](const std::string& address) {
        // Each call builds a new service, but they share the memory file, which links one fetch to
        // the next.
        RemoteSettingsService remote(std::make_unique<platform::LocalRemoteSettings>(
                                         address, platform::LocalRemoteSettings::Behaviour(), memory),
                                     ShippedDefaults());
        remote.Initialize({}, {});
        int answers = 0;
        remote.FetchRemoteConfig([&answers](const std::string&) { ++answers; });
        WaitFor(answers);
        return remote.IsInitializedStatus() ? remote.GetString("Name") : "failed";
    };
    EXPECT_EQ(fetch(server.Url()), "failed");
    server.Answer("/settings.json", {.body = "<html>Please log in</html>"});
    EXPECT_EQ(fetch(server.Url()), "failed");
    server.Answer("/settings.json", {.body = R"({"Name": {"a": 1}})"});
    // A value that is an object comes back as compact JSON text; a plain string, as below, comes
    // back without quotes.
    EXPECT_EQ(fetch(server.Url()), R"({"a":1})");
    EXPECT_EQ(fetch(folder.Path().string() + "/"), "failed");
    std::ofstream(folder.Path() / "settings.json") << R"({"Name": "text"})";
    EXPECT_EQ(fetch(folder.Path().string() + "/"), "text");
    server.Answer("/settings.json", {.body = std::string(80000, '[') + std::string(80000, ']')});
    EXPECT_EQ(fetch(server.Url()), "failed");
    // The answer would take 600 seconds, while WaitFor() allows 100 on the game's clock, so the
    // service must give up by itself.
    server.Answer("/settings.json", {.body = "{}", .delay = 600});
    EXPECT_EQ(fetch(server.Url()), "failed");
    // This backend has fetched nothing, so it reads the memory file. That still holds the folder's
    // "text", because the two failed fetches since then left it alone.
    EXPECT_EQ(platform::LocalRemoteSettings(server.Url(), {}, memory).GetString("Name"), "text")
        << "the last good ones count from the next start on";
}

}  // namespace
