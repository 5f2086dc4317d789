/*
 * Checks the exact events that game actions turn into. The fixture puts made-up numbers behind the
 * global Sources and gives the service a backend that writes each event as one line of text. A
 * test calls the service, directly or through a wrapper, and compares the lines in the order they
 * were sent. Preferences and the clock are reset around each test, because counts and things told
 * once are remembered between calls.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/preferences.h"
#include "engine/time.h"
#include "frame/time_utils.h"
#include "services/analytics/analytics_service.h"
#include "services/analytics/live_ops_event_analytic_wrapper.h"
#include "support/settings.h"

using namespace services;
using frame::LevelTypes;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Gives levels and watched rewards separate lists of tokens, looked up by the count that was
// reached.
constexpr char Tokens[] = R"({"Day90Token": "d90", "AnyLevelToken": "any", "AnyRewardedToken": "",
    "_tokens": [{"LevelNumber": 5, "Token": "five"}, {"LevelNumber": 7, "Token": ""}],
    "_rewardedCountTokents": [{"LevelNumber": 3, "Token": "three"}]})";

class AnalyticsTest : public testing::Test {
  protected:
    // Writes the call's name, a space and the arguments as JSON, with the groups straight after
    // them if there are some. The expected texts below depend on this form.
    struct Backend : platform::IAnalyticsBackend {
        explicit Backend(std::vector<std::string>& sent) : sent(sent) {}
        void Send(const platform::AnalyticsEvent& event) override {
            sent.push_back(event.Call + " " + ToJson(event.Args) +
                           (event.Groups.empty() ? "" : ToJson(event.Groups)));
        }
        std::vector<std::string>& sent;
    };

    AnalyticsTest() {
        engine::Preferences::DeleteAll();
        engine::Time::Reset();
        // From here on time moves only when a test advances it, which makes the ninety days exact.
        engine::Time::SetManual(true);
        frame::TimeUtils::Reset();
        Sources.Energy = [](EnergyType type) { return type == EnergyType::Blue ? 8 : 50; };
        Sources.Gems = [] { return 12; };
        Sources.GemsSpent = [] { return 3; };
        // Looks the book up with [], so an unknown id becomes a book with zero counts.
        Sources.Activity = [this](const std::string& id) { return books[id]; };
        Sources.CountMerge = [this](const std::string& id) { ++books[id].MergeCount; };
        Sources.Progress = [](const std::string&) { return AnalyticsSources::BookProgress{4, 2}; };
        Sources.Level = [](const std::string& id) {
            // Ids other than "farm" have no name and level 9, which is how an event without a
            // known book can be recognized.
            return id == "farm" ? AnalyticsSources::BookLevel{"Sunny Farm", 3}
                                : AnalyticsSources::BookLevel{"", 9};
        };
    }
    ~AnalyticsTest() override {
        // The functions hold this fixture's address, so they must go before it does.
        Sources = {};
        engine::Preferences::DeleteAll();
        engine::Time::Reset();
        frame::TimeUtils::Reset();
    }

    std::map<std::string, AnalyticsSources::BookActivity> books;
    // Declared before analytics, whose backend keeps a reference to it: it is built earlier and
    // destroyed later.
    std::vector<std::string> sent;
    AnalyticsService analytics{std::make_unique<Backend>(sent)};
    const LevelMission farm{LevelTypes::Merge, "Sunny Farm", 3, "farm"};
};

// The end of a level adds what was played to the balances. A merge level reports 90.5 seconds with
// its deals and merges, while a delivery book reports its own 7 seconds and neither merges nor
// economy. The level's name is sent in small letters with underscores.
TEST_F(AnalyticsTest, ALevelIsToldWithWhatThePlayerHas) {
    books["farm"] = {.MergeCount = 40, .DealCount = 6, .SecondsInMerge = 90.5f, .SecondsInStickerBook = 7};
    analytics.SendLevelStart(farm);
    analytics.SendLevelEnd(farm);
    auto book = farm;
    book.LevelType = LevelTypes::Delivery_StickerBook;
    analytics.SendLevelEnd(book);
    const std::string mission = R"("missionName":"sunny_farm","missionID":3,"missionAttempt":1})";
    EXPECT_THAT(
        sent, ElementsAre(R"(MissionStarted {"missionType":"main",)" + mission +
                              R"({"economy_data":{"meta_currency_balance":50,"gem_balance":12}})",
                          R"(MissionCompleted {"missionType":"main",)" + mission +
                              R"({"gameplay_data":{"time_in_level":90.5},)"
                              R"("economy_data":{"meta_currency_balance":50,"gem_balance":12,"gem_spent":3},)"
                              R"("merge_data":{"deal_count":6,"merge_count":40}})",
                          R"(MissionCompleted {"missionType":"delivery_sticker_book",)" + mission +
                              R"({"gameplay_data":{"time_in_level":7.0}})"));
}

TEST_F(AnalyticsTest, EachBookTellsEvery35thOfItsOwnMerges) {
    auto reef = farm;
    reef.StickerBookId = "reef";
    // Makes 68 merges, 34 for each book. A count shared by both would have reached 35 within the
    // loop, so the silence after it proves that they are kept apart.
    for (int i = 0; i < 34; ++i) analytics.SendStickerMerged(farm), analytics.SendStickerMerged(reef);
    EXPECT_THAT(sent, IsEmpty());
    analytics.SendStickerMerged(farm);
    EXPECT_THAT(sent, ElementsAre(HasSubstr("MissionStep")));
    // The stored total does run over both books: 34 + 34 + 1.
    EXPECT_EQ(engine::Preferences::GetInt("MergedStickersCount"), 69);
}

// At 70 merges an event's board reports step 14, as 70 / 5, and the story's board step 2, as 70 /
// 35. With 71 the calls are repeated, yet two messages are all that go out.
TEST_F(AnalyticsTest, BoardsOfEventsCountTheirStepsEachInTheirWay) {
    LiveOpsEventAnalyticWrapper story(analytics);
    books["farm"].MergeCount = 70;
    analytics.SendEventStep({MissionName::main, "Fruit Drop", "farm"});
    story.StepMain("Sweet Home", "farm", EnergyType::Special);
    books["farm"].MergeCount = 71;
    analytics.SendEventStep({MissionName::main, "Fruit Drop", "farm"});
    story.StepMain("Sweet Home", "farm", EnergyType::Special);
    EXPECT_THAT(sent, ElementsAre(HasSubstr(R"("step_count":14,"step_name":5)"),
                                  testing::AllOf(HasSubstr("sweet_home_main"),
                                                 HasSubstr(R"("step_count":2,"step_name":5)"))));
    analytics.SendEventStep({MissionName::sticker_book, "Fruit Drop", "farm"});
    EXPECT_THAT(sent.back(), HasSubstr(R"("step_count":2,"step_name":2)"));
}

// The number belongs to the step and not to the message: "merge" and "merge_2" both carry 1, and
// "spawn" is the next step with 2. A start and an end are each told once, so the repeated calls
// add nothing.
TEST_F(AnalyticsTest, ATutorialStepIsToldOnceAndNumbered) {
    analytics.SendTutorMissionStart(TutorStep::merge);
    analytics.SendTutorMissionStart(TutorStep::merge, "2");
    analytics.SendTutorMissionStart(TutorStep::merge);
    analytics.SendTutorMissionEnd(TutorStep::merge);
    analytics.SendTutorMissionEnd(TutorStep::merge);
    analytics.SendTutorMissionStart(TutorStep::spawn);
    EXPECT_THAT(sent, ElementsAre(HasSubstr(R"("missionName":"merge","missionID":1)"),
                                  HasSubstr(R"("missionName":"merge_2","missionID":1)"),
                                  HasSubstr(R"("missionName":"merge","missionID":1)"),
                                  HasSubstr(R"("missionName":"spawn","missionID":2)")));
}

TEST_F(AnalyticsTest, EconomyEventsNameTheMissionPlayedLastAndTheBalances) {
    analytics.SetCurrencyBalance("Hard", "gems", 5);
    // A balance is replaced by its latest value, here 4, while developer data keeps what was set
    // first.
    analytics.SetCurrencyBalance("Hard", "gems", 4);
    analytics.AddDeveloperData("player_profile_id", "me");
    analytics.AddDeveloperData("player_profile_id", "someone else");
    // Sent before a book has been played, so the mission falls back to "main" with the fixture's
    // level 9. After the two assignments below, the next event names the farm.
    analytics.SendEconomyEvent("hint", {.items = {{"hint", "booster", 2}}}, {});
    frame::Constants::LastActiveStickerBookId = "farm";
    frame::Constants::LastActiveLevelType = LevelTypes::StickerBook;
    analytics.SendEconomyEvent("hint", {}, {});
    EXPECT_THAT(
        sent,
        ElementsAre(
            R"(Economy {"transactionName":"hint","spent":{"items":[{"itemName":"hint","itemType":"booster",)"
            R"("itemAmount":2.0}],"virtualCurrencies":[]},"received":{"items":[],"virtualCurrencies":[]},)"
            R"("placement":"General","balances":{"Hard/gems":4},"developerData":{"player_profile_id":"me"}})"
            R"({"mission_data":{"mission_type":"main","mission_name":"","mission_id":9,"mission_attempt":1}})",
            HasSubstr(R"("mission_type":"sticker_book","mission_name":"sunny_farm","mission_id":3)")));
}

TEST_F(AnalyticsTest, AnEventHasEachGroupOnce) {
    EconomyAdditionalDataParameter economy;
    economy.AppendGemSpent();
    // The extra brackets keep the macro from splitting its argument at the comma.
    EXPECT_THROW((AdditionalData{economy, economy}), std::logic_error);
    // Numbers outside the known level types get an error name, so an event can still be sent.
    EXPECT_EQ(GetMissionType(LevelTypes(5)), "level_type_error");
    EXPECT_EQ(GetMissionType(LevelTypes(-1)), "level_type_error");
}

// One of the two names is enough. The cohort is then told twice, under two spellings of the event
// and with its fields in a different order.
TEST_F(AnalyticsTest, AnExperimentWithoutAnyNameIsNotTold) {
    analytics.SendAbCohortEvent("", "");
    EXPECT_THAT(sent, IsEmpty());
    analytics.SendAbCohortEvent("b", "");
    EXPECT_THAT(sent, ElementsAre(R"(abCohort {"experimentCohort":"b","experimentName":""})",
                                  R"(AbCohort {"experimentName":"","experimentCohort":"b"})"));
}

TEST_F(AnalyticsTest, MilestonesGoOutUnderTheirTokens) {
    test::Settings settings{{"AttributionConfig", Tokens}};
    for (int count : {5, 6, 7}) analytics.SendLevelCompleteCountToTrackers(count);
    const std::string five =
        R"({"callbackParameters":{"level_complete":"5"},"partnerParameters":{"level_complete":"5"}})";
    // Level 5 sends three events, its own, the one for any level and the plain count. Levels 6 and
    // 7 send two each, which makes 7. Stops the test on a mismatch, because the lines below read
    // by index.
    ASSERT_EQ(sent.size(), 7u);
    EXPECT_EQ(sent[0], "five " + five);
    EXPECT_EQ(sent[1], "any " + five);
    EXPECT_EQ(sent[2], "level_complete_5 {}");
    EXPECT_THAT(sent[5], HasSubstr(R"(any {"callbackParameters":{"level_complete":"7"})"));
    sent.clear();
    analytics.SendRewardWatchedCount(3);
    analytics.SendRewardWatchedCount(4);
    // The third reward has a token and sends two events, the fourth sends only the plain count.
    EXPECT_THAT(sent, ElementsAre(HasSubstr("three "), "watch_rewarded_3 {}", "watch_rewarded_4 {}"));
    analytics.SendCustomAdImpressionEvent(
        "unit", {.Format = platform::AdFormat::Rewarded, .CreativeId = "", .NetworkName = "network"});
    EXPECT_EQ(sent.back(), R"(custom_ad_impression {"ad_format":"rewarded","ad_platform":"VeskAds",)"
                           R"("ad_source":"network","ad_unit_name":"unit"})");
}

// Exactly ninety days, 7,776,000 seconds, are not enough, and one second more is. The event
// carries the level count of the call that sent it, 3, and the call with 4 stays silent.
TEST_F(AnalyticsTest, TheNinetiethDayIsToldOnceAndNeedsAToken) {
    constexpr int ninetyDays = 90 * 24 * 3600;
    test::Settings settings{{"AttributionConfig", Tokens}};
    analytics.SendDay90(1);
    engine::Time::Advance(ninetyDays);
    analytics.SendDay90(2);
    EXPECT_THAT(sent, IsEmpty());
    engine::Time::Advance(1);
    analytics.SendDay90(3);
    analytics.SendDay90(4);
    EXPECT_THAT(sent, ElementsAre(HasSubstr(R"(d90 {"callbackParameters":{"level_complete_d90":"3"})")));
}

TEST_F(AnalyticsTest, FailuresAreReportedWhenTheSettingsAskForIt) {
    // Without settings an ordinary error is dropped, while a forced one goes out at once.
    config::SendErrorEvent(config::ErrorEventType::Error, "too early");
    config::ForceSendErrorEvent(config::ErrorEventType::Error, "urgent");
    EXPECT_THAT(sent, ElementsAre(R"(ErrorEvent {"errorType":4,"message":"urgent"})"));
    test::Settings settings{{"GeneralParams", R"({"IsErrorEventsEnabled": true})"}};
    auto& service = frame::Service<config::IRemoteSettingsService>();
    // The settings now allow errors, but their service has not been initialized, so this one is
    // dropped too.
    config::SendErrorEvent(config::ErrorEventType::Error, "still too early");
    service.Initialize({}, {});
    // Lets the initialization take effect before the next error is sent.
    engine::Routines::StepFrame();
    config::SendErrorEvent(config::ErrorEventType::Info, "heard");
    EXPECT_THAT(sent, ElementsAre(HasSubstr("urgent"), R"(ErrorEvent {"errorType":2,"message":"heard"})"));
    // Leaves no routine from this test to run on in the next one.
    engine::Routines::Reset();
}

}  // namespace
