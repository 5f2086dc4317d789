#pragma once

#include <cstdint>
#include <string>

namespace platform {

/// The remote settings plan live events by dates, which expire. Standing in for them, this makes the rows of
/// "UniqueEventsConfig" from a calendar that repeats for ever. Each of its entries has
///   "Id": "piggy"             an occurrence gets an id of its own, "piggy_2026w52", the same whenever asked
///   "Weeks": 4, "First": 1    every fourth week, and in which of the four; without it one row for all time
///   "Day": 2, "Days": 3.5     from Wednesday 00:00 UTC on, for so long
///   "UniqueEventIds": [...]   contents that take turns
///   "Row": {...}              the row's other members, as they are
/// The answer holds what runs, what is announced next and what may still have to be settled.
std::string PlanEvents(const std::string& calendar, int64_t now);

}  // namespace platform
