/*
 * Works out when a notification is due, as a list of moments that is empty if it isn't.
 * ComputeFireTimes bundles the sources, the present time and the notification's data into a
 * Moment, and picks one rule by type. The rules mostly count in seconds from now and turn the
 * result into a time at the end. Data that can't be read, or a source function that isn't set,
 * leads to an empty list or a neutral value instead of an error. Nothing is scheduled here.
 */
#include "services/notifications/fire_times.h"

#include <algorithm>
#include <charconv>
#include <string_view>

#include "engine/log.h"

namespace services {

using frame::TimeSave;
using frame::UniqueEventState;
using Event = NotificationSources::Event;
using Times = std::vector<TimeSave>;

namespace {

constexpr int SecondsInHour = 3600;
/// What ends within so many seconds is told of once.
constexpr int Together = 60;

// The whole text must be the number: "12" is read, while "12h", " 12" and an empty text are logged
// and give nothing.
template <class T>
std::optional<T> Number(std::string_view text) {
    T value{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error == std::errc() && end == text.data() + text.size()) return value;
    engine::log::Warning("A notification's data can't be read: {}", text);
    return std::nullopt;
}

/// In seconds.
std::optional<double> Hours(std::string_view text) {
    // Only whole hours: "2" gives 7200 seconds, "1.5" is refused. The product is made in double,
    // so a large number can't overflow an int.
    auto hours = Number<int>(text);
    return hours ? std::optional(double(*hours) * SecondsInHour) : std::nullopt;
}

/// The input of each rule.
struct Moment {
    // These are references, so a Moment must not outlive the arguments of ComputeFireTimes.
    const NotificationSources& sources;
    const TimeSave& now;
    const std::string& data;

