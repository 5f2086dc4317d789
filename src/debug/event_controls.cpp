/*
 * Builds the "Events" group of the testers' panel. The actions on events look them up when they
 * are used and do nothing when none is there. The panel knows an event only by the text from
 * Title, and a duration only by a text such as "5min", so both are turned back into an event or
 * into seconds inside the actions.
 */
#include "debug/debug_controls.h"
#include "debug/draggable_debug_pop_ups.h"
#include "debug/scene_search.h"
#include "events/daily_tasks/daily_tasks_event.h"
#include "events/piggy_bank/piggy_bank_event.h"
#include "events/progress_road/progress_road_view.h"
#include "events/progress_road/road_authoring.h"
#include "events/story/story_line_event.h"
#include "frame/popups/pop_up_service.h"
#include "live/battle_pass_view.h"
#include "live/events_system.h"

namespace debug {

using frame::Service;
using live::Events;

namespace {

// Doubles as a key: "Begin now for" finds its event by comparing this whole text, so the choices
// and the search must both use it.
std::string Title(const live::UniqueEventWrapper& event) {
    return event.Id() + " " + ToText(event.UniqueEventType()) + " " + event.UniqueId();
}

std::vector<std::string> EventNames(const DebugArguments&) {
    std::vector<std::string> names;
    for (const auto& event : Events().GetAllEvents()) names.push_back(Title(*event));
    return names;
}

std::string LastEvent() {
    const auto names = EventNames({});
    // An empty text matches no event, since a title holds at least two spaces.
    return names.empty() ? "" : names.back();
}

std::vector<std::string> Durations(const DebugArguments&) {
    std::vector<std::string> texts;
    for (int minutes : {1, 3, 5, 10, 30, 60, 720}) texts.push_back(std::to_string(minutes) + "min");
    return texts;
}

int Seconds(const std::string& duration) {
    // atoi stops at the first letter: "720min" gives 720 * 60 = 43200. A text without a leading
    // number gives 0.
    return std::atoi(duration.c_str()) * 60;
}

// Goes through the events that have tasks until use returns true. So true means "enough" and false
// means "go on to the next event".
void ForEachTasks(const std::function<bool(events::DailyTasksRuntime&)>& use) {
    for (const auto& event : Events().GetEvents<events::DailyTasksEventWrapper>())
        if (event->Tasks() && use(*event->Tasks())) return;
}

void FillPiggyBanks(int gems) {
    // Each bank gets the full number: with two events, 10 gems make 20 increments and 20 calls to
    // show a gem.
    for (const auto& event : Events().GetEvents<events::PiggyBankEventWrapper>())
        for (int i = 0; i < gems; ++i) {
            event->IncrementCollectedReward();
            events::ShowGemInPiggyBank();
        }
}

/// Lets testers drag the books of the open road. Each drop logs the places of all books.
void ArrangeRoad() {
    WithFirst<events::ProgressRoadView>([](auto& view) {
        engine::Node& books = view.Books();
        for (size_t i = 0; i < books.ChildCount(); ++i) {
            engine::Node& book = books.Child(i);
            // A book that has a touch is skipped, so using the control again doesn't subscribe
            // twice.
            if (book.Get<engine::Touch>()) continue;
            auto& touch = book.Add<engine::Touch>();
            touch.Dragged.SubscribeForever(
                [&book](const engine::Pointer& pointer) { book.SetWorldPosition(pointer.World()); });
            touch.Up.SubscribeForever([&books](const engine::Pointer&) {
                namespace Positioner = events::ProgressRoadCellPositioner;
                // The places are worked out from the whole row of books at each drop, so the last
                // log entry holds the full arrangement.
                engine::log::Info("{}", Positioner::FormatPositionsAsCode(
                                            Positioner::CalculateNormalizedPositionsFromHierarchy(books),
                                            int(books.ChildCount())));
            });
        }
    });
}

std::string EventStatus() {
    // Indexed by the event's state, so the names must keep the order and number of the states in
    // the enum.
    static constexpr const char* states[] = {"None", "Announcement", "Available", "Ending", "Ended"};
    std::string text;
    for (const auto& event : Events().GetAllEvents())
        text += Title(*event) + ": " + states[size_t(event->State())] + ", " +
                std::to_string(int64_t(event->CalculateSecondsUntilChangeState())) + " s\n";
    return text;
}

}  // namespace

DebugGroup EventControls() {
    // Shared by the two controls that begin events. Without its Start it would begin at the first
    // choice, 1min.
    const DebugInput duration{"Duration", Durations, [] { return "720min"; }};
    return {
        "Events",
        {{"Begin now for",
          [](auto& what) {
              // Stops at the first match. If the event has gone since it was chosen, nothing
              // happens.
              for (const auto& event : Events().GetAllEvents())
                  if (Title(*event) == what.Text()) return event->SetDuration(Seconds(what.Text(1)));
          },
          {{"Event", EventNames, LastEvent}, duration}},
         {"Begin all for",
          [](auto& what) {
              // The duration is the only input here, so it is text 0 and not text 1 as above.
              for (const auto& event : Events().GetAllEvents()) event->SetDuration(Seconds(what.Text()));
          },
          {duration}},
         {"Complete one task",
          [](auto&) { ForEachTasks([](auto& tasks) { return tasks.CompleteOneDebugTask(); }); }},
         {"All tasks to 99 %",
          [](auto&) { ForEachTasks([](auto& tasks) { return tasks.SetAllDebugTasksProgress(99), false; }); }},
         {"Complete all tasks",
          [](auto&) {
              // The false after the comma keeps ForEachTasks going, so it reaches the tasks of all
              // these events.
              ForEachTasks([](auto& tasks) { return tasks.SetAllDebugTasksProgress(100), false; });
          }},
         {"Skip the story's book",
          [](auto&) {
              for (const auto& event : Events().GetEvents<events::StoryLineEventWrapper>()) event->Skip();
          }},
         {"Piggy bank +1", [](auto&) { FillPiggyBanks(1); }},
         {"Piggy bank +10", [](auto&) { FillPiggyBanks(10); }},
         {"Pass: next level",
          [](auto&) {
              for (auto* pass : InScene<live::BattlePassView>()) pass->IncrementLevel();
          }},
         {"Arrange the road's books", [](auto&) { ArrangeRoad(); }},
         {"Watch the race",
          [](auto&) { Service<frame::IPopUpService>().ShowPopUp<RaceDraggableDebugPopUp>(); }},
         {"Watch the big book",
          [](auto&) { Service<frame::IPopUpService>().ShowPopUp<BidStickerBookDraggableDebugPopUp>(); }}},
        EventStatus};
}

}  // namespace debug
