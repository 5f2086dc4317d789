/*
 * Keeps network time by storing one fetched UTC time together with the engine's clock at that
 * moment and adding the seconds since. Initialize chooses the sources and has to come before
 * TryUpdateTime, which finds an empty list otherwise and fails. Update then asks the sources in
 * order and stops at the first that gives a time. TryHideTime marks a valid time as not updated
 * without losing it, and the next Initialize makes it valid again with no request.
 */
#include "config/remote_time_service.h"

#include <algorithm>

#include "config/back_config.h"
#include "config/remote_settings.h"
#include "engine/absence.h"
#include "engine/log.h"
#include "engine/time.h"
#include "frame/saved.h"
#include "frame/time_save.h"
#include "platform/reachability.h"

namespace config {

namespace {
const frame::SavedBoolWrapper isSaveDebugDeltaTime("IsSaveDebugDeltaTime");
const frame::SavedBoolWrapper isKelvoDeactivated("IsKelvoDeactivated");
/// A thousand years: further away dates and spans leave the calendar.
constexpr double MostDebugDelta = 365'250.0 * engine::Time::SecondsInDay;
const frame::SavedFloatWrapper savedDebugDeltaTime("DebugDeltaTime", 0, {-MostDebugDelta, MostDebugDelta});
}  // namespace

RemoteTimeService::RemoteTimeService(RemoteTimeHosts hosts) : _hosts(std::move(hosts)) {
    // The saved offset counts only while saving is switched on; otherwise each start begins with
    // 0.
    if (isSaveDebugDeltaTime) _debugDeltaTime = savedDebugDeltaTime;
}

RemoteTimeService::RemoteTimeService(double utcAtStart) : RemoteTimeService() {
    // _lastRealtimeSinceStartup stays 0, so the given time belongs to second 0 of the engine's
    // clock, which is just what UtcAtStart returns.
    _lastFetchedUtcNow = utcAtStart;
    _isLastTryUpdateTimeSuccess = true;
}

RemoteTimeService::~RemoteTimeService() {
    // The routines use this object and must not outlive it.
    for (auto& update : _updates) update.Stop();
}

double RemoteTimeService::UtcNow() const {
    // With 1000000 fetched at engine second 20, second 50 gives 1000000 + 50 - 20 = 1000030, plus
    // the debug offset.
    return _lastFetchedUtcNow + engine::Time::SinceStart() - _lastRealtimeSinceStartup + _debugDeltaTime;
}

bool RemoteTimeService::IsSaveDebugDeltaTime() const {
    return isSaveDebugDeltaTime;
}
void RemoteTimeService::SetSaveDebugDeltaTime(bool save) {
    isSaveDebugDeltaTime = save;
    // Setting the same offset again stores it at once when saving has just been switched on.
    SetDebugDeltaTime(_debugDeltaTime);
}
bool RemoteTimeService::IsKelvoDeactivated() const {
    return isKelvoDeactivated;
}
void RemoteTimeService::SetKelvoDeactivated(bool deactivated) {
    isKelvoDeactivated = deactivated;
}

void RemoteTimeService::SetDebugDeltaTime(double seconds) {
    _debugDeltaTime = std::clamp(seconds, -MostDebugDelta, MostDebugDelta);
    if (isSaveDebugDeltaTime) savedDebugDeltaTime = float(seconds);
}

void RemoteTimeService::Initialize(std::function<void(const std::string&)> errorReturnedCallback) {
    // A late answer to an earlier load would move the clock while the player plays.
    for (auto& update : _updates) update.Stop();
    _errorReturnedCallback = std::move(errorReturnedCallback);
    // The hidden time is still good, as the engine's clock ran on. The list of sources stays as it
    // was in this case.
    if (_isLastFetchedUtcNowHidden) {
        _isLastFetchedUtcNowHidden = false;
        _isLastTryUpdateTimeSuccess = true;
        return;
    }
    // Region and deactivation are read here, so a later change of either takes effect with the
    // next Initialize that builds the list.
    _providers = RemoteTimeSources(_hosts, GetConfig<BackConfig>()->IsRussianRegion, isKelvoDeactivated);
}

void RemoteTimeService::TryUpdateTime(std::function<void(bool)> callback) {
    // Several updates may run side by side. Their handles are kept so that Initialize and the
    // destructor can stop them, and finished ones are dropped here.
    std::erase_if(_updates, [](const auto& update) { return !update.IsRunning(); });
    _updates.push_back(engine::RunGlobal(Update(std::move(callback))));
}

// Calls back once, with true at the first time received or false when none came. A stopped routine
// doesn't call back.
engine::Routine RemoteTimeService::Update(std::function<void(bool)> callback) {
    if (!platform::IsNetworkEnabled()) {
        Fail("RemoteTimeService Network disabled");
        callback(false);
        co_return;
    }
    // A later Initialize may replace the list meanwhile.
    const auto providers = _providers;
    for (const auto& provider : providers) {
        std::shared_ptr<RemoteTimeSource::Answer> answer;
        // An answer that waited while the player was in another app tells a time that has passed.
        constexpr double Fresh = 30;
        double asked;
        // Asked at second 100 and resumed at 400, an answer is 300 seconds old, so the same source
        // is asked again. Each try has its own Answer, and one without a time ends the loop.
        do {
            asked = engine::Time::SinceStart();
            answer = std::make_shared<RemoteTimeSource::Answer>();
            co_await provider.Fetch(answer);
        } while (answer->Time && engine::Time::SinceStart() - asked > Fresh);
        if (!answer->Error.empty()) {
            engine::log::Warning("{}", answer->Error);
            if (_errorReturnedCallback) _errorReturnedCallback(answer->Error);
        }
        // A source that has no server leaves both time and error empty and is passed over without
        // a report.
        if (!answer->Time) continue;
        _fetchedProvider = provider.Name;
        _lastFetchedUtcNow = *answer->Time;
        _lastRealtimeSinceStartup = engine::Time::SinceStart();
        _isLastTryUpdateTimeSuccess = true;
        engine::log::Info("Current UTC time: {}", frame::TimeSave::FromDate(_lastFetchedUtcNow).ToString());
        callback(true);
        co_return;
    }
    Fail("RemoteTimeService all providers fetch failed");
    callback(false);
}

void RemoteTimeService::Fail(const char* reason) {
    // The last fetched time is kept, so UtcNow goes on from it.
    _isLastTryUpdateTimeSuccess = false;
    engine::log::Warning("Fetch time failed: {}", reason);
}

bool RemoteTimeService::TryHideTime() {
    if (!_isLastTryUpdateTimeSuccess) return false;
    _isLastTryUpdateTimeSuccess = false;
    _isLastFetchedUtcNowHidden = true;
    return true;
}

std::optional<double> RemoteTimeService::UtcAtStart() const {
    // A time fetched as 1000000 at second 20 gives 999980. The debug offset is left out.
    if (!_isLastTryUpdateTimeSuccess && !_isLastFetchedUtcNowHidden) return {};
    return _lastFetchedUtcNow - _lastRealtimeSinceStartup;
}

std::string RemoteTimeService::ToString() const {
    double now = engine::Time::SinceStart();
    return fmt::format(
        "UtcNow: {}\nDebug Offset: {}\nSeconds since start: {:.0f}\nSeconds since update: {:.0f}\n"
        "IsUseRemoteTime: {}\nProvider: {}",
        frame::TimeSave::FromDate(UtcNow()).ToString(), _debugDeltaTime, now, now - _lastRealtimeSinceStartup,
        _isLastTryUpdateTimeSuccess ? "True" : "False", _fetchedProvider);
}

}  // namespace config
