/*
 * Checks when an event is announced, open, ending or gone, and what is remembered of it.
 * EventSchedule works out the state from the time and two flags; the wrapper adds saved starts and
 * ends, the player's level and time of its own. SavedOfRun splits one preference key between runs
 * that follow each other. The tests move the clock both ways and make new wrappers to stand for a
 * restart, so what holds across them comes from the saved data.
 */
#include <gtest/gtest.h>

#include "frame/clock.h"
#include "live/events_system.h"
#include "live/saved_of_run.h"

using namespace live;

namespace {

/// Day and hour of March 2025.
TimeSave At(int day, int hour = 0) {
    return {2025, 3, day, hour};
}

/// Announced for a day, runs from the 10th to the 15th, ends for a day.
UniqueEventInfo Row() {
    UniqueEventInfo row;
    row.Id = "race_1";
    row.Start = At(10);
    // The last moment to begin: from the 14th on newcomers are turned away, while those already in
    // play on until the 15th.
    row.CriticalStart = At(14);
    row.End = At(15);
    row.AnnouncementDuration = row.EndingDuration = 86400;
    return row;
}

class LiveEvent : public frame::ClockTest {
  protected:
    // Copies the row, so a test can change it afterwards without touching an event it made before.
    // The level is asked through a callback and can change while the event lives.
    std::unique_ptr<UniqueEventWrapper> Make(const UniqueEventInfo& row) {
        return std::make_unique<UniqueEventWrapper>(std::make_shared<UniqueEventInfo>(row),
                                                    [this] { return level; });
    }
    int level = 5;
};

using enum frame::UniqueEventState;

}  // namespace

TEST(EventSchedule, EveryMomentHasItsState) {
    const auto schedule = EventSchedule::Plan(Row(), {}, 0);
    struct Case {
        TimeSave now;
        bool isStarted, isEnded;
        UniqueEventState state;
        TimeSave until;
    };
    const TimeSave lastSecond{2025, 3, 9, 23, 59, 59};
    // An end is ignored during the announcement, as the run hasn't begun. At the 15th only a
    // started run has an ending; for others there is nothing to settle. After the last phase the
    // given moment itself is returned.
    for (const Case& moment : {Case{At(8), false, false, NotAvailable, At(9)},
                               {At(9), false, false, Announcement, At(10)},
                               {lastSecond, false, true, Announcement, At(10)},
                               {At(10), false, false, Available, At(15)},
                               {At(12), true, true, NotAvailable, At(16)},
                               {At(15), true, false, Ending, At(16)},
                               {At(15), false, false, NotAvailable, At(16)},
                               {At(16), true, false, NotAvailable, At(16)}}) {
        SCOPED_TRACE(moment.now.ToString());
        const auto state = schedule.StateAt(moment.now, moment.isStarted, moment.isEnded);
        EXPECT_EQ(state, moment.state);
        EXPECT_EQ(schedule.StateEnd(state, moment.now), moment.until);
    }
}

TEST_F(LiveEvent, WhatAllRunsShareBelongsToOneOfThem) {
    UniqueEventInfo row = Row();
    row.Id = "race_0";
    // Ends an hour before the 10th, so the two runs follow each other without overlapping.
    row.Start = At(3), row.CriticalStart = row.End = At(9, 23);
    StartAt(At(5));
    const auto before = Make(row), present = Make(Row());
    before->TrySetStarted();
    engine::Preferences::SetInt("points", 60);
    EXPECT_EQ(SavedOfRun<int>(*before, "points"), 60) << "older versions stored no owner";
    EXPECT_EQ(SavedOfRun<int>(*present, "points", 1), 1);

    // A clock that is ahead begins the next run.
    StartAt(At(10));
    present->TrySetStarted();
    const SavedOfRun<int> points(*present, "points");
    // Deletes only the value of the new run; the 60 of the earlier one must survive.
    points.Delete();
    EXPECT_EQ(points, 0);
    EXPECT_EQ(SavedOfRun<int>(*before, "points"), 60);
    points = 5;
    EXPECT_EQ(SavedOfRun<int>(*present, "points"), 5);
    EXPECT_EQ(SavedOfRun<int>(*before, "points"), 60) << "the clock was ahead, and the run goes on";
    // Going back to the earlier run finds its 60 and makes it 61, without touching the 5 of the
    // other.
    SavedOfRun<int>(*before, "points") += 1;
    EXPECT_EQ(SavedOfRun<int>(*before, "points"), 61);
    EXPECT_EQ(points, 5);
    // Stores 7 for this run without taking over the plain key, which still holds the 61 written
    // last.
    points.SetAside(7);
    EXPECT_EQ(points, 7);
    EXPECT_EQ(engine::Preferences::GetInt("points"), 61) << "the key belongs to the run that is played";
}

