#include "app/live_events.h"

#include "events/daily_tasks/daily_tasks_event.h"
#include "events/progress_road/progress_road_event.h"
#include "live/events_system.h"

namespace app {

void AddLiveEvents() {
    using enum live::UniqueEventType;
    auto& kinds = live::EventKinds();
    kinds[DailyTasks] = events::DailyTasksKind();
    kinds[ProgressRoad] = events::ProgressRoadKind();
}

}  // namespace app