    Times In(double seconds) const { return {now.AddSeconds(seconds)}; }
    std::vector<Event> Events(Event::Kind kind) const {
        std::vector<Event> events;
        if (sources.Events) events = sources.Events();
        std::erase_if(events, [kind](const Event& event) { return event.Type != kind; });
        return events;
    }
    // Without a level source only events that ask for level 0 or less get through.
    int Level() const { return sources.Level ? sources.Level() : 0; }
};

/// Blue energy is worth a word only while one of its events can still be played.
Times FullBlue(const Moment& moment) {
    const auto& sources = moment.sources;
    if (!sources.SecondsForFullBlueEnergy || !sources.Events) return {};
    const double seconds = sources.SecondsForFullBlueEnergy();
    // The energy has to be full before the event changes its state: 3000 seconds suit an event
    // with 3600 left, but not one with 2400.
    const bool isUseful = std::ranges::any_of(sources.Events(), [seconds](const Event& event) {
        return event.UsesBlueEnergy && event.State == UniqueEventState::Available && !event.IsComplete &&
               seconds < event.UntilChangeState;
    });
    return isUseful ? moment.In(seconds) : Times{};
}

Times JoinClose(Times times) {
    // Sorting comes first, since unique only compares neighbours. The earlier of two close times
    // stays: ends 40 seconds apart become one, ends exactly 60 apart remain two.
    std::ranges::sort(times);
    const auto others = std::ranges::unique(times, [](const TimeSave& first, const TimeSave& next) {
        return next.Date() - first.Date() < Together;
    });
    times.erase(others.begin(), others.end());
    return times;
}

/// The moment at which an announced event opens.
Times Start(const Moment& moment, Event::Kind kind) {
    // The first event that fits decides, in the order of the source.
    for (const Event& event : moment.Events(kind))
        if (event.AccessibilityLevel <= moment.Level() && event.State == UniqueEventState::Announcement)
            return moment.In(event.UntilChangeState);
    return {};
}

/// The configured time before the event closes, if that is still to come and the event is open by then.
Times EndSoon(const Moment& moment, Event::Kind kind) {
    const auto before = Hours(moment.data);
    if (!before) return {};
    for (const Event& event : moment.Events(kind)) {
        // A sticker book or flower event is over for the player once it is complete, even while it
        // still runs; the other kinds go by their end.
        const bool isOver = kind == Event::Kind::BigStickerBook || kind == Event::Kind::Flowers
                                ? event.IsComplete
                                : event.IsEnded;
        if (!event.IsStarted || event.State != UniqueEventState::Available || isOver) continue;
        if (kind == Event::Kind::PiggyBank && !event.IsBreakAvailable) continue;
        const double fire = event.UntilChangeState - *before;
        // The right side of the second comparison is when the current state began, counted from
        // now. With "2" as data and 10000 seconds left, the notification is due in 2800. With 7200
        // or less left its time has passed, and the next event is tried.
        if (fire > 0 && fire > event.UntilChangeState - event.CurrentStateDuration) return moment.In(fire);
    }
    return {};
}

/// The ends of all events that leave the player rewards, and some time to take them.
Times AnyEventEnd(const Moment& moment) {
    // In seconds, compared after the fraction is cut off: an ending of 5.9 counts as 5 and is left
    // out.
    constexpr int ShortestEnding = 6;
    Times times;
    if (!moment.sources.Events) return times;
    for (const Event& event : moment.sources.Events())
        if (event.IsStarted && !event.IsEnded && event.HasRewards &&
            event.AccessibilityLevel <= moment.Level() && event.State == UniqueEventState::Available &&
            int(event.EndingDuration) >= ShortestEnding)
            times.push_back(moment.now.AddSeconds(event.UntilChangeState));
    return JoinClose(std::move(times));
}

/// The configured time from now, if there is a bank to break by then.
template <class IsWanted>
Times PiggyBank(const Moment& moment, std::string_view hours, IsWanted isWanted) {
    const auto wait = Hours(hours);
    if (!wait) return {};
    // The time left is cut to whole seconds and must exceed the wait: for "2" a bank with 7200.9
    // seconds left doesn't count, one with 7201 does.
    for (const Event& event : moment.Events(Event::Kind::PiggyBank))
        if (event.IsStarted && !event.IsEnded && event.IsBreakAvailable && isWanted(event) &&
            double(int64_t(event.UntilEnd)) > *wait)
            return moment.In(*wait);
    return {};
}

// The data is hours and a fraction, as in "3;0.5": due in 10800 seconds if the bank is at least
// half full. The threshold is rounded down, so a size of 25 needs 12.
Times PiggyBankPercentageFill(const Moment& moment) {
    const std::string_view data = moment.data;
    // Without a separator the fraction's text is empty, so nothing is due. The limits keep substr
    // from starting past the end, which would throw.
    const size_t separator = std::min(data.find(';'), data.size());
    const auto fraction = Number<float>(data.substr(std::min(separator + 1, data.size())));
    if (!fraction) return {};
    return PiggyBank(moment, data.substr(0, separator), [&](const Event& event) {
        return event.Collected >= int(float(event.Size) * *fraction);
    });
}

Times DayStart(const Moment& moment) {
    const auto hour = Number<int>(moment.data);
    if (!hour || *hour < 0 || *hour > 23) return {};
    const TimeSave today = moment.now.StartOfDay().AddSeconds(*hour * SecondsInHour);
    // For hour 9 this is today at 8:00, and tomorrow at 10:00. At 9:00 sharp it is still today.
    return {moment.now <= today ? today : today.AddDays(1)};
}

Times Delivery(const Moment& moment) {
    const auto left =
        moment.sources.SecondsUntilDelivery ? moment.sources.SecondsUntilDelivery() : std::nullopt;
    if (!left) return {};
    // A delivery on its way is announced on arrival, and the data isn't read. For one that already
    // waits, the data says in how many hours to remind.
    if (*left > 0) return moment.In(*left);
    const auto wait = Hours(moment.data);
    return wait ? moment.In(*wait) : Times{};
}

/// The configured time before each offer ends.
Times Offers(const Moment& moment) {
    Times times;
    const auto before = Hours(moment.data);
    if (!before || !moment.sources.ActiveOffers) return times;
    // With "1" as data an offer that ends in 5000 seconds is due in 1400, and one with 3600 or
    // less left is skipped.
    for (const auto& offer : moment.sources.ActiveOffers())
        if (offer.Duration > 0 && offer.SecondsUntilEnd > *before)
            times.push_back(moment.now.AddSeconds(offer.SecondsUntilEnd - *before));
    return JoinClose(std::move(times));
}

}  // namespace

// One shared instance, made on first use with all functions empty. It is returned by reference so
// that callers can fill it in.
NotificationSources& NotificationSource() {
    static NotificationSources sources;
    return sources;
}

Times ComputeFireTimes(const ParameterizedNotification& notification, const NotificationSources& sources,
                       const TimeSave& now) {
    using enum NotificationType;
    using Kind = Event::Kind;
    const Moment moment{sources, now, notification.AdditionalData};
    switch (notification.NotificationType) {
        case EnergyFull:
            return sources.SecondsForFullEnergy ? moment.In(sources.SecondsForFullEnergy()) : Times{};
        case EnergyFullBlue:
            return FullBlue(moment);
        case BigStickerBookStart:
            return Start(moment, Kind::BigStickerBook);
        case PiggyBankStart:
            return Start(moment, Kind::PiggyBank);
        case EndlessOfferStart:
            return Start(moment, Kind::EndlessOffer);
        case FruitDropStart:
            return Start(moment, Kind::FruitDrop);
        case FlowersStart:
            return Start(moment, Kind::Flowers);
        case BigStickerBookEndSoon:
            return EndSoon(moment, Kind::BigStickerBook);
        case PiggyBankEndSoon:
            return EndSoon(moment, Kind::PiggyBank);
        case EndlessOfferEndSoon:
            return EndSoon(moment, Kind::EndlessOffer);
        case FruitDropEndSoon:
            return EndSoon(moment, Kind::FruitDrop);
        case FlowersEndSoon:
            return EndSoon(moment, Kind::Flowers);
        case AnyEventEnd:
            // The prefix is needed because using enum brings in an enumerator of the same name,
            // which hides the function here.
            return services::AnyEventEnd(moment);
        case PiggyBankPercentageFill:
            return services::PiggyBankPercentageFill(moment);
        case Offline: {
            const auto wait = Hours(moment.data);
            return wait ? moment.In(*wait) : Times{};
        }
        case DayStart:
            return services::DayStart(moment);
        case PiggyBankFirstFill:
            // Here the whole data is the hours, and the bank must not be full yet.
            return PiggyBank(moment, moment.data,
                             [](const Event& event) { return event.Collected < event.Size; });
        case DeliveryReadyToTakeRewards:
            return Delivery(moment);
        case Offer:
            return Offers(moment);
    }
    return {};
}

}  // namespace services
