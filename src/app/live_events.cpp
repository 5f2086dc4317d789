/*
 * Connects the live event system with the code of the single events. AddLiveEvents first publishes
 * two player attributes, then fills the shared table that leads from an event's type to its kind,
 * and last hands the stories to the menu. A type without a line here gets no entry from this code.
 */
#include "app/live_events.h"

#include "config/player_attributes.h"
#include "events/big_book/big_book_event.h"
#include "events/daily_tasks/daily_tasks_event.h"
#include "events/endless_offer/endless_offer_event.h"
#include "events/flowers/flowers_event.h"
#include "events/piggy_bank/piggy_bank_event.h"
#include "events/progress_road/progress_road_event.h"
#include "events/race/race_event.h"
#include "events/story/story_line_event.h"
#include "live/event_kind.h"
#include "live/events_system.h"
#include "minigame/fruit_event_views.h"

namespace app {

void AddLiveEvents() {
    using enum live::UniqueEventType;
    // The function looks up the events system when it is called, so the attribute follows the
    // events active at that moment.
    config::GameAttributeValues::Register(config::AttributeNames::Active_Events,
                                          [] { return live::Events().ActiveEvents(); });
    config::GameAttributeValues::Register(config::AttributeNames::Active_Event_Ids,
                                          [] { return live::Events().ActiveEventIds(); });

    // Taken by reference, so the lines below fill the shared table and not a copy.
    auto& kinds = live::EventKinds();
    kinds[FallStickersEvent] = minigame::FallStickersEventKind();
    kinds[DailyTasks] = events::DailyTasksKind();
    kinds[Flowers] = events::FlowersKind();
    kinds[ProgressRoad] = events::ProgressRoadKind();
    kinds[PiggyBank] = events::PiggyBankKind();
    kinds[EndlessOffer] = events::EndlessOfferKind();
    kinds[RaceEvent] = events::RaceKind();
    kinds[BigStickerBook] = events::BigStickerBookKind();
    kinds[BigSpecialStickerBook] = events::BigStickerBookSpecialKind();
    events::ConnectGallery();
    kinds[StoryLine] = events::StoryLineKind();
    kinds[StoryLineSpecial] = events::StoryLineSpecialKind();
    menu::Stories::All = events::AllStories;
}

}  // namespace app
