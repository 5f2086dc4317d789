#pragma once

#include <vector>

#include "frame/saved.h"
#include "frame/time_save.h"

namespace config {

/// The first reading of it fixes it.
frame::TimeSave InstallTime();

/// How often the game was started: once a load.
class SessionsAmountRepository {
  public:
    void IncrementSessionsAmount();
    int SessionsAmount() const { return _sessionsAmount; }
    /// Of the last 24 hours.
    int SessionsAmountPerDay() const;

  private:
    frame::SavedIntWrapper _sessionsAmount{"sessions_amount"};
    frame::SavedRecord<std::vector<frame::TimeSave>> _sessionsTimes{"sessions_amount_in_day"};
};

}  // namespace config
