#include "events/daily_tasks/pinata_links.h"

#include "board/drops/pinata.h"
#include "events/daily_tasks/daily_tasks_event.h"
#include "frame/popups/pop_up_service.h"
#include "live/events_system.h"

namespace events {

void ConnectPinata() {
    using enum frame::UniqueEventState;
    board::DailyTasksLinks::ActiveChestId = [] {
        std::string chestId;
        for (const auto& event : live::Events().GetEvents<DailyTasksEventWrapper>())
            if ((event->State() == Available || event->State() == Ending) && event->Tasks())
                chestId = event->ChestId();
        return chestId;
    };
    board::DailyTasksLinks::ShowInfo = [] {
        frame::Service<frame::IPopUpService>().ShowPopUp<DailyTasksInfoPopUp>();
    };
}

}  // namespace events
