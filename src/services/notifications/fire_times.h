#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "frame/unique_events.h"
#include "services/notifications/notifications_config.h"

namespace services {

/// The state of the player's game that notifications depend on. Higher layers fill in these functions; a
/// missing one makes no notification due.
struct NotificationSources {
    struct Event {
        enum class Kind { Other, BigStickerBook, PiggyBank, EndlessOffer, FruitDrop, Flowers };
        Kind Type = Kind::Other;
        int AccessibilityLevel = 0;
        bool IsStarted = false, IsEnded = false;
        frame::UniqueEventState State = frame::UniqueEventState::NotAvailable;
        // All in seconds from now.
        double UntilChangeState = 0, CurrentStateDuration = 0, UntilEnd = 0, EndingDuration = 0;
        bool IsComplete = false;  ///< Every sticker is pasted, every flower grown.
        bool HasRewards = false;  ///< The player has won something and not taken it yet.
        // Whether a piggy bank can be broken.
        bool IsBreakAvailable = false;
        bool UsesBlueEnergy = false;
        int Collected = 0, Size = 0;
    };
    struct Offer {
        int Duration = 0, SecondsUntilEnd = 0;
    };

    std::function<double()> SecondsForFullEnergy, SecondsForFullBlueEnergy;
    std::function<std::vector<Event>()> Events;
    /// Seconds until the delivery's rewards can be taken: 0 when they can, none without a delivery.
    std::function<std::optional<double>()> SecondsUntilDelivery;
    std::function<std::vector<Offer>()> ActiveOffers;
    std::function<int()> Level;  ///< The one that opens events.
};
NotificationSources& NotificationSource();

/// When the notification is due: never, once, or several times. `now` is the player's local time.
std::vector<frame::TimeSave> ComputeFireTimes(const ParameterizedNotification& notification,
                                              const NotificationSources& sources, const frame::TimeSave& now);

}  // namespace services
