#pragma once

#include "live/event_views.h"
#include "live/events_system.h"

namespace events {

// How an event with a board of its own shows itself: all of them alike, in their own colours and pictures.
live::EventView& AddBoardEventIcon(engine::Node& node);
live::EventView& AddBoardEventCard(engine::Node& node);
live::EventView& AddBoardEventWidget(engine::Node& node);

template <class T>
live::EventKind BoardEventKind(std::vector<std::string> (*allPacks)()) {
    return {live::Rules<T>, AddBoardEventIcon, AddBoardEventCard, AddBoardEventWidget, allPacks};
}

}  // namespace events
