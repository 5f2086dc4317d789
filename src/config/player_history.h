#pragma once

#include <vector>

#include "frame/saved.h"
#include "frame/time_save.h"

namespace config {

/// The first call stores the time.
frame::TimeSave InstallTime();

/// Older versions stored the install time as one text.
class TimeFromInstallMigrationWrapper {
  public:
    /// Takes that time over, if it is the earlier one. True only for the first call that finds it.
    bool TryMigrate() const;

  private:
    frame::SavedBoolWrapper _isComplete{"Time_From_Install_Migration_Complete"};
};

/// Counts how often the game was started: once for each load.
class SessionsAmountRepository {
  public:
    void IncrementSessionsAmount();
    int SessionsAmount() const { return _sessionsAmount; }
    /// The starts in the last 24 hours.
    int SessionsAmountPerDay() const;

  private:
    frame::SavedIntWrapper _sessionsAmount{"sessions_amount"};
    frame::SavedRecord<std::vector<frame::TimeSave>> _sessionsTimes{"sessions_amount_in_day"};
};

}  // namespace config
