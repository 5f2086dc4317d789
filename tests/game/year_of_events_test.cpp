/*
 * Plays a whole year of scheduled events and checks that none of them takes back or forgets what a
 * player won. YearOfEvents simulates looks six hours apart: it plans the calendar for the current
 * clock, plays or settles each event by its state, and keeps a Life per event id that the tests
 * compare afterwards. VisitsOfAYear drives the real game and its windows instead, with a new
 * Player per visit. In both, saved data carries progress from one plan or visit to the next, so
 * the order of clock change, planning and playing matters.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <map>
#include <set>
#include <sstream>

#include "config/remote_config.h"
#include "content/catalogue/level_configs_container.h"
#include "content/catalogue/sticker_book_repository.h"
#include "content/packs/level_data_loader.h"
#include "economy/purchases/iap_service.h"
#include "engine/random.h"
#include "events/big_book/big_book_event.h"
#include "events/event_board/board_event.h"
#include "events/flowers/flowers_event.h"
#include "events/piggy_bank/piggy_bank_event.h"
#include "events/story/story_line_config.h"
#include "frame/remote_time.h"
#include "frame/time_utils.h"
#include "game/player.h"
#include "live/battle_pass_view.h"
#include "live/event_pop_ups.h"
#include "live/event_views.h"
#include "live/events_system.h"
#include "live/pass_settlement.h"
#include "platform/event_calendar.h"
#include "platform/local_store.h"
#include "platform/reachability.h"

using namespace live;
using enum frame::UniqueEventState;

namespace {

/// The states of one run that a player saw.
struct Life {
    // Look fills this in anew at each look, even while the event is not available, so the type is
    // known for every planned run.
    UniqueEventType type{};
    // Repeated states are merged: four looks at Available leave one entry, so the list shows the
    // order of changes and not their length.
    std::vector<UniqueEventState> states;
    // Counters and not flags, so that a second start or a second settlement of the same run shows
    // up as 2.
    int started = 0, settled = 0, pasted = 0;
    bool hasAnnouncement = false, hasEnding = false;
    /// The rewards were taken while a wrong clock showed the ending; maybe nothing was won after that.
    bool isPaidEarly = false;
};

/// When a player looks at the game.
struct Habit {
    // Only used to tell which habit a failed check belongs to.
    const char* name;
    /// Whether the player looks; there is one chance every six hours of a year.
    std::function<bool(int look)> isThere;
    /// The time of the first look, in seconds after midnight.
    int seconds = 0;
    /// After this many looks the game starts anew.
    int looksPerStart = 1;
    /// Now and then the clock is wrong for one visit, by days or a year.
    bool hasBadClock = false;
};

/// The shipped calendar with the game's own events, for a year and a player with one habit. At every look all
/// running events are played a little: a step in the pass, some stickers of a board. Every ticket is bought.
class YearOfEvents : public testing::Test {
  protected:
    // Runs one habit through the year and returns what was seen, by event id. Every plan call
    // stands for a start of the game: the event objects are made anew, while the saved progress
    // stays.
    std::map<std::string, Life> Live(const Habit& habit) {
        test::TemporaryFolder data;
        test::Player player(data);
        EXPECT_TRUE(player.Start());
        LearnSizes(player);
        std::ifstream file(engine::GameLoop::ContentFolder() / "config/settings/UniqueEventsCalendar.json");
        std::stringstream calendar;
        calendar << file.rdbuf();
        std::map<std::string, Life> lives;
        auto& clock = frame::Service<frame::IRemoteTimeService>();
        // Moves on to the next midnight and then to the habit's hour. At 10:00 the rest of the day
        // is 86400 - 36000 = 50400 seconds; exactly at midnight a full day is added, so the clock
        // never goes back.
        engine::Time::Advance(86400 - engine::Time::DeviceClock() % 86400 + habit.seconds);
        int looksLeft = 0;
        // 4 * 366 looks of six hours make a leap year. The clock and looksLeft also move on for
        // looks that are skipped, since continue still runs the loop's last part.
        for (int look = 0; look < 4 * 366; ++look, --looksLeft, engine::Time::Advance(6 * 3600)) {
            // Must be asked exactly once per look, because a habit may count its own calls.
            if (!habit.isThere(look)) continue;
            // The calendar is planned for the present moment, so this has to be called again after
            // each jump of the clock; otherwise the events would still be those of the old time.
            auto plan = [&] { Plan(platform::PlanEvents(calendar.str(), int64_t(frame::TimeUtils::Now()))); };
            // Looks 2, 22, 42 and so on. As 20 is a multiple of 4, a habit that comes at every
            // fourth look from 2 on is there at each of them.
            if (habit.hasBadClock && look % 20 == 2) {
                plan();
                const auto had = Possessions();
                constexpr int Days[] = {1, -1, 3, -3, 6, -6, 14, 365, -365};
                // Goes through the list in turn: look 2 gives 2 / 20 = 0 and so one day ahead,
                // look 22 one day back, look 42 three days ahead. After nine visits it begins
                // again.
                const int days = Days[look / 20 % int(std::size(Days))];
                clock.AddDebugDeltaTime(float(days) * 86400);
                plan();
                // The wrong visit writes to a copy, so that states seen at a false time don't get
                // into the order of states the tests check.
                auto other = lives;
                Look(other);
                // The clock is put right and the events are planned again before comparing, so
                // both lists of possessions belong to the same moment.
                clock.ResetDebugDeltaTime();
                plan();
                SCOPED_TRACE(std::to_string(days) + " days off on " + frame::TimeUtils::NowTime().ToString());
                ExpectNothingMissing(had);
                // The visit has taken place, though at another time.
                for (auto& [id, life] : other) {
                    // What the wrong visit started or pasted is in the saved data, so the counts
                    // must follow. Without this a later Paste would take its own stickers for
                    // those of an older run.
                    lives[id].started = life.started;
                    lives[id].pasted = life.pasted;
                    // The settlement itself is not carried over, only that there was one. The run
                    // may still come to its ending at the right time, and that one is counted
                    // then.
                    lives[id].isPaidEarly |= life.settled > lives[id].settled;
                }
                // Forces a new start for the ordinary look that follows at the right time.
                looksLeft = 0;
            }
            if (looksLeft <= 0) {
                plan();
                // With four looks per start, the plan made at look 0 also serves looks 1 to 3, and
                // look 4 plans again.
                looksLeft = habit.looksPerStart;
            }
            Look(lives);
        }
        return lives;
    }

  private:
    /// How many stickers a book has is known once it was loaded.
    static void LearnSizes(test::Player& player) {
        // Gathers the book ids from both the stories and the sticker book events, since either
        // kind can stand behind a board.
        std::vector<std::string> ids;
        for (const auto& story : config::GetConfig<events::StoriesConfig>()->_configs)
            ids.insert(ids.end(), story.StoryIds.begin(), story.StoryIds.end());
        for (const auto& book : config::GetConfig<events::BigStickerBookConfig>()->Infos)
            ids.push_back(book.StickerBookId);
        auto& loader = frame::Service<content::ILevelDataLoader>();
        for (const auto& id : ids) {
            const auto book = frame::Service<content::ILevelConfigsContainer>().GetInfo(id);
            engine::RunGlobal(loader.DownloadLevels({book}, {}));
            // The download runs alongside the game, so the game has to be kept going until the
            // data is there. A book that doesn't come within 60 seconds ends the loading and is
            // named.
            ASSERT_TRUE(player.game.WaitFor([&] { return loader.TryGetLevelData(*book) != nullptr; }, 60))
                << id;
            loader.Unload(book->BundleName);
        }
    }
    void Plan(const std::string& rows) {
        _config = *frame::TryFromJson<UniqueEventsConfig>(rows);
        // The player counts as level 30 for the whole year.
        Events().Initialize(_config, [] { return 30; });
        // Look reads row i and event i as a pair, so a row that was left out would shift all that
        // follow.
        ASSERT_EQ(Events().GetAllEvents().size(), _config.Events.size()) << "one is broken or came twice";
    }
    /// What the player has in each event.
    struct Possession {
        UniqueEventState state;
        // The numbers have no labels and are compared by position, so Possessions must add them in
        // a fixed order.
        std::vector<int> progress;
    };
    static std::map<std::string, Possession> Possessions() {
        std::map<std::string, Possession> all;
        for (const auto& event : Events().GetAllEvents()) {
            // Events that were never started hold nothing that could be lost.
            if (!event->IsStarted()) continue;
            auto& [state, progress] = all[event->Id()];
            state = event->State();
            if (const auto* pass = event->Pass()) progress.push_back(BattlePassModel(*pass).Level());
            // Once a run is over, its books are free for the next one.
            if (auto* board = dynamic_cast<events::BoardEventWrapper*>(event.get());
                board && state != NotAvailable)
                progress.push_back(board->CalculatePastedStickersCount());
            if (auto* piggy = dynamic_cast<events::PiggyBankEventWrapper*>(event.get()))
                progress.push_back(piggy->CollectedReward());
            if (auto* flowers = dynamic_cast<events::FlowersEventWrapper*>(event.get()))
                progress.push_back(flowers->CurrentCount());
        }
        return all;
    }
    static void ExpectNothingMissing(const std::map<std::string, Possession>& had) {
        const auto has = Possessions();
        for (const auto& [id, before] : had) {
            SCOPED_TRACE(id);
            const auto now = has.find(id);
            ASSERT_NE(now, has.end());
            // Equal states are a condition for the loop below: a board adds its count only while
            // available in some form, so another state could mean a shorter list.
            ASSERT_EQ(now->second.state, before.state);
            // Greater is fine, because the visit with the wrong clock may have added to the same
            // run.
            for (size_t i = 0; i < before.progress.size(); ++i)
                EXPECT_GE(now->second.progress[i], before.progress[i]) << i;
        }
    }
    // One look at the present plan: notes each event's state, starts what can be started, plays
    // what is open and settles what has ended.
    void Look(std::map<std::string, Life>& lives) {
        SCOPED_TRACE(frame::TimeUtils::NowTime().ToString());
        std::set<UniqueEventType> seen;
        int toPlay = 0;
        for (size_t i = 0; i < _config.Events.size(); ++i) {
            const auto& row = *_config.Events[i];
            auto& event = *Events().GetAllEvents()[i];
            SCOPED_TRACE(event.Id());
            Life& life = lives[event.Id()];
            life.type = row.UniqueEventType;
            // Looks are six hours apart, so a phase of at least that length can't fall between two
            // of them. Shorter ones may go unseen and are not expected.
            life.hasAnnouncement = row.AnnouncementDuration >= 6 * 3600;
            life.hasEnding = row.EndingDuration >= 6 * 3600;
            // Read once, before the event is started or played, so that one look treats an event
            // in one way only.
            const auto state = event.State();
            if (life.states.empty() || life.states.back() != state) life.states.push_back(state);
            if (state == NotAvailable) continue;
            // These two kinds keep one progress for all their runs.
            const bool isShared =
                life.type == UniqueEventType::PiggyBank || life.type == UniqueEventType::EndlessOffer;
            // The insertion fails for the second event of the same kind, which means two runs
            // would write to one progress at the same time.
            EXPECT_TRUE(!isShared || seen.insert(life.type).second) << "runs together with another";
            // Adds 1 only when this very call started the run. A start that was forgotten would be
            // made again and bring the count to 2.
            life.started += event.TrySetStarted();
            EXPECT_TRUE(event.IsCanCreateView() && event.HasContents()) << "shows nothing";
            if (state == Available) {
                EXPECT_TRUE(event.IsStarted()) << "can be seen, but not played";
                // Counted before Play, so an event that is finished during this look still counts
                // as something to do.
                toPlay += !event.IsComplete();
                Play(event, life);
            }
            if (state == Ending) Settle(event, life);
        }
        EXPECT_GT(toPlay, 0) << "there is nothing to play";
    }
    // Gives every kind of event some progress, enough that one with a pass or a piggy bank has a
    // reward waiting when it ends.
    void Play(UniqueEventWrapper& event, Life& life) {
        auto* board = dynamic_cast<events::BoardEventWrapper*>(&event);
        if (const auto* config = event.Pass()) {
            BattlePassModel pass(*config);
            if (IsTicketOnSale(event)) pass.Purchase();
            // Stickers are pasted before the level is worked out, so those of this look already
            // count for the pass.
            if (board) Paste(*board, life);
            // At least the points of the first level are given, even if the board has fewer
            // stickers. Settle relies on this when it expects a reward.
            pass.UpdateBattlePassLevelBacked(
                std::max(config->GetCountForOpenLevel(1), board ? board->CalculatePastedStickersCount() : 0));
            // Once all stickers are in, no more points can come, so a pass that still has levels
            // left could never be finished.
            EXPECT_TRUE(pass.IsMaxLevel() || !event.IsComplete()) << "levels were sold that nobody can reach";
        }
        // Filled until it can be broken, which is what lets Settle expect a reward here too.
        if (auto* piggy = dynamic_cast<events::PiggyBankEventWrapper*>(&event))
            while (!piggy->IsBreakAvailable()) piggy->StickerCollected(0);
        if (auto* flowers = dynamic_cast<events::FlowersEventWrapper*>(&event)) flowers->AddFlowers(1);
    }
    static void Paste(events::BoardEventWrapper& event, Life& life) {
        // Nothing was pasted in this run yet, so whatever the board already shows must come from
        // an earlier run that used the same books.
        if (life.pasted == 0) {
            EXPECT_FALSE(event.IsComplete()) << "what was finished before can't be played again";
            EXPECT_EQ(event.CalculatePastedStickersCount(), 0) << "old stickers count for a new pass";
        }
        if (event.IsComplete()) return;
        const std::string id = event.TargetStickerBookId();
        // The event has to know its book before stickers are pasted, as its own count is checked
        // against them below.
        event.Begin(id);
        content::StickerBookRepository book(id);
        // The board isn't finished, but the book it points to is; the next one is chosen at a new
        // start.
        if (book.IsStickerBookComplete()) return;  // until the game starts anew
        constexpr int AtOneLook = 3;
        const int before = event.CalculatePastedStickersCount(), count = book.StickersCount();
        // Pasting goes on where the last look stopped. With 18 of 20 stickers pasted, last is
        // min(20, 21) = 20: two are added and the book is marked complete.
        const int first = book.PastedStickersCount(), last = std::min(count, first + AtOneLook);
        for (int i = first; i < last; ++i) book.SetStickerOpened(i), book.SetStickerPasted(i);
        if (last == count) book.SetStickerBookComplete();
        EXPECT_EQ(event.CalculatePastedStickersCount(), before + last - first) << "a pasted sticker is lost";
        life.pasted += last - first;
    }
    // Called for each look that finds the event ending. SetEnded must therefore take it out of
    // that state, or the next look would settle it a second time.
    static void Settle(UniqueEventWrapper& event, Life& life) {
        ++life.settled;
        // A wrong clock may show the end of a run that nobody has played yet.
        const bool isPlayed = std::ranges::count(life.states, Available) > 0;
        // In these cases there may be nothing left to take, so the run is closed without asking
        // for a reward.
        if (life.isPaidEarly || !isPlayed) return event.SetEnded();
        if (event.Pass() || life.type == UniqueEventType::PiggyBank) {
            EXPECT_TRUE(event.IsHasReward()) << event.Id() << " forgot what was won";
        }
        if (event.Pass()) {
            // Taking must yield something and leave nothing, counting the paid side as well. The
            // second check reads a new model, so it sees what was saved.
            EXPECT_FALSE(TakeRewards(event).empty());
            EXPECT_TRUE(BattlePassModel(*event.Pass()).CalculateUncollectedRewardsWithBattlePass().empty());
        }
        // Comes last, when the rewards have been taken.
        event.SetEnded();
    }

    UniqueEventsConfig _config;
};

}  // namespace

TEST_F(YearOfEvents, WhoIsAlwaysThereSeesEachEventFromItsAnnouncementToItsSettlementOnce) {
    const auto lives = Live({"always there", [](int) { return true; }});
    int complete = 0;
    for (const auto& [id, life] : lives) {
        SCOPED_TRACE(id);
        EXPECT_LE(life.started, 1);
        EXPECT_LE(life.settled, 1);
        // Runs at the year's beginning and end were only seen in part.
        if (life.states.front() != NotAvailable || life.states.back() != NotAvailable ||
            life.states.size() < 3)
            continue;
        ++complete;
        // The full order is NotAvailable, Announcement, Available, Ending, NotAvailable; phases
        // too short to be surely seen are left out.
        std::vector<UniqueEventState> expected{NotAvailable};
        if (life.hasAnnouncement) expected.push_back(Announcement);
        expected.push_back(Available);
        if (life.hasEnding) expected.push_back(Ending);
        expected.push_back(NotAvailable);
        EXPECT_EQ(life.states, expected);
        EXPECT_EQ(life.started, 1);
        // The flag counts as 0 or 1: a run with an ending is settled once, one without it never.
        EXPECT_EQ(life.settled, life.hasEnding);
    }
    // Runs seen in part are skipped above, so this makes sure that enough whole ones were checked.
    EXPECT_GT(complete, 50) << "something goes on every week";
}

TEST_F(YearOfEvents, NoHabitLosesWhatWasStartedOrFindsNothingToPlay) {
    engine::Random random(7);
    int away = 0;
    // Keeps the number of looks still to be missed in away, outside the lambda, so copies of the
    // habit share it. With 3 left, three looks are skipped; 20 looks are five days.
    auto isThereNowAndThen = [&](int) {
        if (away > 0) return --away, false;
        // Mostly hours, now and then weeks.
        away = random.Range(0, 12) ? random.Range(0, 5) : random.Range(20, 100);
        return true;
    };
    // Picks the third look of a day, twelve hours after the first. With a first look at 11:30 that
    // is 23:30, the last hour before midnight.
    auto everyDays = [](int days) { return [days](int look) { return look % (4 * days) == 2; }; };
    std::vector<Habit> habits{{"now and then", isThereNowAndThen},
                              {"in the last hour of events", everyDays(1), 11 * 3600 + 1800},
                              {"with a bad clock", everyDays(1), 0, 1, true}};
    // The longer list runs only if this variable is set; each habit costs a whole simulated year.
    if (std::getenv("STICKERLOOM_LONG"))
        habits.insert(habits.end(), {{"every day", everyDays(1)},
                                     {"at weekends", [](int look) { return look / 4 % 7 < 2; }},
                                     {"a week away", everyDays(8)},
                                     {"a month away", everyDays(31)},
                                     {"open overnight", [](int) { return true; }, 0, 4}});
    int settled = 0;
    for (const Habit& habit : habits) {
        SCOPED_TRACE(habit.name);
        for (const auto& [id, life] : Live(habit)) {
            SCOPED_TRACE(id);
            EXPECT_LE(life.started, 1);
            EXPECT_LE(life.settled, life.started);
            const bool sawEnding = std::count(life.states.begin(), life.states.end(), Ending);
            // Whoever sees an ending settles it at that same look, so the count is 1 if Ending was
            // seen and 0 if not.
            EXPECT_EQ(life.settled, sawEnding);
            settled += life.settled;
        }
    }
    EXPECT_GT(settled, 50);
}

namespace {

/// The same with the whole game, which begins anew at each visit.
class VisitsOfAYear : public testing::Test {
  protected:
    // One visit: the old game is closed, then network and clock are set, and only then does the
    // new one start, so it plans its events for that day. The data folder stays the same and
    // carries the progress over.
    void Come(const frame::TimeSave& day, bool isOnline = true) {
        SCOPED_TRACE(day.ToString());
        player.reset();
        platform::SetNetworkReachability(isOnline ? platform::Reachability::ReachableViaLocalNetwork
                                                  : platform::Reachability::NotReachable);
        player.emplace(data);
        // The clock takes a difference, not a date, so the present time is subtracted from the
        // wanted one.
        engine::Time::ShiftDeviceClock(int64_t(day.Date()) - engine::Time::DeviceClock());
        frame::SavedIntWrapper("player_info_stars") = 100;
        ASSERT_TRUE(player->Start());
        player->game.Seconds(3);
        EXPECT_LE(test::Player::OpenWindows().size(), 1u) << "pop-ups fight";
    }
    /// The events with a pass that stand there now.
    std::vector<std::shared_ptr<UniqueEventWrapper>> Passes(frame::UniqueEventState state) {
        // The matches are gathered first, so a caller can settle or end events while it goes
        // through the list.
        std::vector<std::shared_ptr<UniqueEventWrapper>> found;
        for (const auto& event : Events().GetAllEvents())
            if (event->Pass() && event->State() == state) found.push_back(event);
        return found;
    }
    /// Buys the event's ticket with a finger that taps every button twice.
    void BuyTicket(const std::shared_ptr<UniqueEventWrapper>& event) {
        SCOPED_TRACE(event->Id());
        int charged = 0;
        // The store agrees at once and counts how often it is asked, which shows whether a second
        // tap got through.
        platform::LocalStore::Dialog = [&charged](const std::string&, auto answer) {
            ++charged;
            answer(platform::LocalStore::Answer::Bought);
        };
        ui::EndTurns();
        // Other windows are put away first, so that the taps below reach the pass.
        for (auto* window : test::Player::OpenWindows()) window->HidePopUp();
        player->game.Seconds(1);
        auto& pass = BattlePassView::Create(engine::Stage::Scene());
        pass.Initialize(event);
        pass.ShowPopUp();
        player->game.Seconds(1);
        const std::string price =
            frame::Service<economy::IIAPService>().GetPriceText(event->Pass()->ProductId);
        for (const std::string& button : {std::string("Unlock all"), price}) {
            ASSERT_TRUE(player->game.Tap(button));
            player->game.Seconds(1);
            // The result is not checked, since the first tap may already have taken the button
            // away.
            player->game.Tap(button);
            player->game.Seconds(3);
        }
        EXPECT_EQ(charged, 1);
        EXPECT_TRUE(pass.IsPurchased());
        pass.GetNode().Destroy();
    }
    /// Taps the event, refuses the ticket and takes what there is.
    void Settle(const UniqueEventWrapper& event) {
        player->CloseWindows();
        std::vector<EventView*> views;
        engine::Stage::Scene().CollectInChildren(views);
        // An event's view is found by its node name, which has to be the event's id.
        const auto view = std::ranges::find(views, event.Id(), [](auto* it) { return it->GetNode().Name(); });
        ASSERT_NE(view, views.end()) << "it can't be settled";
        (*view)->Interact();
        auto& popUps = frame::Service<frame::IPopUpService>();
        auto& lastChance = popUps.GetPopUp<EventLastChancePopUp>();
        auto& rewards = popUps.GetPopUp<EventYourRewardsPopUp>();
        // Either window may answer the tap: the last offer of the ticket, or the rewards straight
        // away.
        ASSERT_TRUE(player->game.WaitFor([&] { return lastChance.IsOpen() || rewards.IsOpen(); }, 3));
        player->game.Seconds(1);
        if (lastChance.IsOpen()) {
            // Turning down the offer has to be confirmed with "Yes" before the rewards can be
            // collected.
            lastChance.GetNode().GetInChildren<ui::ScaleButton>()->Click();
            player->game.Seconds(1);
            ASSERT_TRUE(player->game.Tap("Yes"));
            player->game.Seconds(1);
        }
        ASSERT_TRUE(player->game.Tap("Collect"));
        player->game.Seconds(3);
    }
    // Stands before the player, so it is made first and removed last: the game is gone before its
    // folder is.
    test::TemporaryFolder data;
    std::optional<test::Player> player;
};

}  // namespace

TEST_F(VisitsOfAYear, NothingThatWasWonIsLost) {
    std::set<UniqueEventType> settled;
    // A first visit without network: the device clock alone must not start any event.
    Come({2026, 12, 18, 12}, false);
    for (const auto& event : Events().GetAllEvents())
        EXPECT_FALSE(event->IsStarted()) << event->Id() << " began without trusted time";
    // Three Saturdays at noon in different seasons, so that different kinds of events are met.
    for (const frame::TimeSave& weekend :
         {frame::TimeSave{2026, 12, 19, 12}, {2027, 3, 6, 12}, {2027, 10, 2, 12}}) {
        Come(weekend);
        std::vector<std::string> won;
        for (const auto& event : Passes(Available)) {
            EXPECT_TRUE(event->IsStarted()) << event->Id();
            // Gives the points of the first two levels together, so each pass has rewards to lose.
            BattlePassModel(*event->Pass())
                .UpdateBattlePassLevelBacked(event->Pass()->CalculateSumCountForOpenLevel(2));
            // Tickets are bought until the first event was settled. Later passes stay without one,
            // so that both ways through Settle are taken.
            if (settled.empty()) BuyTicket(event);
            won.push_back(event->Id());
        }
        EXPECT_FALSE(won.empty());
        // Some end on Sunday, the others on Wednesday.
        for (const int days : {2, 5}) {
            // Both are counted from the Saturday: two days later is Monday, five days later is
            // Thursday.
            Come(weekend.AddDays(days));
            for (const auto& event : Passes(Ending)) {
                SCOPED_TRACE(event->Id());
                // An ending is for those who took part, so it must be one of the events played on
                // this weekend.
                ASSERT_TRUE(std::ranges::count(won, event->Id())) << "nobody took part in it";
                Settle(*event);
                EXPECT_TRUE(event->IsEnded());
                EXPECT_FALSE(BattlePassModel(*event->Pass()).HasUncollectedRewards());
                settled.insert(event->UniqueEventType());
            }
        }
    }
    EXPECT_EQ(settled.size(), 6u) << "a kind with a pass never came to its end";
}

TEST_F(VisitsOfAYear, NoWindowOpensOverSomebodyWhoPlays) {
    const bool isLong = std::getenv("STICKERLOOM_LONG");
    auto play = [this] {
        // Long enough for whatever comes once a second, or when an event changes.
        for (int i = 0; i < 20; ++i) {
            player->Merge();
            player->game.Seconds(1);
            // Looked at after every second, so a window that opens for a moment between merges is
            // more likely to be caught than at the end.
            const auto windows = test::Player::OpenWindows();
            ASSERT_TRUE(windows.empty()) << windows.front()->GetNode().Name();
        }
    };
    // Days until the next visit: every day, each weekend, after a week and a month.
    const std::vector<int> gaps =
        isLong ? std::vector{1, 1, 1, 1, 1, 1, 1, 6, 1, 6, 1, 8, 8, 31, 31, 31, 3} : std::vector{1, 1, 31};
    // Half an hour before midnight; AddDays keeps this hour for all visits.
    frame::TimeSave day{2026, 12, 19, 23, 30};
    for (const int gap : gaps) {
        Come(day);
        player->CloseWindows();
        // Won right before midnight, when some events end.
        for (const auto& event : Passes(Available)) BattlePassModel(*event->Pass()).IncrementLevel();
        // All greetings open within these seconds.
        player->game.Seconds(20);
        // Greetings are allowed until here. From now on the screen must stay free.
        for (auto* window : test::Player::OpenWindows()) window->HidePopUp();
        player->game.Seconds(1);
        // A failed ASSERT only leaves the lambda, so it has to be passed on here to stop the test.
        ASSERT_NO_FATAL_FAILURE(play()) << "at " << day.ToString();
        // Events end and begin at midnight, while the game is open.
        engine::Time::Advance(3600);
        ASSERT_NO_FATAL_FAILURE(play()) << "after midnight of " << day.ToString();
        day = day.AddDays(gap);
    }
}
