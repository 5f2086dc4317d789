#include "platform/event_calendar.h"

#include <fmt/format.h>

#include <chrono>
#include <nlohmann/json.hpp>

#include "engine/time.h"

namespace platform {

using nlohmann::json;
using namespace std::chrono;

namespace {

constexpr int64_t Day = engine::Time::SecondsInDay, Week = 7 * Day;
/// The first Monday after 1970 began.
constexpr int64_t FirstMonday = 4 * Day;

std::string ToText(int64_t seconds) {
    const sys_seconds time{std::chrono::seconds(seconds)};
    const sys_days day = floor<days>(time);
    const year_month_day date(day);
    const hh_mm_ss clock(time - day);
    return fmt::format("{}/{}/{}/{}/{}/{}", int(date.year()), unsigned(date.month()), unsigned(date.day()),
                       clock.hours().count(), clock.minutes().count(), clock.seconds().count());
}

/// "2026w52". A week belongs to the year of its Thursday.
std::string WeekName(int64_t monday) {
    const sys_days thursday = floor<days>(sys_seconds{std::chrono::seconds(monday + 3 * Day)});
    const year_month_day date(thursday);
    const int dayOfYear = int((thursday - sys_days(date.year() / January / 1)).count());
    return fmt::format("{}w{:02}", int(date.year()), dayOfYear / 7 + 1);
}

json Row(const json& entry, const std::string& id, int64_t start, int64_t end, int64_t turn) {
    json row = entry.value("Row", json::object());
    row["Id"] = id;
    row["Start"] = ToText(start);
    row["End"] = ToText(end);
    // In the last hour no player can join any more: there would be no time to reach anything.
    row["CriticalStart"] = ToText(end - 3600);
    if (auto contents = entry.find("UniqueEventIds"); contents != entry.end() && !contents->empty())
        row["UniqueEventId"] = (*contents)[size_t(turn) % contents->size()];
    return row;
}

void AddRows(json& rows, const json& entry, int64_t now) {
    const std::string id = entry.at("Id");
    const int64_t every = entry.value("Weeks", 0) * Week;
    if (every <= 0) {
        constexpr int64_t AllTime[] = {1735689600, 253202544000};  // From 2025 to 9993.
        rows.push_back(Row(entry, id, AllTime[0], AllTime[1], 0));
        return;
    }
    const int64_t first = FirstMonday + entry.value("First", 0) * Week;
    const int64_t length = int64_t(entry.value("Days", 7.0) * double(Day));
    const int64_t turn = (now - first) / every;
    // The run before may still be ending, and the next run may already be announced.
    for (int64_t i = std::max<int64_t>(turn - 1, 0); i <= turn + 1; ++i) {
        const int64_t monday = first + i * every, start = monday + entry.value("Day", 0) * Day;
        rows.push_back(Row(entry, id + "_" + WeekName(monday), start, start + length, i));
    }
}

}  // namespace

std::string PlanEvents(const std::string& calendar, int64_t now) {
    const json entries = json::parse(calendar).at("Events");
    json rows = json::array();
    for (const json& entry : entries) AddRows(rows, entry, now);
    return json{{"Events", rows}}.dump();
}

}  // namespace platform
