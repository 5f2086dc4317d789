#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "content/catalogue/levels_configuration.h"
#include "content/packs/bundle_downloader.h"
#include "content/packs/single_flight.h"
#include "engine/game_loop.h"
#include "engine/sprite.h"
#include "frame/all_services.h"

namespace content {

/// A loaded content pack. Its pictures live as long as someone shows them, also after the pack was unloaded.
using Bundle = std::shared_ptr<engine::Atlas>;

/// Loads content packs by name, each one once however many ask for it.
class IBundleLoader : public frame::IService {
  public:
    /// Null means that the pack could not be loaded, or was unloaded while the caller waited.
    using OnComplete = std::function<void(const Bundle& bundle)>;

    /// Null unless the pack is loaded now.
    virtual Bundle TryGetLoadedBundle(const std::string& bundleName) const = 0;
    /// Always calls back, at once when the pack is loaded. A local pack is downloaded only when it did not
    /// ship, a remote one ships only for players who cannot download it.
    virtual void LoadBundle(const std::string& bundleName, TypeLocation location, int64_t version,
                            OnComplete onComplete, bool logAnalytic) = 0;
    /// Forgets the pack and stops its download. Callers that wait for it get null.
    virtual void UnloadBundle(const std::string& bundleName) = 0;
    /// Also deletes every downloaded version; true when there was one.
    virtual bool TryDeleteBundle(const std::string& bundleName) = 0;
    virtual bool IsBundleDownloaded(const std::string& bundleName, int64_t version) = 0;
    /// True while the pack is being loaded, from the device or from the network.
    virtual bool IsDownloadingStarted(const std::string& bundleName) const = 0;
    virtual bool IsBundleAwaited(const std::string& bundleName) const = 0;
    /// Whether the pack came with the game.
    virtual bool IsBundleShipped(const std::string& bundleName) const = 0;
    /// The names of all packs that were downloaded and are still on the device.
    virtual std::vector<std::string> DownloadedBundles() const = 0;
    /// The size of all downloaded packs.
    virtual uint64_t OccupiedBytes() const = 0;
};

class BundleLoader : public IBundleLoader {
  public:
    explicit BundleLoader(std::filesystem::path shipped = engine::GameLoop::ContentFolder() / "LevelBundles",
                          std::filesystem::path downloaded = engine::GameLoop::DataFolder() / "LevelBundles")
        : _shipped(std::move(shipped)), _downloader(std::move(downloaded)) {}
    Bundle TryGetLoadedBundle(const std::string& bundleName) const override {
        return _bundles.Find(bundleName);
    }
    void LoadBundle(const std::string& bundleName, TypeLocation location, int64_t version,
                    OnComplete onComplete, bool logAnalytic) override;
    void UnloadBundle(const std::string& bundleName) override;
    bool TryDeleteBundle(const std::string& bundleName) override;
    bool IsBundleDownloaded(const std::string& bundleName, int64_t version) override {
        return _downloader.IsBundleDownloaded(bundleName, version);
    }
    bool IsDownloadingStarted(const std::string& bundleName) const override {
        return _bundles.IsLoading(bundleName);
    }
    bool IsBundleAwaited(const std::string& bundleName) const override {
        return _bundles.IsAwaited(bundleName);
    }
    bool IsBundleShipped(const std::string& bundleName) const override;
    std::vector<std::string> DownloadedBundles() const override { return _downloader.DownloadedBundles(); }
    uint64_t OccupiedBytes() const override { return _downloader.OccupiedBytes(); }

  private:
    void LoadShipped(const std::string& bundleName, OnComplete done) const;
    std::filesystem::path ShippedFile(const std::string& bundleName) const {
        return _shipped / (bundleName + ".bundle");
    }

    std::filesystem::path _shipped;
    SingleFlight<engine::Atlas> _bundles;
    BundleDownloader _downloader;
};

}  // namespace content
