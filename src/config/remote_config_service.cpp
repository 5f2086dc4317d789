/*
 * Loads the large configuration documents one after another and turns each into a record at its
 * first use. Initialize creates a Load with the defaults, the cache and the downloader. Download
 * then fills its `texts` from the cached copy of the right version, the server, another version's
 * copy or the shipped document, in that order. A failed source is reported and the next one tried;
 * an entry in `texts` is the sign of success. Cached parses a text on demand and keeps the record
 * by type.
 */
#include "config/remote_config_service.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "config/back_config.h"
#include "config/document_cache.h"
#include "config/error_events.h"
#include "config/general_params.h"
#include "config/loading_time.h"
#include "config/shipped_only.h"
#include "config/xor_encryptor.h"
#include "engine/game_loop.h"
#include "engine/log.h"
#include "engine/nesting.h"
#include "engine/time.h"
#include "frame/new_names.h"
#include "platform/reachability.h"
#include "platform/server_file.h"

namespace config {

const std::vector<std::string> RemoteConfigManifests = {
    "BigStickerBookEventManifest", "EndlessOfferConfigManifest", "IapDataConfigManifest",
    "LevelsConfigurationManifest", "StoriesConfigManifest"};

std::map<std::string, DocumentCheck>& DocumentChecks() {
    static std::map<std::string, DocumentCheck> checks;
    return checks;
}

// Everything that belongs to one load. A running download holds it by shared pointer, so after a
// new Initialize it goes on writing to its own Load and not to the new one.
struct RemoteConfigService::Load {
    std::shared_ptr<const ShippedDefaults> defaults;
    DocumentCache cache;
    NetworkDownloaderCore downloader;
    std::map<std::string, std::string> texts;
    std::map<std::type_index, ConfigPointer> records;
    bool isCurrent = false;
};

namespace {

/// The name becomes part of a path and of an address.
bool IsPlainName(const std::string& name) {
    // "Levels-2.1" passes, "../Levels" and an empty name do not. isalnum needs the unsigned char,
    // as negative values other than EOF are undefined for it.
    return !name.empty() && name[0] != '.' && std::ranges::all_of(name, [](unsigned char c) {
        return std::isalnum(c) || c == '_' || c == '-' || c == '.';
    });
}

/// Decrypts the document. Throws when the text is none, but for example a hotel's login page.
std::string ToPlainText(const std::string& key, const std::string& text, bool isEncrypted) {
    std::string plain = isEncrypted ? XOREncryptor::Decrypt(text) : text;
    // Text nested too deep is refused before the parser sees it. For text that is no JSON, parse
    // itself throws.
    if (engine::IsNestedTooDeep(plain) || !nlohmann::json::parse(plain).is_object())
        throw std::runtime_error("the text is no JSON object");
    const frame::NewNamesAllowed fromNewerVersions;
    // A key without a registered check accepts any JSON object.
    if (auto check = DocumentChecks().find(key); check != DocumentChecks().end() && !check->second(plain))
        throw std::runtime_error("the text is another document");
    return plain;
}

NetworkDownloaderCore JsonDownloader() {
    // Read anew for each load, so changed settings count from the next Initialize. A TryCount of 3
    // allows four attempts, as the first is not counted.
    auto settings = GetConfig<BackConfig>();
    const JsonDownloaderConfig& json = settings->JsonDownloaderConfig;
    return NetworkDownloaderCore("json_downloader_server_index",
                                 {.DownloadLinks = json.DownloadLinks,
                                  .MaxDownloadTries = json.TryCount,
                                  .IsTimeoutEnabled = true,
                                  .Timeout = float(json.SecondsTimeout),
                                  .DelayBetweenServers = json.DelayBetweenSwitchServers,
                                  .LogAnalytic = GetConfig<GeneralParams>()->IsErrorEventsEnabled,
                                  .MostBytes = 16 << 20});
}

void Report(const std::string& message, const std::string& event) {
    engine::log::Error("{}", message);
    ForceSendErrorEvent(ErrorEventType::Error, event);
}
void Report(const std::string& message) {
    Report(message, message);
}

}  // namespace

RemoteConfigService::RemoteConfigService()
    : RemoteConfigService(
          [] {
              // The shipped manifests give the shipped documents their versions, which UseLastCopy
              // compares with the server's. Without a server address all documents are set to
              // their defaults, and DownloadOne then asks neither cache nor server.
              const auto folder = engine::GameLoop::ContentFolder() / "config";
              ShippedDefaults defaults(folder / "documents");
              const ShippedDefaults settings(folder / "settings");
              for (const auto& name : RemoteConfigManifests)
                  if (auto manifest = frame::TryFromJson<RemoteConfigManifest>(settings.Value(name)))
                      defaults.SetVersion(manifest->Key, manifest->Version);
              defaults.SetToAll(platform::ServerAddress().empty());
              return defaults;
          }(),
          engine::GameLoop::DataFolder() / "Configs") {}

RemoteConfigService::RemoteConfigService(ShippedDefaults defaults, std::filesystem::path cacheFolder)
    : _defaults(std::make_shared<const ShippedDefaults>(std::move(defaults))),
      _cacheFolder(std::move(cacheFolder)) {}

void RemoteConfigService::Initialize() {
    auto defaults = _defaults;
    if (UseShippedOnly) {
        // Marks a copy, since _defaults is shared with earlier loads and must serve later ones
        // unchanged.
        auto shipped = std::make_shared<ShippedDefaults>(*_defaults);
        shipped->SetToAll(true);
        defaults = shipped;
    }
    _load = std::make_shared<Load>(Load{defaults, DocumentCache(_cacheFolder), JsonDownloader(), {}, {}});
    _load->cache.CleanUpOnce();
}

engine::Routine RemoteConfigService::DownloadConfigs(std::vector<RemoteConfigManifest> manifests,
                                                     std::function<void()> completeCallback) {
    if (!_load) Initialize();
    return Download(_load, std::move(manifests), std::move(completeCallback));
}

engine::Routine RemoteConfigService::Download(std::shared_ptr<Load> load,
                                              std::vector<RemoteConfigManifest> manifests,
                                              std::function<void()> completeCallback) {
    // One deadline for the whole list: the time a slow document uses up is gone for those after
    // it.
    load->downloader.SetDeadline(engine::Time::RealNow() + LoadingTime::AtMost(LoadingTime::Most));
    // Withdrawn by the first document that falls back, so the answer of AreDocumentsCurrent counts
    // only after the callback.
    load->isCurrent = true;
    for (auto& manifest : manifests) {
        if (manifest.Key.empty()) manifest.Key = manifest.ConfigName;
        if (IsPlainName(manifest.Key) && IsPlainName(manifest.ConfigName))
            co_await DownloadOne(load, manifest);
        else
            Report("Remote Config Service refuses the name " + manifest.Key + " / " + manifest.ConfigName);
        // DownloadOne returns no result, so the absent text tells of the failure. A document that
        // always has its default lands here too and makes the load count as not current.
        if (!load->texts.contains(manifest.Key)) {
            load->isCurrent = false;
            UseLastCopy(*load, manifest);
        }
        // Leaves a text that is already there, so the shipped one only fills a gap, also for a
        // refused name.
        load->texts.try_emplace(manifest.Key, load->defaults->Value(manifest.Key));
    }
    // The server's manifests may leave out documents that the game reads.
    for (const auto& [key, entry] : load->defaults->Entries()) load->texts.try_emplace(key, entry.Value);
    if (completeCallback) completeCallback();
}

engine::Routine RemoteConfigService::DownloadOne(std::shared_ptr<Load> load, RemoteConfigManifest manifest) {
    const std::string& name = manifest.ConfigName;
    if (load->defaults->IsAlwaysDefault(manifest.Key)) {
        engine::log::Info("Remote Config Service return default: {}", name);
        co_return;
    }
    if (auto copy = load->cache.Find(manifest)) {
        engine::log::Info("Remote Config Service Get Cached config: {}", name);
        // A copy that can't be used is only reported; control then falls through to the download.
        try {
            load->texts.try_emplace(manifest.Key, ToPlainText(manifest.Key, copy->Text, copy->IsEncrypted));
            co_return;
        } catch (const std::exception& error) {
            Report("Cache decrypt error for " + name + ": " + error.what());
        }
    }

    std::string text;
    // The lambda writes to a local of this coroutine. That works because co_await keeps the frame
    // alive until the download has ended; a download started on its own would be left with a
    // dangling reference.
    if (platform::IsNetworkEnabled())
        co_await load->downloader.Download(name, name + ".json", [&text](auto request) {
            if (request) text = request->Body();
        });
    else
        engine::log::Error("Download Json error: Network disabled");
    // An empty body counts as a failure, just like a null request or a disabled network.
    if (text.empty()) {
        Report("Remote Config Service return default: " + name,
               "Remote Config Service return default (download failed): " + name);
        co_return;
    }
    try {
        // The right side of an assignment runs first, so a throw adds no empty entry, which
        // Download would take for a success. It also keeps a wrong document out of the cache, as
        // Store comes later.
        load->texts[manifest.Key] = ToPlainText(manifest.Key, text, manifest.IsEncrypted);
    } catch (const std::exception& error) {
        const std::string message = "Decrypt error for " + name + ": " + error.what();
        Report(message, message + ", using local defaults");
        co_return;
    }
    try {
        // Stores the text as it came, still encrypted if it was. The document is already in
        // `texts`, so a failure here does not affect the present load.
        load->cache.Store(manifest, text);
        engine::log::Info("Remote Config Service config downloaded and cached: {}", name);
    } catch (const std::exception& error) {
        Report("Cache create error for " + name + ": " + error.what());
    }
}

/// Another version's copy is better than the shipped document, unless the game itself was updated since or
/// the server asks for the shipped version: then it has withdrawn the copy.
void RemoteConfigService::UseLastCopy(Load& load, const RemoteConfigManifest& manifest) {
    const std::string& key = manifest.Key;
    // Download comes here with refused names too, so the key is tested again before it reaches the
    // cache.
    if (load.defaults->IsAlwaysDefault(key) || !IsPlainName(key)) return;
    // If version 7 is shipped and the manifest asks for 7, this returns and Download fills in the
    // shipped text.
    if (manifest.Version == load.defaults->Version(key)) return;
    const auto copy = load.cache.FindAny(key, load.defaults->Version(key));
    if (!copy) return;
    try {
        load.texts[key] = ToPlainText(key, copy->Text, copy->IsEncrypted);
        engine::log::Info("Remote Config Service uses the last copy of {}", key);
    } catch (const std::exception& error) {
        Report("Cache decrypt error for " + key + ": " + error.what());
        load.cache.Forget(key);
    }
}

bool RemoteConfigService::AreDocumentsCurrent() const {
    return _load && _load->isCurrent;
}

ConfigPointer RemoteConfigService::Cached(const std::type_info& type, const std::string& key,
                                          ConfigReader read) {
    // Texts arrive one by one, so a document can be read here before the whole load has ended.
    if (!_load || !_load->texts.contains(key)) {
        engine::log::Error("Remote Config Service: Config not downloaded {}", key);
        return nullptr;
    }
    if (auto found = _load->records.find(type); found != _load->records.end()) return found->second;
    const frame::NewNamesAllowed fromNewerVersions;
    ConfigPointer record = read(_load->texts[key]);
    if (!record) {
        // The next load asks the server again instead of trusting the copy.
        _load->cache.Forget(key);
        Report("Remote Config Service cannot read " + key + ", using local defaults");
        record = read(_load->defaults->Value(key));
    }
    if (!record) record = read("");
    // A fallback record is kept as well, so the failure is reported once a load and the callers go
    // on sharing one object.
    _load->records[type] = record;
    return record;
}

}  // namespace config
