#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "live/event_wrapper.h"

namespace content {
class BundleDecisions;
}

namespace live {

/// A row that can't be read is null and costs only its own event.
struct EventRows : std::vector<EventRow> {
    using vector::vector;
};
void WriteJson(frame::JsonWriter& writer, const EventRows& rows);
void ReadJson(const frame::Json& json, EventRows& rows);

/// The planned events. The shipped ones are worked out from assets/config/settings/UniqueEventsCalendar.json.
struct UniqueEventsConfig {
    static constexpr char ConfigKey[] = "UniqueEventsConfig";
    EventRows Events;
    RECORD(Events)
};

/// The registry of all live events, made anew from the configuration at each load.
class UniqueEventsSystem : public frame::IUniqueEventsSystem {
  public:
    using Wrapper = std::shared_ptr<UniqueEventWrapper>;

    /// An event that cannot be built is reported and left out; the others live.
    void Initialize(const UniqueEventsConfig& config, const LevelGetter& level);

    /// Call it once the store is ready.
    void GiveUnfinishedPurchases();
    /// Call it before the main board is filled.
    void BringHome() const;

    std::string ActiveEventIds() const override;
    std::string ActiveEvents() const override;
    std::string GetRunningId(const std::string& name) const override;
    std::shared_ptr<frame::IExtendableDurationEvent> GetExtendableEvent(const std::string& id) const override;

    /// In the configuration's order.
    const std::vector<Wrapper>& GetAllEvents() const { return _events; }
    /// The events whose rules are T or derive from T.
    template <class T>
    std::vector<std::shared_ptr<T>> GetEvents() const {
        std::vector<std::shared_ptr<T>> found;
        for (const auto& event : _events)
            if (auto typed = std::dynamic_pointer_cast<T>(event)) found.push_back(std::move(typed));
        return found;
    }
    /// Null when there is none.
    Wrapper GetEventById(const std::string& id) const;

  private:
    std::vector<Wrapper> _events;
};

/// Tells the clean-up which packs no event needs any more, and which it must keep.
void DecideEventPacks(content::BundleDecisions& decisions);

/// How near a run is to the player. The highest number is that of a run under way, then follow one that ends,
/// one that is announced, one that is planned, and those that are over.
int Nearness(const UniqueEventWrapper& run);
/// The nearest of several runs of one event; null when there are none.
template <class Runs>
typename Runs::value_type PresentRun(const Runs& runs) {
    const auto found = std::ranges::max_element(runs, {}, [](const auto& run) { return Nearness(*run); });
    return found == runs.end() ? nullptr : *found;
}

/// The registered system.
UniqueEventsSystem& Events();

}  // namespace live
