#pragma once

#include <string>

#include "frame/all_services.h"

namespace frame {

/// The state of a live event.
enum class UniqueEventState { NotAvailable, Announcement, Available, Ending };

/// An event whose end can be moved later by a purchase.
class IExtendableDurationEvent {
  public:
    virtual ~IExtendableDurationEvent() = default;
    virtual bool IsValid() const = 0;
    virtual UniqueEventState State() const = 0;
    virtual double CalculateSecondsUntilChangeState() const = 0;
    virtual void ExtendDuration(int seconds) = 0;
    /// 0 to 1.
    virtual float GetProgress() const = 0;
    /// Takes the player into the event when it can start.
    virtual bool TryStartEvent() = 0;
    virtual std::string GetLevelName() const = 0;
};

/// What lower layers need to know of the timed live events.
class IUniqueEventsSystem : public IService {
  public:
    /// "," and the id of every started event that can be reached, one after another.
    virtual std::string ActiveEventIds() const = 0;
    /// The type of every running event, each followed by "/".
    virtual std::string ActiveEvents() const = 0;
    /// For an event that returns again and again: the id of the run that can be seen now. `name` is the
    /// beginning of all its runs' ids. Any other id is returned unchanged.
    virtual std::string GetRunningId(const std::string& name) const = 0;
    /// Null when there is no such event, or when its end is fixed.
    virtual std::shared_ptr<IExtendableDurationEvent> GetExtendableEvent(const std::string& id) const = 0;
};

}  // namespace frame
