/*
 * Translates live events and deliveries into the plain records that notifications read.
 * ConnectNotificationSources stores two functions, and each call of them works from the state at
 * that moment, so nothing is cached here. LiveEvents sends each event through Describe, which in
 * turn asks KindOf and HasRewards. SecondsUntilDelivery builds a delivery model of its own.
 */
#include "app/notification_sources.h"

#include "board/deliveries/delivery_config.h"
#include "board/deliveries/delivery_model.h"
#include "config/remote_settings.h"
#include "content/catalogue/level_configs_container.h"
#include "events/endless_offer/endless_offer_event.h"
#include "events/event_board/board_event.h"
#include "events/piggy_bank/piggy_bank_event.h"
#include "frame/time_utils.h"
#include "live/events_system.h"
#include "services/notifications/fire_times.h"

namespace app {

using Event = services::NotificationSources::Event;

namespace {

Event::Kind KindOf(live::UniqueEventType type) {
    switch (type) {
        case live::UniqueEventType::BigStickerBook:
        case live::UniqueEventType::BigSpecialStickerBook:
            return Event::Kind::BigStickerBook;
        case live::UniqueEventType::PiggyBank:
            return Event::Kind::PiggyBank;
        case live::UniqueEventType::EndlessOffer:
            return Event::Kind::EndlessOffer;
        case live::UniqueEventType::FallStickersEvent:
            return Event::Kind::FruitDrop;
        case live::UniqueEventType::Flowers:
            return Event::Kind::Flowers;
        // Event types without a case of their own, such as RaceEvent and StoryLine, share this
        // kind.
        default:
            return Event::Kind::Other;
    }
}

/// What has to be bought isn't won.
bool HasRewards(const live::UniqueEventWrapper& event) {
    if (event.UniqueEventType() == live::UniqueEventType::PiggyBank) return false;
    if (const auto* offer = dynamic_cast<const events::EndlessOfferEventWrapper*>(&event)) {
        // An endless offer counts as a reward only while its pack at 0 exists and is free. Without
        // a pack the answer is false.
        const auto* pack = offer->GetPackInto(0);
        return pack && pack->IsFree();
    }
    return event.IsHasReward();
}

Event Describe(const live::UniqueEventWrapper& event) {
    // Both times belong to the Ending state, the last stretch of the event. If it runs from 100 to
    // 160 and it is now 130, UntilEnd is 30 and EndingDuration is 60. UntilEnd isn't clamped here,
    // so it drops below zero after the end.
    const auto endingStart = event.GetEventStateStartTime(frame::UniqueEventState::Ending),
               end = event.GetEventStateEndTime(frame::UniqueEventState::Ending);
    Event described{.Type = KindOf(event.UniqueEventType()),
                    .AccessibilityLevel = event.AccessibilityLevel(),
                    .IsStarted = event.IsStarted(),
                    .IsEnded = event.IsEnded(),
                    .State = event.State(),
                    .UntilChangeState = event.CalculateSecondsUntilChangeState(),
                    .CurrentStateDuration = event.CalculateCurrentStateDuration(),
                    .UntilEnd = end.Date() - frame::TimeUtils::Now(),
                    .EndingDuration = end.Date() - endingStart.Date(),
                    .IsComplete = event.IsComplete(),
                    .HasRewards = HasRewards(event)};
    // The casts give null for other events, which then keep the default values of these fields.
    if (auto* bank = dynamic_cast<const events::PiggyBankEventWrapper*>(&event)) {
        described.IsBreakAvailable = bank->IsBreakAvailable();
        described.Collected = bank->CollectedReward();
        described.Size = bank->Bank().Size;
    }
    if (auto* board = dynamic_cast<const events::BoardEventWrapper*>(&event))
        described.UsesBlueEnergy = board->Kind().Energy == economy::EnergyType::Blue;
    return described;
}

std::vector<Event> LiveEvents() {
    std::vector<Event> events;
    for (const auto& event : live::Events().GetAllEvents()) events.push_back(Describe(*event));
    return events;
}

std::optional<double> SecondsUntilDelivery() {
    board::DeliveryModel model(config::GetConfig<board::DeliveryConfig>(), content::Catalogue());
    // Must come before the state is read, which the switch below relies on.
    model.UpdateSelectedDelivery();
    switch (model.DeliveryState()) {
        case board::DeliveryState::InProgress:
            return model.SecondsUntilDeliveryEnd();
        case board::DeliveryState::ReadyToTakeReward:
            // Zero means that a reward is waiting now. An empty result means that a delivery is
            // neither under way nor ready.
            return 0;
        default:
            return std::nullopt;
    }
}

}  // namespace

void ConnectNotificationSources() {
    auto& sources = services::NotificationSource();
    sources.Events = LiveEvents;
    sources.SecondsUntilDelivery = SecondsUntilDelivery;
}

}  // namespace app
