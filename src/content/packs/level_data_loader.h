#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "content/catalogue/level_configs_container.h"
#include "content/catalogue/level_data.h"
#include "content/packs/bundle_loader.h"
#include "engine/routine.h"
#include "frame/all_services.h"

namespace content {

using LevelDataPtr = std::shared_ptr<const LevelData>;

/// Loads the content of the books that a scene needs, and downloads the next ones in advance.
class ILevelDataLoader : public frame::IService {
  public:
    /// Loads one book after the other, those on the device first. `failed` is called for each that can't be
    /// loaded, `complete` always at the end.
    virtual engine::Routine DownloadLevels(std::vector<LevelInfoPtr> levelInfos,
                                           std::function<void()> complete,
                                           std::function<void()> failed = {}) = 0;
    /// The same without a word to the player.
    virtual engine::Routine DownloadSilently(std::vector<LevelInfoPtr> levelInfos) = 0;
    /// Puts the packs of the next books on the device while the player plays.
    virtual void PreDownloadLevelsSilent() = 0;
    /// Whether the book can be loaded without a network.
    virtual bool IsOnDevice(const LevelInfo& levelInfo) const = 0;
    /// Null unless the book's pack is loaded now. Everyone gets the same object.
    virtual LevelDataPtr TryGetLevelData(const LevelInfo& levelInfo) = 0;
    /// Frees the book's memory. A download that is under way goes on, or a slow network would never bring it.
    virtual void Unload(const std::string& bundleName) = 0;
};

/// The texts that the player sees while a book loads.
struct LevelLoadingMessages {
    std::function<void(const std::string& levelName)> SetLoadingText = [](const std::string&) {};
    std::function<void()> ShowCantLoadLevels = [] {};
};

class LevelDataLoader : public ILevelDataLoader {
  public:
    LevelDataLoader(IBundleLoader& bundles, ILevelConfigsContainer& catalogue, LevelLoadingMessages messages)
        : _bundles(bundles), _catalogue(catalogue), _messages(std::move(messages)) {}
    ~LevelDataLoader() override { _silentRun.Stop(); }
    engine::Routine DownloadLevels(std::vector<LevelInfoPtr> levelInfos, std::function<void()> complete,
                                   std::function<void()> failed) override;
    engine::Routine DownloadSilently(std::vector<LevelInfoPtr> levelInfos) override;
    void PreDownloadLevelsSilent() override;
    bool IsOnDevice(const LevelInfo& levelInfo) const override;
    LevelDataPtr TryGetLevelData(const LevelInfo& levelInfo) override;
    void Unload(const std::string& bundleName) override;

  private:
    struct Entry {
        LevelDataPtr data;                    // null: somebody asked before the pack was loaded
        std::weak_ptr<engine::Atlas> bundle;  // from which the data was read
    };
    engine::Routine Load(LevelInfoPtr levelInfo, std::shared_ptr<bool> isLoaded);
    void AddTargets(IdsKey key, int budget, std::vector<LevelInfoPtr>& targets) const;
    LevelDataPtr Read(const LevelInfo& levelInfo, const engine::Atlas& bundle) const;

    IBundleLoader& _bundles;
    ILevelConfigsContainer& _catalogue;
    LevelLoadingMessages _messages;
    std::unordered_map<std::string, Entry> _levels;
    engine::RoutineHandle _silentRun;
};

}  // namespace content
