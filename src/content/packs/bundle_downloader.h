#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/routine.h"
#include "engine/sprite.h"

namespace config {
class NetworkDownloaderCore;
}

namespace content {

/// Downloads content packs from the content servers and keeps them on the device by version. All servers hold
/// the same packs. A new pack is checked to its end before it takes the place of the older version, which
/// serves until then.
class BundleDownloader {
  public:
    /// Null when the pack cannot be had.
    using Receiver = std::function<void(const std::shared_ptr<engine::Atlas>&)>;

    explicit BundleDownloader(std::filesystem::path folder);
    ~BundleDownloader();

    /// Names may come from the network and become file names and addresses, so only letters, digits, '_' and
    /// '-' are allowed.
    static bool IsPlainName(const std::string& bundleName);

    /// Takes the pack from the device when that version is there. When only an older one is, that one is
    /// given after a few seconds, and the download goes on for the next time. Calls back once, unless it is
    /// stopped.
    void DownloadBundle(const std::string& bundleName, int64_t version, Receiver onComplete,
                        bool logAnalytic);
    void Stop(const std::string& bundleName);
    /// Whether this version is on the device.
    bool IsBundleDownloaded(const std::string& bundleName, int64_t version);
    /// Deletes every version; true when there was one.
    bool TryDeleteBundle(const std::string& bundleName);
    /// The names of the packs on the device.
    std::vector<std::string> DownloadedBundles() const;
    uint64_t OccupiedBytes() const;

  private:
    /// Stopped when it goes out of scope.
    struct Download {
        engine::RoutineHandle routine, patience;
        bool isForNextTime = false;
        ~Download() {
            routine.Stop();
            patience.Stop();
        }
    };
    const config::NetworkDownloaderCore& Network(bool logAnalytic);
    bool IsUpdating(const std::string& bundleName) const;
    void DownloadNewer(const std::string& bundleName, int64_t version, const std::filesystem::path& older,
                       Receiver onComplete, bool logAnalytic);
    void Fetch(const std::string& bundleName, int64_t version, Receiver onComplete, bool logAnalytic);

    std::filesystem::path _folder;
    int _arrivals = 0;
    std::unique_ptr<config::NetworkDownloaderCore> _network;
    std::unordered_map<std::string, Download> _downloads;
};

}  // namespace content
