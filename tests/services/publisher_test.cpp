/*
 * Checks when a player is told of a changed privacy policy, how a notice's language and version
 * numbers are handled, and what the support chat sends along. The fixture sets today's date,
 * publishes a policy through a scripted core and collects notices through the ShowUI hook instead
 * of a screen. Each Start stands for one start of the game: it builds a new manager and
 * acknowledges a notice that came up. Install and Publish change what the next Start finds.
 */
#include <gmock/gmock.h>

#include "platform/device.h"
#include "platform/local_vesk_core.h"
#include "services/publisher/privacy_policy.h"
#include "services/publisher/support_chat.h"
#include "services/publisher/vesk_user_data.h"
#include "services/world.h"

namespace services {
namespace {

using frame::TimeSave;
using platform::AnalyticsValues;
using Manager = PrivacyPolicyUpdateManager;

/// The seventh of March; the policy changes on the fifth.
class PublisherTest : public testing::Test {
  protected:
    // The world member is constructed before this body runs, so its reset of the clock can't undo
    // the date set here.
    PublisherTest() {
        SetToday({2025, 3, 7, 12, 0, 0});
        Publish(
            R"({"Enable": true, "Id": "v2", "Date": "2025-03-05", "Details": {"EN": "{APP_NAME} has changed"}})");
        Manager::ShowUI = [this](const Manager::Notice& notice, auto okay) {
            shown.push_back(notice);
            // Kept rather than called here, so that Start can acknowledge after Initialize has
            // returned.
            acknowledge = std::move(okay);
        };
    }
    ~PublisherTest() override {
        // The hook outlives the fixture and holds its address, so it must be emptied before the
        // members are gone.
        Manager::ShowUI = {};
        platform::SetVeskCore(nullptr);
    }
    static void SetToday(const TimeSave& date) {
        // The shift is the distance from the present clock to the wanted date: from noon on the
        // seventh to noon on the ninth it is 172800 seconds.
        engine::Time::ShiftDeviceClock(int64_t(date.Date()) - engine::Time::DeviceClock());
        frame::TimeUtils::Reset();
    }
    static void Publish(const std::string& policy) {
        platform::LocalVeskCore::Behaviour behaviour;
        behaviour.PrivacyPolicy = policy;
        platform::SetVeskCore(std::make_unique<platform::LocalVeskCore>(behaviour));
    }
    /// A player who installed this version on this day.
    static void Install(const TimeSave& date, const char* version) {
        engine::Preferences::SetString("vesk_install_date", frame::ToJson(date));
        engine::Preferences::SetString("vesk_install_version", version);
    }
    void Start() {
        Manager manager;
        manager.Initialize([](const auto& adsStarted) { adsStarted(); });
        // The exchange empties the member before the call, so an okay is given once and a later
        // Start without a notice calls nothing. The manager is still alive at this point.
        if (acknowledge) std::exchange(acknowledge, nullptr)();
    }

