/*
 * Turns dates between six calendar numbers, seconds since 1970, ticks since year 1, text and
 * stored preferences. Arithmetic goes by way of seconds: Date checks the six numbers and counts
 * the seconds, and FromDate turns the changed seconds back into a date. Both throw for what lies
 * outside the years 1 to 9999. Parsed text only has to consist of numbers, so an impossible date
 * in it is refused by Date, while a date from the preferences is checked as it is loaded.
 */
#include "frame/time_save.h"

#include <charconv>
#include <chrono>
#include <cmath>
#include <nlohmann/json.hpp>

#include "engine/log.h"
#include "engine/time.h"
#include "frame/time_utils.h"

namespace frame {

namespace {

/// The parts in stored order, with the endings of their keys.
constexpr std::pair<const char*, int TimeSave::*> Parts[] = {
    {"_year", &TimeSave::Year}, {"_month", &TimeSave::Month},   {"_day", &TimeSave::Day},
    {"_hour", &TimeSave::Hour}, {"_minute", &TimeSave::Minute}, {"_second", &TimeSave::Second}};

// Call it only with numbers already in range, as the calendar types are narrower than int.
std::chrono::year_month_day Calendar(const TimeSave& time) {
    return {std::chrono::year(time.Year), std::chrono::month(unsigned(time.Month)),
            std::chrono::day(unsigned(time.Day))};
}

TimeSave FromSeconds(int64_t seconds) {
    // Division rounds towards 0, so a negative remainder takes one more day off. Second -1 gives
    // day -1 and a rest of 86399, which is 23:59:59 on the last day of 1969.
    int64_t days = seconds / engine::Time::SecondsInDay - (seconds % engine::Time::SecondsInDay < 0);
    int rest = int(seconds - days * engine::Time::SecondsInDay);
    // The first day of year 1 and the last day of year 9999, counted from 1970.
    constexpr int64_t First = -719162, Last = 2932896;
    if (days < First || days > Last) throw std::out_of_range("the date leaves the calendar");
    std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(days))};
    return {
        int(date.year()), int(unsigned(date.month())), int(unsigned(date.day())), rest / 3600, rest / 60 % 60,
        rest % 60};
}

TimeSave Parse(std::string_view text) {
    TimeSave time;
    size_t index = 0;
    // With <= an empty text or a '/' at the end still yields an empty part, which from_chars
    // refuses.
    for (size_t begin = 0; begin <= text.size(); ++index) {
        size_t end = std::min(text.find('/', begin), text.size());
        int number = 0;
        auto [stop, error] = std::from_chars(text.data() + begin, text.data() + end, number);
        if (error != std::errc() || stop != text.data() + end)
            throw JsonError(fmt::format("'{}' is no date", text));
        // Numbers after the sixth must be readable too, but are not kept.
        if (index < std::size(Parts)) time.*Parts[index].second = number;
        begin = end + 1;
    }
    // "2025/3" ends with index 2 and is refused here.
    if (index < std::size(Parts)) throw JsonError(fmt::format("'{}' is no whole date", text));
    return time;
}

}  // namespace

TimeSave TimeSave::FromDate(double date) {
    // Written as a negation so that NaN is refused as well; the bound also keeps the conversion to
    // int64_t in range.
    if (!(std::abs(date) < 1e12)) throw std::out_of_range("the date leaves the calendar");
    return FromSeconds(int64_t(std::floor(date)));
}

bool TimeSave::IsValid() const {
    // The ranges are tested before Calendar is called; ok() then refuses days that a month lacks,
    // such as 30 February.
    return Year >= 1 && Year <= 9999 && Month >= 1 && Month <= 12 && Day >= 1 && Day <= 31 &&
           Calendar(*this).ok() && Hour >= 0 && Hour < 24 && Minute >= 0 && Minute < 60 && Second >= 0 &&
           Second < 60;
}

double TimeSave::Date() const {
    if (!IsValid()) throw std::out_of_range(ToString() + " is no date");
    int64_t days = std::chrono::sys_days(Calendar(*this)).time_since_epoch().count();
    return double(days * engine::Time::SecondsInDay + Hour * 3600 + Minute * 60 + Second);
}

double TimeSave::SecondsToNow() const {
    return TimeUtils::Now() - Date();
}

TimeSave TimeSave::AddSeconds(double seconds) const {
    // Rounding to milliseconds lets a sum like 0.1 + 0.9 reach the next second.
    return FromDate(Date() + std::round(seconds * 1000) / 1000);
}

TimeSave TimeSave::AddDays(int days) const {
    // In UTC a day here is 86400 seconds, so the time of day stays the same.
    return FromDate(Date() + double(days) * engine::Time::SecondsInDay);
}

std::string TimeSave::ToString(char separator) const {
    return fmt::format("{1}{0}{2}{0}{3}{0}{4}{0}{5}{0}{6}", separator, Year, Month, Day, Hour, Minute,
                       Second);
}

namespace {
constexpr int64_t TicksPerSecond = 10'000'000;
/// From year 1 to 1970.
constexpr int64_t FirstSecond = 62'135'596'800;
}  // namespace

// Throws for 'none', because Date does. The start of 1970 becomes 621355968000000000 ticks.
SerializableDateTime::SerializableDateTime(const TimeSave& dateTime)
    : m_ticks((int64_t(dateTime.Date()) + FirstSecond) * TicksPerSecond) {}

TimeSave SerializableDateTime::DateTime() const {
    // The integer division drops the part of a second that ticks can hold and TimeSave can't.
    return TimeSave::FromDate(double(m_ticks / TicksPerSecond - FirstSecond));
}

int SerializableDateTime::CompareTo(const SerializableDateTime* other) const {
    // No other, or a smaller one, gives 1; otherwise the comparison is 1 or 0 and its negation
    // gives -1 for earlier and 0 for equal.
    return other && m_ticks <= other->m_ticks ? -int(m_ticks < other->m_ticks) : 1;
}

void WriteJson(JsonWriter& writer, const TimeSave& time) {
    // 'None' has no text form of its own here, so it becomes null.
    time ? writer.Write(time.ToString()) : writer.WriteNull();
}

void ReadJson(const Json& json, TimeSave& time) {
    if (!json.is_object()) {
        std::string text;
        JsonReader::Read(json, text);
        time = Parse(text);
        return;
    }
    TimeSaveObject parts;
    JsonReader::Read(json, parts);
    time = parts.Time();
}

bool Saved<TimeSave>::TryLoad(TimeSave& time) const {
    for (auto [ending, part] : Parts) {
        // On failure the time may be filled in part, so callers must drop it, as Value does by
        // returning the default.
        if (!engine::Preferences::Has(_key + ending)) return false;
        time.*part = engine::Preferences::GetInt(_key + ending);
    }
    // A date outside these years can only be damage, and a loop that counts from it would take for ever.
    return time.IsValid() && engine::Within(time.Year, 1900, 2999);
}

TimeSave Saved<TimeSave>::Value() const {
    TimeSave time;
    return TryLoad(time) ? time : _default;
}

bool Saved<TimeSave>::IsHasSaves() const {
    TimeSave time;
    return TryLoad(time);
}

void Saved<TimeSave>::SetValue(const TimeSave& value) const {
    // The value isn't checked here; one that TryLoad refuses, such as 'none', reads back as never
    // stored.
    for (auto [ending, part] : Parts) engine::Preferences::SetInt(_key + ending, value.*part);
}

void Saved<TimeSave>::Delete() const {
    for (auto [ending, part] : Parts) engine::Preferences::Delete(_key + ending);
}

}  // namespace frame
