#pragma once

#include <functional>
#include <memory>
#include <set>
#include <string>

#include "engine/routine.h"
#include "frame/all_services.h"
#include "frame/safe_routine_runner.h"
#include "platform/games_service.h"
#include "services/cloud/text_map_blob.h"

namespace services {

class IAuthenticatorService;

/// A copy of the player's purchases that belongs to the account: a few texts in one saved game. Every text is
/// also kept on the device, and is read from there while the account's copy is out of reach. Several devices
/// may write at the same time, so each reads the copy before it writes, and joins both.
class IRemoteCloudService : public frame::IService {
  public:
    using Merge = std::function<std::string(const std::string& cloud, const std::string& local)>;

    /// Whether the last Initialize is done.
    virtual bool IsInitialized() const = 0;
    /// Reads the account's copy. Calls back with the success in a later frame, after 10 seconds at the
    /// latest.
    virtual void Initialize(std::function<void(bool)> fetchDataCallback) = 0;
    virtual std::string GetString(const std::string& key, const std::string& defaultValue = "") const = 0;
    /// Nothing is sent to the account before its copy was read, since that would overwrite earlier purchases.
    virtual void SetString(const std::string& key, const std::string& value) = 0;
    /// Deletes the account's copy; this device keeps its own.
    virtual void ClearAll() = 0;
    /// Sets how a text of this device is joined with one that another device wrote meanwhile. Without this
    /// the account's text wins.
    virtual void SetMerge(const std::string& key, Merge merge) = 0;
    /// All texts, for testers.
    virtual std::string ToString() const = 0;
};

/// The merge for something that is owned for good: "True" on either side.
std::string EitherTrue(const std::string& cloud, const std::string& local);

class RemoteSavedValuesService : public IRemoteCloudService, public engine::Object {
  public:
    RemoteSavedValuesService(std::shared_ptr<platform::IGamesService> games,
                             IAuthenticatorService& authenticator);
    ~RemoteSavedValuesService() override { _routine.Stop(); }

    bool IsInitialized() const override { return _isInitialized; }
    void Initialize(std::function<void(bool)> fetchDataCallback) override;
    std::string GetString(const std::string& key, const std::string& defaultValue) const override;
    void SetString(const std::string& key, const std::string& value) override;
    void ClearAll() override;
    void SetMerge(const std::string& key, Merge merge) override { _merges[key] = std::move(merge); }
    std::string ToString() const override;

  private:
    using SavedGame = platform::IGamesService::SavedGame;
    using Done = std::function<void(const std::string& error)>;

    /// An answer may come after the game has begun anew.
    template <class Answer>
    auto WhileHere(Answer answer) {
        return [self = engine::Ref(this), answer](const auto&... result) {
            if (self) answer(result...);
        };
    }
    void Open(const char* name, Done failed, std::function<void(const SavedGame&)> opened);
    /// Takes over the account's copy, and sends it the texts that it lacks. A copy that can't be read is
    /// never written over.
    void Fetch(Done done);
    void Read(const SavedGame& game, int commits, Done done);
    bool TakeIn(const std::string& bytes);
    void Commit(SavedGame game);
    /// Sends the device's texts to the account.
    engine::Routine Send();
    void Report(int request, const std::string& error);
    engine::Routine Deliver();
    engine::Routine TimeOut(int request);

    std::shared_ptr<platform::IGamesService> _games;
    IAuthenticatorService& _authenticator;
    std::map<std::string, Merge> _merges;
    TextMap _dictionary;
    /// The texts that this device has sent to the account or seen there: only others are news.
    std::set<std::pair<std::string, std::string>> _known;
    /// The keys that the account's copy lacks, as far as it has answered. They are stored, since the account
    /// may be out of reach until the game ends.
    std::set<std::string> _uncommitted;
    int _commits = 0;  ///< So many have succeeded.
    double _startDateTime = 0;
    bool _isSignedIn = false, _isRead = false;

    std::function<void(bool)> _callback;
    engine::RoutineHandle _routine;
    frame::SafeRoutineRunner _sending;
    int _request = 0;
    bool _isInitialized = false, _isInitializedStatus = false;
};

}  // namespace services
