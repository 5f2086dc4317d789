/*
 * Fills the page with event cards once and counts them, so that the notice for an empty page
 * appears as soon as the last card is destroyed.
 */
#include "menu/events_page.h"

#include "live/event_views.h"
#include "live/events_system.h"

namespace menu {

void EventsMenuPage::OnCreated() {
    _zeroEventsView =
        AddNothingOnView(GetNode(), "party", "No party right now. The next event is coming soon!");
    engine::Node& cards = AddCards();
    for (const auto& event : live::Events().GetAllEvents())
        if (live::EventView* card = live::TryCreateEventView(event, live::EventPlace::Card, cards)) {
            ++_cards;
            Keep(card->OnBeenDestroyed.Subscribe([this] { CardIsGone(); }));
        }
    _zeroEventsView->SetActive(_cards == 0);
}

void EventsMenuPage::CardIsGone() {
    _zeroEventsView->SetActive(--_cards == 0);
}

}  // namespace menu