TEST_F(LiveEvent, AnEndCountsOnlyFromItsTimeOn) {
    StartAt(At(12));
    Make(Row())->TrySetStarted();
    // Ended during the ending phase, so the end doesn't count once the clock is back within the
    // run.
    StartAt(At(15, 5));
    Make(Row())->SetEnded();
    EXPECT_EQ(Make(Row())->State(), NotAvailable);
    StartAt(At(12));
    EXPECT_EQ(Make(Row())->State(), Available) << "the clock was ahead";
    StartAt(At(13));
    // Ended while the run was still open: this end also holds a day earlier.
    Make(Row())->SetEnded();
    StartAt(At(12));
    EXPECT_EQ(Make(Row())->State(), NotAvailable) << "all was done, whatever the clock says";
}

TEST_F(LiveEvent, StartsOnceAndOnlyInTime) {
    StartAt(At(14, 1));
    EXPECT_FALSE(Make(Row())->TrySetStarted()) << "too late to begin";
    EXPECT_EQ(Make(Row())->State(), NotAvailable) << "what is won in it would be lost";
    StartAt(At(12));
    EXPECT_TRUE(Make(Row())->TrySetStarted());
    EXPECT_FALSE(Make(Row())->TrySetStarted()) << "the next start of the game knows";
    StartAt(At(14, 1));
    EXPECT_EQ(Make(Row())->State(), Available) << "who is in it plays on";
    StartAt(At(12));
    level = -1;
    EXPECT_EQ(Make(Row())->State(), NotAvailable);
}

TEST_F(LiveEvent, TimeOfItsOwnBeginsWithThePlayersStart) {
    UniqueEventInfo row = Row();
    row.OfflineTime = true;
    row.OfflineTimeValue = 3600;
    row.IsCanStart = "false";
    // Five days after the row's end, yet the event can start, because its time runs from the
    // player's start.
    StartAt(At(20));
    EXPECT_FALSE(Make(row)->TrySetStarted());
    row.IsCanStart = "true";
    auto event = Make(row);
    EXPECT_TRUE(event->TrySetStarted()) << "a refused start must not use the only one up";
    EXPECT_EQ(event->State(), Available);
    EXPECT_EQ(Make(row)->CalculateSecondsUntilChangeState(), 3600);
    Pass(3600);
    EXPECT_EQ(event->State(), Ending);
    // After the time is over, an extension opens the event again, counted from now.
    event->ExtendDuration(60);
    EXPECT_EQ(event->State(), Available);
    EXPECT_EQ(Make(row)->CalculateSecondsUntilChangeState(), 60);
    // While time is left the extension is added to it: 60 + 60 = 120.
    event->ExtendDuration(60);
    EXPECT_EQ(Make(row)->CalculateSecondsUntilChangeState(), 120);
    // 150 of 120 seconds have passed. Added to the old end, 60 more would leave 30; the full 60
    // are expected.
    Pass(150);
    event->ExtendDuration(60);
    EXPECT_EQ(Make(row)->CalculateSecondsUntilChangeState(), 60) << "the store has taken its time";
}

TEST_F(LiveEvent, IsFoundByItsIdBeforeARunWhoseIdOnlyBeginsWithIt) {
    StartAt(At(12));
    UniqueEventsSystem events;
    UniqueEventsConfig rows;
    for (const char* id : {"safari_2025w11", "safari_2025w9", "safari", "safari_special_2025w11"}) {
        UniqueEventInfo row = Row();
        row.Id = id;
        // On the 12th only the two ids with week 11 are still open; the plain "safari" is over and
        // is found all the same.
        if (!std::string_view(id).ends_with("11")) row.End = At(11);
        rows.Events.push_back(std::make_shared<UniqueEventInfo>(row));
    }
    events.Initialize(rows, [] { return 5; });
    EXPECT_EQ(events.GetRunningId("safari"), "safari");
    std::erase_if(rows.Events, [](const auto& row) { return row->Id == "safari"; });
    events.Initialize(rows, [] { return 5; });
    // Neither the run of week 9, which is over, nor the special one, whose name merely begins
    // alike, may be taken.
    EXPECT_EQ(events.GetRunningId("safari"), "safari_2025w11");
}

TEST_F(LiveEvent, ThoseBelowItsLevelSeeAPreview) {
    UniqueEventInfo row = Row();
    row.AccessibilityLevel = 5;
    StartAt(At(12));
    // Below the needed 5 but high enough for a preview; at level 1 the event is hidden altogether.
    level = 2;
    PreviewableUniqueEventWrapper event(std::make_shared<UniqueEventInfo>(row), [this] { return level; });
    event.LateInitialize();
    EXPECT_EQ(event.State(), Available);
    EXPECT_TRUE(event.IsPreviewActive());
    // A preview shows the event as available but must not use up its start, which succeeds at
    // level 5 below.
    EXPECT_FALSE(event.TrySetStarted());
    level = 1;
    EXPECT_EQ(event.State(), NotAvailable);
    level = 5;
    EXPECT_FALSE(event.IsPreviewActive());
    EXPECT_TRUE(event.TrySetStarted());
}
