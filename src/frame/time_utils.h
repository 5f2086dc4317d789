#pragma once

#include <string>

#include "frame/time_save.h"

/// The one clock that the game's rules read: remote time while its last update succeeded, else the device's
/// time as it was at the first use, moved on by real time. Turning the device's clock during a run changes
/// nothing.
namespace frame::TimeUtils {

/// Seconds since 1970, UTC, with fraction.
double Now();
TimeSave NowTime();

/// The next 00:00 UTC, when daily counters begin anew.
TimeSave GetResetGameBalanceTimeSave();
/// Whether a counter that was last used at this time must begin anew. A clock that went back by more than a
/// day also resets it, or it would stay blocked.
bool IsNeedResetGameBalance(const TimeSave& time);

double GetTotalSecondsFromLastExit();

/// "01d:01h", "01:01:01", "01:01", "59".
std::string DisplayTimeWithSymbols(double seconds);
/// "01D", "01h", "01m", "59s".
std::string DisplayTimeWithSymbolsMiniVersion(double seconds);
/// "1d:1h:1m", "1:1:1", "1:1", "59s".
std::string DisplayLongerTimeWithSymbols(double seconds);

/// Takes the device's time anew, as the next start of the game does.
void Reset();

}  // namespace frame::TimeUtils
