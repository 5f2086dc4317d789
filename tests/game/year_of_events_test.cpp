#include <gtest/gtest.h>

#include <fstream>
#include <map>
#include <set>
#include <sstream>

#include "engine/random.h"
#include "events/piggy_bank/piggy_bank_event.h"
#include "game/player.h"
#include "live/battle_pass.h"
#include "live/events_system.h"
#include "platform/event_calendar.h"

using namespace live;
using enum frame::UniqueEventState;

namespace {

/// What a player saw of one run.
struct Life {
    UniqueEventType type{};
    std::vector<UniqueEventState> states;
    int started = 0, settled = 0;
    bool hasAnnouncement = false, hasEnding = false;
};

/// The shipped calendar with the game's own events and contents, looked at every six hours of a year by
/// somebody who is there when `isThere` says so. Every look is a new start of the game, and wins a little in
/// everything that runs.
class YearOfEvents : public testing::Test {
  protected:
    std::map<std::string, Life> Live(const std::function<bool(int look)>& isThere) {
        test::TemporaryFolder data;
        test::Player player(data);
        EXPECT_TRUE(player.Start());
        std::ifstream file(engine::GameLoop::ContentFolder() / "config/settings/UniqueEventsCalendar.json");
        std::stringstream calendar;
        calendar << file.rdbuf();
        std::map<std::string, Life> lives;
        for (int look = 0; look < 4 * 366; ++look, engine::Time::Advance(6 * 3600))
            if (isThere(look)) Look(platform::PlanEvents(calendar.str(), engine::Time::DeviceClock()), lives);
        return lives;
    }

  private:
    static void Look(const std::string& rows, std::map<std::string, Life>& lives) {
        const auto config = frame::TryFromJson<UniqueEventsConfig>(rows);
        ASSERT_TRUE(config);
        Events().Initialize(*config, [] { return 30; });
        ASSERT_EQ(Events().GetAllEvents().size(), config->Events.size()) << "one is broken or came twice";
        std::set<UniqueEventType> seen;
        for (size_t i = 0; i < config->Events.size(); ++i) {
            const auto& row = *config->Events[i];
            auto& event = *Events().GetAllEvents()[i];
            Life& life = lives[event.Id()];
            life.type = row.UniqueEventType;
            life.hasAnnouncement = row.AnnouncementDuration >= 6 * 3600;
            life.hasEnding = row.EndingDuration >= 6 * 3600;
            const auto state = event.State();
            if (life.states.empty() || life.states.back() != state) life.states.push_back(state);
            if (state == NotAvailable) continue;
            // These two kinds keep one progress for all their runs.
            const bool isShared =
                life.type == UniqueEventType::PiggyBank || life.type == UniqueEventType::EndlessOffer;
            EXPECT_TRUE(!isShared || seen.insert(life.type).second)
                << event.Id() << " runs together with another";
            life.started += event.TrySetStarted();
            EXPECT_TRUE(event.IsCanCreateView() && event.HasContents()) << event.Id() << " shows nothing";
            if (state == Available) Play(event);
            if (state == Ending) Settle(event, life);
        }
    }
    static void Play(UniqueEventWrapper& event) {
        if (const auto* pass = event.Pass())
            BattlePassModel(*pass).UpdateBattlePassLevelBacked(pass->GetCountForOpenLevel(1));
        if (auto* piggy = dynamic_cast<events::PiggyBankEventWrapper*>(&event))
            while (!piggy->IsBreakAvailable()) piggy->StickerCollected(0);
    }
    static void Settle(UniqueEventWrapper& event, Life& life) {
        ++life.settled;
        if (event.Pass() || life.type == UniqueEventType::PiggyBank) {
            EXPECT_TRUE(event.IsHasReward()) << event.Id() << " forgot what was won";
        }
        event.SetEnded();
    }
};

}  // namespace

TEST_F(YearOfEvents, WhoIsAlwaysThereSeesEachEventFromItsAnnouncementToItsSettlementOnce) {
    const auto lives = Live([](int) { return true; });
    int complete = 0;
    for (const auto& [id, life] : lives) {
        SCOPED_TRACE(id);
        EXPECT_LE(life.started, 1);
        EXPECT_LE(life.settled, 1);
        // Those at the year's ends were seen in part.
        if (life.states.front() != NotAvailable || life.states.back() != NotAvailable ||
            life.states.size() < 3)
            continue;
        ++complete;
        std::vector<UniqueEventState> expected{NotAvailable};
        if (life.hasAnnouncement) expected.push_back(Announcement);
        expected.push_back(Available);
        if (life.hasEnding) expected.push_back(Ending);
        expected.push_back(NotAvailable);
        EXPECT_EQ(life.states, expected);
        EXPECT_EQ(life.started, 1);
        EXPECT_EQ(life.settled, life.hasEnding);
    }
    EXPECT_GT(complete, 50) << "something goes on every week";
}

TEST_F(YearOfEvents, AbsencesLoseNothingThatWasStartedAndEndsInSight) {
    engine::Random random(7);
    int away = 0;
    const auto lives = Live([&](int) {
        if (away > 0) return --away, false;
        // Mostly hours, now and then weeks.
        away = random.Range(0, 12) ? random.Range(0, 5) : random.Range(20, 100);
        return true;
    });
    int settled = 0;
    for (const auto& [id, life] : lives) {
        SCOPED_TRACE(id);
        EXPECT_LE(life.started, 1);
        EXPECT_LE(life.settled, life.started);
        const bool sawEnding = std::count(life.states.begin(), life.states.end(), Ending);
        EXPECT_EQ(life.settled, sawEnding);
        settled += life.settled;
    }
    EXPECT_GT(settled, 10);
}
