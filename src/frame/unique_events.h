#pragma once

#include <string>

#include "frame/all_services.h"

namespace frame {

/// The timed live events as the rest of the game asks for them.
class IUniqueEventsSystem : public IService {
  public:
    /// "," and the id of every started event that can be reached, one after another.
    virtual std::string ActiveEventIds() const = 0;
    /// The type of every running event, each followed by "/".
    virtual std::string ActiveEvents() const = 0;
};

}  // namespace frame
