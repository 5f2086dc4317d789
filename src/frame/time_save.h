#pragma once

#include <string>

#include "frame/record.h"
#include "frame/saved.h"

namespace frame {

/// A UTC date and time in whole seconds, from year 1 to 9999, as stored and configured records hold it. A new
/// object is no date: it counts as 'none' and is left out of JSON. The present moment is
/// TimeUtils::NowTime(). Arithmetic and comparing by < throw when there is no date.
struct TimeSave {
    int Year = 0, Month = 0, Day = 0, Hour = 0, Minute = 0, Second = 0;

    TimeSave() = default;
    TimeSave(int year, int month, int day, int hour = 0, int minute = 0, int second = 0)
        : Year(year), Month(month), Day(day), Hour(hour), Minute(minute), Second(second) {}
    /// From seconds since 1970; a fraction is dropped towards the earlier second.
    static TimeSave FromDate(double date);

    bool IsNone() const { return *this == TimeSave{}; }
    explicit operator bool() const { return !IsNone(); }
    /// Whether the six numbers form a date.
    bool IsValid() const;

    /// Seconds since 1970, a whole number.
    double Date() const;
    /// The seconds from this moment until now, with fraction; negative for a future moment.
    double SecondsToNow() const;
    TimeSave AddSeconds(double seconds) const;
    TimeSave AddDays(int days) const;
    /// 00:00 of the same day.
    TimeSave StartOfDay() const { return {Year, Month, Day}; }

    bool operator==(const TimeSave&) const = default;
    bool operator<(const TimeSave& other) const { return Date() < other.Date(); }
    bool operator>(const TimeSave& other) const { return other < *this; }
    bool operator<=(const TimeSave& other) const { return !(other < *this); }
    bool operator>=(const TimeSave& other) const { return !(*this < other); }

    /// "2025/3/7/14/5/9", which is the JSON form too.
    std::string ToString(char separator = '/') const;
};

void WriteJson(JsonWriter& writer, const TimeSave& time);
/// Also reads the object with six members that older records hold.
void ReadJson(const Json& json, TimeSave& time);

/// The date as an object of its six members, for the records that store it so.
struct TimeSaveObject : private TimeSave {
    TimeSaveObject(const TimeSave& time = {}) : TimeSave(time) {}
    const TimeSave& Time() const { return *this; }
    using TimeSave::IsNone;
    RECORD(Year, Month, Day, Hour, Minute, Second)
};

/// A moment as a number: hundreds of nanoseconds since the first of January of year 1.
struct SerializableDateTime {
    int64_t m_ticks = 0;
    RECORD(m_ticks)

    SerializableDateTime() = default;
    explicit SerializableDateTime(int64_t ticks) : m_ticks(ticks) {}
    SerializableDateTime(const TimeSave& dateTime);
    TimeSave DateTime() const;
    /// -1, 0 or 1; any moment comes after none.
    int CompareTo(const SerializableDateTime* other) const;
};

/// A date that the game remembers, as six numbers under the key and "_year", "_month" and so on. A date of
/// which a part is missing counts as never stored.
template <>
class Saved<TimeSave> {
  public:
    explicit Saved(std::string key, const TimeSave& fallback = {})
        : _key(std::move(key)), _default(fallback) {}
    Saved(const Saved&) = default;
    Saved(Saved&&) = default;
    Saved& operator=(const Saved&) = delete;
    Saved& operator=(Saved&&) = default;
    TimeSave Value() const;
    void SetValue(const TimeSave& value) const;
    operator TimeSave() const { return Value(); }
    const Saved& operator=(const TimeSave& value) const {
        SetValue(value);
        return *this;
    }
    bool IsHasSaves() const;
    void Delete() const;
    const std::string& Key() const { return _key; }

  private:
    bool TryLoad(TimeSave& time) const;
    std::string _key;
    TimeSave _default;
};
using SavedTimeSaveWrapper = Saved<TimeSave>;

}  // namespace frame
