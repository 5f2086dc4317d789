/*
 * Keeps a map of saved texts in step with one saved game in the platform's cloud. Initialization
 * races a fetch against a timeout, and whichever reports first decides the result. A local change
 * goes to the preferences and the map at once; when signed in, it also leads to a new fetch, which
 * merges the cloud's copy and then commits the map if any keys are uncommitted. The names of those
 * keys are stored, so that changes survive a restart.
 */
#include "services/cloud/remote_cloud_service.h"

#include <algorithm>
#include <ctime>

#include "config/error_events.h"
#include "engine/preferences.h"
#include "engine/time.h"
#include "frame/saved.h"
#include "frame/stored.h"
#include "frame/time_utils.h"
#include "services/cloud/authenticator_service.h"

namespace services {

using Status = platform::IGamesService::RequestStatus;

namespace {

constexpr char SavedGameName[] = "google_save_data", UnreadableGameName[] = "google_save_data_unreadable";
const frame::SavedRecord<std::vector<std::string>> savedUncommitted("cloud_uncommitted_keys");

void Store(const std::set<std::string>& uncommitted) {
    savedUncommitted.SetValue({uncommitted.begin(), uncommitted.end()});
}

std::string LocalDateAndTime() {
    std::time_t now = engine::Time::DeviceClock();
    // The format needs 19 characters for a four-digit year, so the buffer has room for the closing
    // zero.
    char text[32];
    return {text, std::strftime(text, sizeof text, "%m/%d/%Y %H:%M:%S", std::localtime(&now))};
}

}  // namespace

// A merge for flags that must not go back: cloud "True" with local "False" stays "True". Any local
// text other than exactly "True" yields to the cloud's.
std::string EitherTrue(const std::string& cloud, const std::string& local) {
    return local == "True" ? local : cloud;
}

RemoteSavedValuesService::RemoteSavedValuesService(std::shared_ptr<platform::IGamesService> games,
                                                   IAuthenticatorService& authenticator)
    : _games(std::move(games)), _authenticator(authenticator) {
    // Only the keys were stored, so the texts of changes left from an earlier run come from the
    // preferences.
    for (const auto& key : savedUncommitted.Value()) {
        _uncommitted.insert(key);
        _dictionary[key] = engine::Preferences::GetString(key);
    }
}

void RemoteSavedValuesService::Initialize(std::function<void(bool)> fetchDataCallback) {
    _callback = std::move(fetchDataCallback);
    _isInitialized = _isInitializedStatus = false;
    _startDateTime = frame::TimeUtils::Now();
    _routine.Stop();
    // Gives this run a number, by which Report ignores late answers and timeouts of earlier runs.
    const int request = ++_request;
    _routine = engine::RunGlobal(TimeOut(request));
    if (!_authenticator.IsAuthenticated()) return Report(request, "Not authenticated");

    _isSignedIn = true;
    Fetch([this, request](const std::string& error) { Report(request, error); });
}

engine::Routine RemoteSavedValuesService::TimeOut(int request) {
    co_await engine::Seconds(10);
    Report(request, "Remote Cloud Initialize Timeout!");
}

void RemoteSavedValuesService::Report(int request, const std::string& error) {
    // The first report wins. If the timeout fires at 10 seconds and the read succeeds at 12, the
    // texts are still taken in, but the status stays failed and there is no second callback.
    if (request != _request || _isInitialized) return;
    if (!error.empty())
        config::ForceSendErrorEvent(config::ErrorEventType::Error,
                                    "Remote Cloud Initialize Failed: " + error);
    _isInitialized = true;
    _isInitializedStatus = error.empty();
    _routine.Stop();
    _routine = engine::RunGlobal(Deliver());
}

engine::Routine RemoteSavedValuesService::Deliver() {
    // Without this wait, a player who isn't authenticated would get the callback from inside
    // Initialize.
    co_await engine::NextFrame();
    // The member is emptied before the call, so a callback set during the call is not lost.
    if (auto callback = std::exchange(_callback, nullptr)) callback(_isInitializedStatus);
}

void RemoteSavedValuesService::Open(const char* name, Done failed,
                                    std::function<void(const SavedGame&)> opened) {
    _games->Open(name, WhileHere([failed, opened](Status status, const SavedGame& game) {
                     if (status == Status::Success)
                         opened(game);
                     else if (failed)
                         failed(std::string("SavedGame open failed: ") + Name(status));
                 }));
}

void RemoteSavedValuesService::Fetch(Done done) {
    // The commit count is taken before the game is opened, so that Read can tell whether a commit
    // has succeeded in the meantime.
    Open(SavedGameName, done,
         [this, done, commits = _commits](const SavedGame& game) { Read(game, commits, done); });
}

void RemoteSavedValuesService::Read(const SavedGame& game, int commits, Done done) {
    _games->Read(game, WhileHere([this, game, commits, done](Status status, const std::string& bytes) {
                     // A copy from before the last commit would set back what that one has brought.
                     if (commits != _commits) return Fetch(done);
                     std::string error;
                     if (status != Status::Success)
                         error = std::string("ReadBinaryData failed: ") + Name(status);
                     else if (!TakeIn(bytes)) {
                         // Keep the damaged game under another name, so that this device can write a good one
                         // again.
                         error = "the saved game is unreadable";
                         // The original is overwritten only once the copy is committed, and only
                         // if there is something to send. The error is reported without waiting
                         // for this.
                         Open(UnreadableGameName, {}, [this, game, bytes](const SavedGame& aside) {
                             _games->Commit(aside, bytes, WhileHere([this, game](Status status) {
                                                if (status == Status::Success && !_uncommitted.empty())
                                                    Commit(game);
                                            }));
                         });
                     } else if (!_uncommitted.empty())
                         Commit(game);
                     // Reports the outcome of the read, not of the commit that may have just
                     // started. It is empty for fetches that follow a local change.
                     if (done) done(error);
                 }));
}

bool RemoteSavedValuesService::TakeIn(const std::string& bytes) {
    // No bytes count as an empty copy, not as damage. Unreadable bytes leave the map and the
    // uncommitted keys as they were.
    const auto cloud = bytes.empty() ? TextMap() : FromArray(bytes);
    if (!cloud) return false;
    // What only this device's last account had stays with that account. An empty copy may be one that was
    // lost, so it gets what the device has.
    if (!cloud->empty())
        std::erase_if(_dictionary, [this](const auto& text) { return !_uncommitted.contains(text.first); });
    else
        for (const auto& [key, merge] : _merges)
            if (engine::Preferences::Has(key) &&
                _dictionary.try_emplace(key, engine::Preferences::GetString(key)).second)
                _uncommitted.insert(key);
    for (const auto& [key, text] : *cloud) {
        std::string& own = _dictionary[key];
        const auto merge = _merges.find(key);
        // What was read before or handed to a commit is already known, so the same copy is not
        // merged twice. Say EitherTrue merges a key: an uncommitted "False" meets cloud "True" and
        // becomes "True". If "False" is then set again and the same "True" is read, "False" stays.
        // Without a merge, news from the cloud replaces even an uncommitted text.
        const bool isNews = _known.emplace(key, text).second;
        if (!_uncommitted.contains(key))
            own = text;
        else if (isNews)
            own = merge == _merges.end() ? text : merge->second(text, own);
    }
    // The assignment is intended: from here on GetString answers from the map instead of the
    // preferences.
    return _isRead = true;
}

void RemoteSavedValuesService::Commit(SavedGame game) {
    double now = frame::TimeUtils::Now();
    // Adds the time since the last commit or Initialize, and nothing if the clock has gone back.
    // Starting at 100, commits at 160 and 200 add 60 and 40.
    game.TotalTimePlayed += std::max(0.0, now - _startDateTime);
    game.Description = "Saved game at " + LocalDateAndTime();
    _startDateTime = now;
    // Reading these texts back must not count as news, or they could replace a newer local change.
    _known.insert(_dictionary.begin(), _dictionary.end());
    _games->Commit(game, ToArray(_dictionary), WhileHere([this, sent = _dictionary](Status status) {
                       if (status != Status::Success) return;
                       // Makes reads that began before this commit start over.
                       ++_commits;
                       // What has changed before the answer came still has to be sent.
                       std::erase_if(_uncommitted, [&](const auto& key) {
                           // If "5" was sent and the text became "6" before the answer, the key
                           // stays uncommitted and goes with a later commit.
                           const auto found = sent.find(key);
                           return found != sent.end() && found->second == _dictionary[key];
                       });
                       Store(_uncommitted);
                   }));
}

std::string RemoteSavedValuesService::GetString(const std::string& key,
                                                const std::string& defaultValue) const {
    // Before the first read the map may hold little more than uncommitted keys, so the preferences
    // answer. Afterwards a key missing from the map gives the default, even if the preferences
    // have a text for it.
    if (!_isRead) return engine::Preferences::GetString(key, defaultValue);
    const auto found = _dictionary.find(key);
    return found == _dictionary.end() ? defaultValue : found->second;
}

void RemoteSavedValuesService::SetString(const std::string& key, const std::string& value) {
    engine::Preferences::SetString(key, value);
    _dictionary[key] = value;
    // The set is stored only when a key is new to it; a repeated change to a key already waiting
    // needs no new record.
    if (_uncommitted.insert(key).second) Store(_uncommitted);
    if (_isSignedIn) _sending.Run([this] { return Send(); });
}

engine::Routine RemoteSavedValuesService::Send() {
    engine::Routine stored = frame::UntilStored();
    co_await std::move(stored);
    // Fetches instead of committing directly, so that the cloud's news is merged before this
    // device writes over it.
    Fetch({});
}

std::string RemoteSavedValuesService::ToString() const {
    // Until the account's copy is read, some texts are only known by their merge.
    std::set<std::string> keys;
    // The set puts the lines in key order and lists a key found in both maps once.
    for (const auto& [key, merge] : _merges) keys.insert(key);
    for (const auto& [key, text] : _dictionary) keys.insert(key);
    std::string texts;
    for (const auto& key : keys) texts += key + ": " + GetString(key, "") + "\n";
    return texts;
}

void RemoteSavedValuesService::ClearAll() {
    if (!_isSignedIn) return;
    // A player who starts over doesn't wait for this.
    _games->Open(SavedGameName, [games = _games](Status status, const SavedGame& game) {
        if (status == Status::Success) games->Delete(game);
    });
}

}  // namespace services
