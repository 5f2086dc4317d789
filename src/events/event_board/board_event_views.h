#pragma once

#include "live/event_kind.h"
#include "live/event_views.h"

namespace events {

// The views that all events with a board of their own share, in each event's colours and pictures.
live::EventView& AddBoardEventIcon(engine::Node& node);
live::EventView& AddBoardEventCard(engine::Node& node);
live::EventView& AddBoardEventWidget(engine::Node& node);

template <class T>
live::EventKind BoardEventKind(std::vector<std::string> (*allPacks)()) {
    return {live::Rules<T>, AddBoardEventIcon, AddBoardEventCard, AddBoardEventWidget, allPacks};
}

}  // namespace events