    test::World world;
    std::vector<Manager::Notice> shown;
    std::function<void()> acknowledge;
};

// Installed on the first, policy dated the fifth, today the seventh: the change lies between the
// installation and today, so it is told.
TEST_F(PublisherTest, WhoWasThereBeforeIsToldOnceOfANewPolicy) {
    Install({2025, 3, 1}, "0.9");
    Start();
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_EQ(shown[0].Details, "Stickerloom has changed");
    EXPECT_EQ(shown[0].Header, "Privacy Policy Update");
    // The same Id, once acknowledged, stays quiet; v3 below is a new one and is told again.
    Start();
    EXPECT_EQ(shown.size(), 1u);
    Publish(R"({"Enable": true, "Id": "v3", "Date": "2025-03-06"})");
    Start();
    EXPECT_EQ(shown.size(), 2u);
}

TEST_F(PublisherTest, NobodyElseIsTold) {
    struct {
        const char* why;
        TimeSave install;
        const char *version, *policy;
    } rows[] = {{"installed today", {2025, 3, 7}, "0.9", R"({"Enable": true, "Date": "2025-03-08"})"},
                {"came after the change", {2025, 3, 6}, "0.9", R"({"Enable": true, "Date": "2025-03-05"})"},
                {"not yet", {2025, 3, 1}, "0.9", R"({"Enable": true, "Date": "2025-03-08"})"},
                {"switched off", {2025, 3, 1}, "0.9", R"({"Date": "2025-03-05"})"},
                {"no date", {2025, 3, 1}, "0.9", R"({"Enable": true})"},
                {"a wrong date", {2025, 3, 1}, "0.9", R"({"Enable": true, "Date": "5.3.2025"})"},
                {"no answer", {2025, 3, 1}, "0.9", ""},
                {"the same version, for the first time",
                 {2025, 3, 1},
                 "1.0.0",
                 R"({"Enable": true, "Date": "2025-03-05"})"}};
    for (const auto& row : rows) {
        // Without this, an acknowledgement from one row could silence the next, which would then
        // pass for the wrong reason.
        engine::Preferences::DeleteAll();
        Install(row.install, row.version);
        Publish(row.policy);
        Start();
        EXPECT_TRUE(shown.empty()) << row.why;
        shown.clear();
    }
    // The ads package has been there since today: later policies count, this one does not.
    Start();
    // The last row is still in force here: its preferences and its policy of the fifth.
    EXPECT_TRUE(shown.empty());
    Publish(R"({"Enable": true, "Id": "v4", "Date": "2025-03-09"})");
    // A date still ahead keeps the notice away, as in the row "not yet", so the clock has to reach
    // the ninth first.
    SetToday({2025, 3, 9, 12, 0, 0});
    Start();
    EXPECT_EQ(shown.size(), 1u);
}

TEST(Publisher, LanguagesAndVersions) {
    PrivacyPolicyUpdateConfig config{.Header = {{"EN", "Hello"}, {"DE", "Hallo"}}};
    // The part before the dash picks the text, so de-AT finds DE; a language without a text of its
    // own, or none at all, gets EN.
    for (auto [language, header] :
         {std::pair("de-AT", "Hallo"), {"fr", "Hello"}, {"", "Hello"}, {"en", "Hello"}, {"sv", "Hello"}})
        EXPECT_EQ(Manager::MakeNotice(config, language).Header, header) << language;
    // Parts compare as numbers, so 10 beats 9 where text would not, and a missing part counts as
    // zero: 1.0 is no newer than 1.0.0.
    EXPECT_TRUE(IsNewerVersion("1.10", "1.9.5"));
    EXPECT_TRUE(IsNewerVersion("1.0.1", "1.0"));
    EXPECT_FALSE(IsNewerVersion("1.0", "1.0.0"));
    EXPECT_FALSE(IsNewerVersion("0.9", "1.0"));
}

TEST_F(PublisherTest, SupportSeesWhoAsks) {
    struct Chat : platform::ISupportChat {
        // The chat under test owns this object, so it writes to a string outside that the test can
        // still read.
        explicit Chat(std::string& seen) : seen(seen) {}
        void ShowConversation(const std::string& configuration) override { seen = configuration; }
        void RequestUnreadMessageCount() override {}
        std::string& seen;
    };
    Install({2025, 3, 1, 8, 5, 9}, "1.0.0");
    std::string seen;
    VeskSupportChat chat(std::make_unique<Chat>(seen));
    std::vector<bool> answers;
    chat.ShowConversation({{"device_id", "mine"}, {"mood", "good"}},
                          [&](bool isOpen) { answers.push_back(isOpen); });
    // From 08:05:09 on the first to noon on the seventh are six full days, hence the tenure of 6.
    // Each part is sought by itself, so the order of the fields is free.
    for (const char* part : {R"("register_time":{"type":"singleline","value":"03/01/2025 08:05:09"})",
                             R"("player_30d":{"type":"number","value":"0"})", R"("PlayerTenure":6)",
                             R"("last_inter_list":"[]")", R"("last_banner":"-")", R"("device_id":"mine")",
                             R"("mood":"good")", R"("Is_Payer":{"type":"checkbox","value":"False"})"})
        EXPECT_THAT(seen, testing::HasSubstr(part));
    platform::SetVeskCore(std::make_unique<platform::LocalVeskCore>(
        platform::LocalVeskCore::Behaviour{.Fails = platform::LocalVeskCore::Failure::Error}));
    // With a core that fails, the same chat must still answer, this time with false.
    chat.ShowConversation({}, [&](bool isOpen) { answers.push_back(isOpen); });
    EXPECT_THAT(answers, testing::ElementsAre(true, false));
}

}  // namespace
}  // namespace services
