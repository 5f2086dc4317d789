/*
 * Checks how saved values travel between the device's store and one copy in a cloud account,
 * through sign-in, reading, joining and writing. The fixture runs the services over a folder that
 * plays the account, while a nested games service fails or holds back answers as a test demands. A
 * test usually loads the game, sets values, changes the failure or the account behind the game's
 * back, and then loads or writes again. A write has not reached the account when the setter
 * returns, so the helper that inspects the account lets a frame pass first.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "config/error_events.h"
#include "platform/local_games_service.h"
#include "services/cloud/authenticator_service.h"
#include "services/cloud/remote_cloud_service.h"
#include "support/temporary_folder.h"
#include "world.h"

using namespace services;
using platform::IGamesService;
using platform::LocalGamesService;
using testing::ElementsAre;
using Failure = LocalGamesService::Failure;

namespace {

TEST(TextMapBlob, ReadsOnlyWhatItWrites) {
    // A text of 300 characters is longer than one byte can count, so its length cannot survive the
    // round trip in a single byte.
    const TextMap map{{"", "empty name"}, {"long", std::string(300, 'x')}, {"text", "grüße\n\0"}};
    const std::string bytes = ToArray(map);
    EXPECT_EQ(FromArray(bytes), map);
    EXPECT_EQ(FromArray(ToArray({})), TextMap());

    EXPECT_FALSE(FromArray("{}"));
    EXPECT_FALSE(FromArray(bytes + "x"));
    // Every proper prefix is refused, from no bytes to one short of all, so a copy cut off midway
    // is never taken for a smaller map.
    for (size_t size = 0; size < bytes.size(); ++size) EXPECT_FALSE(FromArray(bytes.substr(0, size))) << size;
    // An object of some class, a count beyond the end, a negative one, a member that is no text.
    for (auto [place, value] : {std::pair{17, 5}, {25, 0x7f}, {25, 0xff}, {26, 9}}) {
        std::string forged = bytes;
        forged[size_t(place)] = char(value);
        EXPECT_FALSE(FromArray(forged)) << place;
    }
}

/// One phone with its account in a folder; a second phone shares the folder but not the store.
class CloudTest : public testing::Test {
  protected:
    // Decides at each call whether to fail, to wait or to pass it on to the folder. Held answers
    // collect in a list that a test runs by hand, even after the caller is gone.
    struct Games : LocalGamesService {
        // The failure is a reference to the fixture's field, so a test can change it after loading
        // and the running game meets it at its next call.
        Games(const std::filesystem::path& folder, Failure& fails)
            : LocalGamesService(folder, {}), fails(fails) {}
        void SignIn(std::function<void(SignInStatus)> done) override {
            if (fails == Failure::SilentSignIn)
                return waiting.push_back([done] { done(SignInStatus::Success); });
            done(fails == Failure::SignIn ? SignInStatus::Canceled : SignInStatus::Success);
        }
        void Open(const std::string& name, std::function<void(RequestStatus, SavedGame)> done) override {
            // The whole call is held, so the folder is not opened until the test runs the closure,
            // and this object must still be alive then.
            if (fails == Failure::NoAnswer)
                return waiting.push_back([=, this] { LocalGamesService::Open(name, done); });
            if (fails == Failure::Open) return done(RequestStatus::TimeoutError, {});
            LocalGamesService::Open(name, done);
        }
        void Read(const SavedGame& game, std::function<void(RequestStatus, std::string)> done) override {
            if (fails == Failure::Read) return done(RequestStatus::InternalError, "");
            // The bytes are read now and only their delivery waits, so they can be older than the
            // account's copy when they arrive.
            if (isReadAnsweredLate)
                return LocalGamesService::Read(game, [=, this](RequestStatus status, std::string bytes) {
                    waiting.push_back([=] { done(status, bytes); });
                });
            LocalGamesService::Read(game, done);
        }
        void Commit(const SavedGame& game, std::string bytes,
                    std::function<void(RequestStatus)> done) override {
            if (fails == Failure::Commit) return done(RequestStatus::InternalError);
            // The copy is stored at once and only the confirmation waits: the account has the
            // bytes before the game knows it.
            if (isCommitAnsweredLate)
                return LocalGamesService::Commit(game, std::move(bytes), [=, this](RequestStatus status) {
                    waiting.push_back([=] { done(status); });
                });
            LocalGamesService::Commit(game, bytes, done);
        }
        Failure& fails;
        bool isReadAnsweredLate = false, isCommitAnsweredLate = false;
        std::vector<std::function<void()>> waiting;
    };

    CloudTest() { engine::Preferences::Open(folder.Path() / "preferences.db"); }
    ~CloudTest() override { engine::Preferences::Close(); }

    /// Starts the phone's game anew.
    void Load() {
        // Called for its side effect: writes still pending in the old game go out before its
        // services are replaced.
        if (cloud) InTheCloud("");
        games = std::make_shared<Games>(account, fails);
        authenticator = std::make_unique<AuthenticatorService>(games);
        cloud = std::make_unique<RemoteSavedValuesService>(games, *authenticator);
        // The cloud's part comes first, so a result like "a+b" shows which side gave what, and
        // whether a part was joined twice.
        cloud->SetMerge("purchases", [](auto& cloud, auto& local) { return cloud + "+" + local; });
        Initialize();
    }
    void Initialize() {
        answers.clear();
        authenticator->Authenticate({});
        cloud->Initialize([this](bool isOk) { answers.push_back(isOk); });
        EXPECT_THAT(answers, ElementsAre());
        world.Pass();
    }
    /// The device stores a text first; then it goes to the account.
    std::string InTheCloud(const std::string& key) {
        world.Pass();
        engine::Routines::StepEndOfFrame();
        std::string found = "unreadable";
        LocalGamesService service(account, {});
        service.Open("google_save_data", [&](auto, const auto& game) {
            service.Read(game, [&](auto, const std::string& bytes) {
                // A missing key gives an empty text, because indexing adds it to this local map.
                // Bytes that are no map leave "unreadable".
                if (auto map = FromArray(bytes)) found = (*map)[key];
            });
        });
        return found;
    }
    // Writes past the phone's services, as another phone would, so the running game learns of it
    // only by reading.
    void Overwrite(const std::string& bytes) {
        LocalGamesService(account, {}).Commit({"google_save_data", "", 0}, bytes, [](auto) {});
    }

    test::World world;
    test::TemporaryFolder folder;
    /// Not there before the first saved game.
    const std::filesystem::path account = folder.Path() / "cloud";
    Failure fails = Failure::None;
    std::shared_ptr<Games> games;
    std::unique_ptr<AuthenticatorService> authenticator;
    std::unique_ptr<IRemoteCloudService> cloud;
    std::vector<bool> answers;
};

TEST_F(CloudTest, ASignInAnsweredAfterARestartTellsNobody) {
    games = std::make_shared<Games>(account, fails);
    fails = Failure::SilentSignIn;
    authenticator = std::make_unique<AuthenticatorService>(games);
    authenticator->Authenticate([](bool) { ADD_FAILURE(); });
    // The restart destroys the first authenticator while its request is open. The late success
    // must reach neither the old callback nor the new object, which has not asked yet.
    authenticator = std::make_unique<AuthenticatorService>(games);
    games->waiting.at(0)();
    EXPECT_FALSE(authenticator->IsAuthenticated());
}

TEST_F(CloudTest, WhatOnePhoneBoughtReachesTheNext) {
    Load();
    EXPECT_THAT(answers, ElementsAre(true));
    cloud->SetString("purchases", "gems");
    cloud->SetString("infinity", "True");
    // An empty store turns the next start into a second phone, which can know the values only from
    // the account. Load sends the pending writes first.
    engine::Preferences::DeleteAll();
    Load();
    EXPECT_EQ(cloud->GetString("purchases"), "gems");
    EXPECT_EQ(cloud->GetString("infinity", "False"), "True");
    EXPECT_EQ(cloud->GetString("unknown", "fallback"), "fallback");

    cloud->ClearAll();
    EXPECT_EQ(cloud->GetString("purchases"), "gems");
    cloud->SetString("new", "1");
    EXPECT_EQ(InTheCloud("purchases"), "gems");
}

TEST_F(CloudTest, TheAccountNeverKnowsMoreThanADeviceThatDies) {
    Load();
    cloud->SetString("purchases", "gems");
    std::string told;
    // Asks the games service directly, since InTheCloud would let a frame pass first and hide that
    // the account is written after the device.
    games->Open("google_save_data", [&](auto, const auto& game) {
        games->Read(game, [&](auto, const std::string& bytes) { told = bytes; });
    });
    EXPECT_EQ(told, "") << "the purchase would be granted again, and counted twice";
    EXPECT_EQ(InTheCloud("purchases"), "gems");
}

TEST_F(CloudTest, NothingIsWrittenOverACopyThatCouldNotBeRead) {
    Load();
    cloud->SetString("purchases", "gems");
    EXPECT_EQ(InTheCloud("purchases"), "gems");
    for (Failure failure : {Failure::Read, Failure::Open, Failure::SignIn}) {
        engine::Preferences::DeleteAll();
        fails = failure;
        Load();
        EXPECT_THAT(answers, ElementsAre(false));
        // The phone accepts these values although it read nothing, but a copy made from them alone
        // would wipe the "gems" from the account.
        cloud->SetString("infinity", "False");
        cloud->SetString("fresh", "yes");
        EXPECT_EQ(cloud->GetString("fresh"), "yes");
        EXPECT_EQ(InTheCloud("purchases"), "gems") << int(failure);
        fails = Failure::None;
        Initialize();
        EXPECT_THAT(answers, ElementsAre(true));
        EXPECT_EQ(cloud->GetString("purchases"), "gems");
        EXPECT_EQ(InTheCloud("fresh"), "yes");
    }
}

TEST_F(CloudTest, AWriteAfterAFailedReadReadsFirstAndJoinsBoth) {
    Load();
    cloud->SetString("purchases", "a");
    cloud->SetString("other", "cloud");
    EXPECT_EQ(InTheCloud("other"), "cloud");
    fails = Failure::Read;
    Load();
    cloud->SetString("purchases", "b");
    cloud->SetString("other", "local");
    fails = Failure::None;
    // The read still owed comes before this write. "purchases" has a merge and becomes "a+b",
    // "other" has none and keeps the account's value, and "third", known only to the phone, is
    // added.
    cloud->SetString("third", "c");
    EXPECT_EQ(InTheCloud("purchases"), "a+b");
    EXPECT_EQ(InTheCloud("other"), "cloud");
    EXPECT_EQ(InTheCloud("third"), "c");
}

TEST_F(CloudTest, PhonesOfOneAccountKeepWhatTheOthersBought) {
    Load();
    cloud->SetString("purchases", "a");
    EXPECT_EQ(InTheCloud("purchases"), "a");
    Overwrite(ToArray({{"purchases", "a+b"}, {"infinity", "True"}}));
    // The phone has not changed "a" since it last agreed with the account, so it takes "a+b" over
    // as it is. Joining here would give "a+b+a".
    cloud->SetString("other", "1");
    EXPECT_EQ(InTheCloud("infinity"), "True");
    EXPECT_EQ(cloud->GetString("purchases"), "a+b");
    cloud->SetString("purchases", "cleared");
    EXPECT_EQ(InTheCloud("purchases"), "cleared") << "it knew what it replaced";

    // Both buy at the same time, and this phone has a bad line.
    Overwrite(ToArray({{"purchases", "c"}, {"infinity", "True"}}));
    fails = Failure::Read;
    // The phone last knew "cleared"; since then the account went to "c" and the phone to "d". Both
    // sides changed, so they are joined once reading works again.
    cloud->SetString("purchases", "d");
    EXPECT_EQ(InTheCloud("purchases"), "c");
    fails = Failure::None;
    cloud->SetString("other", "2");
    EXPECT_EQ(InTheCloud("purchases"), "c+d");
}

TEST_F(CloudTest, ASecondAccountGetsNothingFromTheFirst) {
    Load();
    cloud->SetString("purchases", "a");
    EXPECT_EQ(InTheCloud("purchases"), "a");
    Overwrite(ToArray({{"infinity", "True"}}));
    Initialize();
    // The new copy has no "purchases", and the phone has not changed its "a" since sending it, so
    // this write must leave it out.
    cloud->SetString("other", "1");
    EXPECT_EQ(InTheCloud("purchases"), "");
    EXPECT_EQ(InTheCloud("infinity"), "True");
}

TEST_F(CloudTest, OnlyAnAccountWithoutACopyGetsWhatTheDeviceKnows) {
    Load();
    cloud->SetString("purchases", "a");
    EXPECT_EQ(InTheCloud("purchases"), "a");
    Overwrite(ToArray({{"infinity", "True"}}));
    Load();
    EXPECT_EQ(cloud->GetString("purchases", "none"), "none") << "the last account's";

    // The copy was lost. A first write must not cut the player off from the rest.
    Overwrite("");
    Load();
    EXPECT_EQ(cloud->GetString("purchases"), "a");
    cloud->SetString("other", "1");
    EXPECT_EQ(InTheCloud("other"), "1");
    // A copy exists again by now. Had the write put only "other" into it, this start would hide
    // the purchases as the earlier one did.
    Load();
    EXPECT_EQ(cloud->GetString("purchases"), "a");
}

TEST_F(CloudTest, WhatTheAccountLacksIsMadeUpForAtTheNextStart) {
    Load();
    cloud->SetString("purchases", "a");
    fails = Failure::SignIn;
    Load();
    cloud->SetString("purchases", "b");
    cloud->SetString("new", "c");
    fails = Failure::None;
    Load();
    EXPECT_EQ(InTheCloud("purchases"), "a+b");
    EXPECT_EQ(InTheCloud("new"), "c");
    // One more start must find nothing left to join; joining again would give "a+b+a+b".
    Load();
    EXPECT_EQ(cloud->GetString("purchases"), "a+b") << "joined once only";
}

TEST_F(CloudTest, AnUnreadableCopyIsAFailureAtOnceAndPutAside) {
    Overwrite("no saved game");
    Load();
    EXPECT_THAT(answers, ElementsAre(false));
    // Unlike a failed read, bytes that are no map do not block later writes. They are kept under a
    // second name first.
    cloud->SetString("key", "value");
    EXPECT_EQ(InTheCloud("key"), "value");
    std::string aside;
    games->Open("google_save_data_unreadable", [&](auto, const auto& game) {
        games->Read(game, [&](auto, const std::string& bytes) { aside = bytes; });
    });
    EXPECT_EQ(aside, "no saved game");
}

TEST_F(CloudTest, ALateAnswerIsNotReportedButIsNotLostEither) {
    Load();
    cloud->SetString("purchases", "gems");
    fails = Failure::NoAnswer;
    std::vector<std::string> reports;
    auto connection = config::ErrorEvents().Subscribe(
        [&](const config::ErrorEvent& event) { reports.push_back(event.Message); });
    Load();
    // Nothing is reported after 9.8, and 0.5 more brings the failure, so the limit lies near 10.
    world.Pass(9.8);
    EXPECT_THAT(answers, ElementsAre());
    world.Pass(0.5);
    EXPECT_THAT(answers, ElementsAre(false));
    EXPECT_THAT(reports, ElementsAre("Remote Cloud Initialize Failed: Remote Cloud Initialize Timeout!"));
    games->waiting[0]();
    world.Pass();
    EXPECT_EQ(answers.size(), 1u);
    EXPECT_EQ(cloud->GetString("purchases"), "gems");
}

TEST_F(CloudTest, AFailedWriteIsMadeUpForByTheNext) {
    Load();
    fails = Failure::Commit;
    cloud->SetString("a", "1");
    fails = Failure::None;
    cloud->SetString("b", "2");
    EXPECT_EQ(InTheCloud("a"), "1");
}

TEST_F(CloudTest, WhatThisPhoneHasSentItselfIsNoNews) {
    Load();
    // Each text is stored while its confirmation is still out. A read before writing "b" can then
    // find the phone's own "a", which must not be joined to "a+b" like another phone's change.
    games->isCommitAnsweredLate = true;
    for (const char* text : {"a", "b", "c"}) {
        cloud->SetString("purchases", text);
        EXPECT_EQ(InTheCloud("purchases"), text);
    }
    cloud->SetString("purchases", "d");
    // The list is emptied before it is run, because an answer may set off calls that add to it,
    // and a vector must not grow while it is walked.
    for (const auto& answer : std::exchange(games->waiting, {})) answer();
    EXPECT_EQ(InTheCloud("purchases"), "d");
    EXPECT_EQ(cloud->GetString("purchases"), "d");
}

TEST_F(CloudTest, ACopyReadBeforeTheLastCommitSetsNothingBack) {
    Load();
    cloud->SetString("purchases", "a");
    EXPECT_EQ(InTheCloud("purchases"), "a");
    games->isReadAnsweredLate = true;
    for (const char* key : {"purchases", "other"}) {
        cloud->SetString(key, "b");
        EXPECT_EQ(InTheCloud("purchases"), "a");
    }
    games->isReadAnsweredLate = false;
    // The held bytes still say "a". Those delivered after "b" is committed are older than that
    // commit and must not undo it.
    for (const auto& answer : std::exchange(games->waiting, {})) answer();
    EXPECT_EQ(cloud->GetString("purchases"), "b");
    EXPECT_EQ(InTheCloud("purchases"), "b");
}

TEST_F(CloudTest, TheAccountsCopyIsDeletedThoughTheGameBeginsAnewMeanwhile) {
    Load();
    cloud->SetString("purchases", "gems");
    EXPECT_EQ(InTheCloud("purchases"), "gems");
    // The deletion is held at its opening. It has to finish without the cloud service, while the
    // fixture keeps the games service alive for it.
    fails = Failure::NoAnswer;
    cloud->ClearAll();
    cloud->Initialize({});
    cloud.reset();
    for (const auto& answer : std::exchange(games->waiting, {})) answer();
    EXPECT_FALSE(std::filesystem::exists(account / "google_save_data.save"));
}

}  // namespace
