/*
 * Keeps three sets of values by name: the defaults, the fetched and the active ones. A fetch
 * changes only the fetched set; Activate copies it over the active one and, with a server, also
 * into a file that the constructor reads at the next start. Lookups try the active values, then
 * the defaults, and for the live events a plan made from the shipped calendar comes last.
 */
#include "platform/local_remote_settings.h"

#include <cmath>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <nlohmann/json.hpp>

#include "engine/log.h"
#include "engine/nesting.h"
#include "engine/time.h"
#include "platform/event_calendar.h"

namespace platform {

namespace {
constexpr char LiveEvents[] = "UniqueEventsConfig";
}  // namespace

LocalRemoteSettings::LocalRemoteSettings(std::string server, Behaviour behaviour,
                                         std::filesystem::path memory)
    : _server(std::move(server)), _memory(std::move(memory)), _failure(behaviour.Fails) {
    // ReadValues returns an error text, so empty means that the file was good. Otherwise nothing
    // is active and the defaults count.
    std::ifstream stream(_memory, std::ios::binary);
    if (!_server.empty() && stream && ReadValues({std::istreambuf_iterator<char>(stream), {}}).empty())
        _active = _fetched;
    engine::log::Info("Remote settings are local: {}",
                      _server.empty() ? "the shipped values apply" : "they come from " + _server);
}

// The routine works on this object's members and must not go on after they are gone.
LocalRemoteSettings::~LocalRemoteSettings() {
    _download.Stop();
}

void LocalRemoteSettings::CheckAndFixDependencies(std::function<void(const std::string& status)> done) {
    done(Available);
}

void LocalRemoteSettings::SetDefaults(std::map<std::string, std::string> values) {
    _defaults = std::move(values);
}

// A new fetch replaces one that still runs. With NoAnswer the status stays "Pending" and done is
// never called; without a server the fetch succeeds at once and leaves _fetched as it was.
void LocalRemoteSettings::Fetch(Done done) {
    _status = "Pending";
    _download.Stop();
    if (_failure == Failure::NoAnswer) return;
    if (_failure == Failure::None && !_server.empty()) {
        _download = engine::RunGlobal(Download(std::move(done)));
        return;
    }
    bool fails = _failure == Failure::Error;
    _status = fails ? "Failure" : Success;
    done(fails ? "told to fail" : "");
}

engine::Routine LocalRemoteSettings::Download(Done done) {
    constexpr float MostSeconds = 20;
    auto request =
        RequestFile(_server + "settings.json", {.timeoutSeconds = MostSeconds, .maxBytes = 16 << 20});
    auto isDone = [request] { return request->IsDone(); };
    co_await engine::Until(isDone);
    std::string error = request->IsSuccess() ? ReadValues(request->Body()) : request->Error();
    _status = error.empty() ? Success : "Failure";
    done(error);
}

// Both checks come before the clearing, so a bad answer leaves the values fetched earlier in
// place.
std::string LocalRemoteSettings::ReadValues(const std::string& text) {
    if (engine::IsNestedTooDeep(text)) return "the answer is nested too deep";
    // The last argument turns exceptions off: broken text gives a discarded value, which is no
    // object either.
    auto values = nlohmann::json::parse(text, nullptr, false);
    if (!values.is_object()) return "the answer is no JSON object";
    _fetched.clear();
    // Strings are kept without their quotes, everything else as JSON text: true becomes "true".
    for (const auto& [name, value] : values.items())
        _fetched[name] = value.is_string() ? value.get<std::string>() : value.dump();
    return "";
}

// The whole set is replaced, so a name that the server no longer sends falls back to its default.
void LocalRemoteSettings::Activate(Done done) {
    _active = _fetched;
    if (!_server.empty()) Remember();
    done("");
}

void LocalRemoteSettings::LeaveOut() {
    // Locally planned events would replace the server's, and the player would lose the progress in those. So
    // there are none until the next fetch.
    const bool hasEvents = _active.contains(LiveEvents);
    _fetched.clear();
    _active.clear();
    // An active entry is found before the defaults and the plan, so this empty object hides both.
    if (hasEvents) _active[LiveEvents] = "{}";
}

void LocalRemoteSettings::Remember() const {
    // Write a new file first: a game that is killed now still finds the earlier settings.
    const std::filesystem::path written = _memory.string() + ".new";
    std::ofstream stream(written, std::ios::binary);
    // Invalid UTF-8 is replaced here, where dump would otherwise throw.
    stream << nlohmann::json(_active).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
    stream.close();
    std::error_code error;
    if (stream) std::filesystem::rename(written, _memory, error);
    if (!stream || error) engine::log::Error("The remote settings cannot be kept in {}", _memory.string());
}

// Presence decides, not content: an active empty string still hides the default.
std::string LocalRemoteSettings::GetString(const std::string& name) const {
    for (const auto* values : {&_active, &_defaults})
        if (auto found = values->find(name); found != values->end()) return found->second;
    return name == LiveEvents ? PlanLiveEvents() : "";
}

std::string LocalRemoteSettings::PlanLiveEvents() const {
    std::string rows;
    // Only the shipped calendar is used, even if the server sent a value of that name.
    if (auto calendar = _defaults.find("UniqueEventsCalendar"); calendar != _defaults.end())
        engine::log::Guard("calendar of live events",
                           [&] { rows = PlanEvents(calendar->second, engine::Time::DeviceClock()); });
    return rows;
}

// Text without a leading number gives 0, and so do "nan" and "inf"; "12abc" gives 12.
double LocalRemoteSettings::GetNumber(const std::string& name) const {
    const double number = std::strtod(GetString(name).c_str(), nullptr);
    return std::isfinite(number) ? number : 0;
}

void LocalRemoteSettings::SetUserProperty(const std::string& name, const std::string& value) {
    engine::log::Info("Player property (local): {} = {}", name, value);
}

}  // namespace platform
