#pragma once

#include <filesystem>

#include "config/network_downloader.h"
#include "config/remote_config.h"
#include "config/shipped_defaults.h"

namespace config {

class RemoteConfigService : public IRemoteConfigService {
  public:
    /// Uses the game's own documents and cache. As long as no server is set, only the shipped documents are
    /// used.
    RemoteConfigService();
    RemoteConfigService(ShippedDefaults defaults, std::filesystem::path cacheFolder);

    void Initialize() override;
    engine::Routine DownloadConfigs(std::vector<RemoteConfigManifest> manifests,
                                    std::function<void()> completeCallback) override;
    bool AreDocumentsCurrent() const override;

  protected:
    ConfigPointer Cached(const std::type_info& type, const std::string& key, ConfigReader read) override;

  private:
    /// The data of one load. Late answers to an abandoned load only change that load's data, which nobody
    /// reads.
    struct Load;
    static engine::Routine Download(std::shared_ptr<Load> load, std::vector<RemoteConfigManifest> manifests,
                                    std::function<void()> completeCallback);
    static engine::Routine DownloadOne(std::shared_ptr<Load> load, RemoteConfigManifest manifest);

    static void UseLastCopy(Load& load, const RemoteConfigManifest& manifest);

    std::shared_ptr<const ShippedDefaults> _defaults;
    std::filesystem::path _cacheFolder;
    std::shared_ptr<Load> _load;
};

}  // namespace config
