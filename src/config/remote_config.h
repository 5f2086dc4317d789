#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <typeindex>
#include <vector>

#include "config/remote_settings.h"
#include "engine/routine.h"

namespace config {

/// The entry of the remote settings about one configuration document.
struct RemoteConfigManifest {
    int64_t Version = 0;     ///< A cached copy of any other version is out of date.
    std::string Key;         ///< Names the document; empty: the same as ConfigName.
    std::string ConfigName;  ///< The file on the server, without ".json".
    bool IsEncrypted = false;
    RECORD(Version, Key, ConfigName, IsEncrypted)
};
/// The remote parameters with a manifest, in the order in which the documents are downloaded.
extern const std::vector<std::string> RemoteConfigManifests;

/// A large record in a document of its own, which the loading sequence downloads. Its shipped value is the
/// file of that name in assets/config/documents:
///
///     struct StoriesConfig {
///         static constexpr char DocumentKey[] = "StoriesConfig";
template <class T>
concept ConfigDocument = frame::Record<T> && requires {
    std::string(T::DocumentKey);
};

/// Tells whether a text really is the document with this key. A server may answer with an error or a login
/// page, which can be valid JSON, too. The code that reads a document adds its check at start-up.
using DocumentCheck = std::function<bool(const std::string& text)>;
std::map<std::string, DocumentCheck>& DocumentChecks();
template <ConfigDocument T>
void CheckDocument(std::function<bool(const T&)> isUsable) {
    DocumentChecks()[T::DocumentKey] = [isUsable](const std::string& text) {
        auto record = std::static_pointer_cast<const T>(ReadRecord<T>(text));
        return record && isUsable(*record);
    };
}

class IRemoteConfigService : public frame::IService {
  public:
    /// Forgets the documents of the last load.
    virtual void Initialize() = 0;
    /// Fetches the documents one after another, from the cache where it is up to date, and then calls back. A
    /// document that can't be had is replaced by its last good copy, or by the shipped document when that is
    /// newer. All documents together take 20 seconds at most.
    virtual engine::Routine DownloadConfigs(std::vector<RemoteConfigManifest> manifests,
                                            std::function<void()> completeCallback) = 0;
    /// Whether all documents are those that the manifests name. Otherwise some are older copies or shipped
    /// ones, from which nobody may conclude that something is gone.
    virtual bool AreDocumentsCurrent() const = 0;
    /// Null before the document has arrived. The same record until the next Initialize.
    template <ConfigDocument T>
    std::shared_ptr<const T> GetConfig() {
        return std::static_pointer_cast<const T>(Cached(typeid(T), T::DocumentKey, ReadRecord<T>));
    }

  protected:
    virtual ConfigPointer Cached(const std::type_info& type, const std::string& key, ConfigReader read) = 0;
};

template <ConfigDocument T>
std::shared_ptr<const T> GetConfig() {
    return frame::Service<IRemoteConfigService>().GetConfig<T>();
}

}  // namespace config
