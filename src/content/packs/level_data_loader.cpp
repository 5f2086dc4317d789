/*
 * Turns packs into book data and decides how long they stay loaded. The map of levels records
 * which books are wanted: DownloadLevels and TryGetLevelData add to it, Unload removes from it,
 * and Load unloads an arriving pack that has no entry there. That is how the silent run leaves
 * files on the device without holding their atlases in memory.
 */
#include "content/packs/level_data_loader.h"

#include <algorithm>

#include "config/back_config.h"
#include "config/general_params.h"
#include "config/remote_settings.h"
#include "engine/log.h"

namespace content {

engine::Routine LevelDataLoader::Load(LevelInfoPtr levelInfo, std::shared_ptr<bool> isLoaded) {
    // Shared with the callback, because the pack may arrive after this routine was stopped and its
    // frame is gone.
    auto isAnswered = std::make_shared<bool>(false);
    auto arrive = [=, this](const Bundle& bundle) {
        *isLoaded = bundle != nullptr;
        *isAnswered = true;
        // Only the file on the device was wanted, or the scene that wanted the book was left meanwhile.
        if (bundle && !_levels.contains(levelInfo->BundleName)) _bundles.UnloadBundle(levelInfo->BundleName);
    };
    _bundles.LoadBundle(levelInfo->BundleName, levelInfo->Location, levelInfo->BundleVersion, arrive, true);
    std::function<bool()> hasAnswer = [isAnswered] { return *isAnswered; };
    co_await engine::Until(hasAnswer);
}

engine::Routine LevelDataLoader::DownloadLevels(std::vector<LevelInfoPtr> levelInfos,
                                                std::function<void()> complete,
                                                std::function<void()> failed) {
    // Stable, so the given order holds within both groups: if B and D of A, B, C, D are on the
    // device, the order becomes B, D, A, C.
    std::ranges::stable_partition(levelInfos, [this](const auto& info) { return IsOnDevice(*info); });
    for (const auto& levelInfo : levelInfos) {
        _messages.SetLoadingText(levelInfo->LevelName);
        _levels.try_emplace(levelInfo->BundleName);  // so that the silent run leaves it loaded
        auto isLoaded = std::make_shared<bool>(false);
        co_await Load(levelInfo, isLoaded);
        if (*isLoaded) continue;
        _messages.ShowCantLoadLevels();
        if (failed) failed();
    }
    if (complete) complete();
}

void LevelDataLoader::PreDownloadLevelsSilent() {
    auto settings = config::GetConfig<config::BackConfig>();
    // A call during a running silent run does nothing; the targets are chosen anew by a later
    // call.
    if (!settings->PreDownloadLevelsCondition.IsTrue() || _silentRun.IsRunning()) return;
    std::vector<LevelInfoPtr> targets;
    AddTargets(IdsKey::CoreAll, settings->PreDownloadLevelsCount, targets);
    AddTargets(IdsKey::Delivery, settings->PreDownloadDeliveryLevelsCount, targets);
    if (!targets.empty()) _silentRun = engine::RunGlobal(DownloadSilently(std::move(targets)));
}

bool LevelDataLoader::IsOnDevice(const LevelInfo& levelInfo) const {
    // A shipped local pack counts whatever version is asked for, while a downloaded one must have
    // exactly that version.
    return (levelInfo.Location == TypeLocation::Local && _bundles.IsBundleShipped(levelInfo.BundleName)) ||
           _bundles.IsBundleDownloaded(levelInfo.BundleName, levelInfo.BundleVersion);
}

void LevelDataLoader::AddTargets(IdsKey key, int budget, std::vector<LevelInfoPtr>& targets) const {
    for (const auto& id : _catalogue.GetIds(key)) {
        auto progress = _catalogue.GetRepository(id);
        if (progress.IsStickerBookOpened() || progress.IsStickerBookComplete()) continue;
        // The budget counts unopened books, also those already on the device. With a budget of 2
        // and the first of them present, only the second becomes a target, and the third ends the
        // search.
        if (budget-- <= 0) return;
        auto info = _catalogue.GetInfo(id);
        if (!IsOnDevice(*info) && !_bundles.IsDownloadingStarted(info->BundleName)) targets.push_back(info);
    }
}

engine::Routine LevelDataLoader::DownloadSilently(std::vector<LevelInfoPtr> levelInfos) {
    // One pack at a time. The result is dropped, so a failure just leads on to the next book.
    for (const auto& levelInfo : levelInfos) co_await Load(levelInfo, std::make_shared<bool>());
}

LevelDataPtr LevelDataLoader::TryGetLevelData(const LevelInfo& levelInfo) {
    // Creates the entry even when the pack is not loaded yet, which tells Load to leave it loaded
    // once it arrives.
    Entry& entry = _levels[levelInfo.BundleName];
    auto bundle = _bundles.TryGetLoadedBundle(levelInfo.BundleName);
    if (!bundle) {
        entry = {};
    } else if (!entry.data || entry.bundle.lock() != bundle) {
        // A pack that was unloaded and loaded again is another atlas, so its data is read anew.
        // The weak pointer notices this without keeping the old atlas alive. A failed read leaves
        // the data null and is tried again at the next call.
        entry = {Read(levelInfo, *bundle), bundle};
    }
    if (!entry.data) return nullptr;
    _catalogue.GetRepository(levelInfo.Id)
        .SetStickersCount(int(entry.data->StickersMergeData.StickersInitializeData.size()));
    return entry.data;
}

LevelDataPtr LevelDataLoader::Read(const LevelInfo& levelInfo, const engine::Atlas& bundle) const {
    // A pack with unreadable JSON, no background or no stickers gives null, so callers never get a
    // book without stickers.
    auto level = frame::TryFromJson<LevelData>(bundle.Text("LevelData.json"));
    if (!level || !level->StickerBookData.BackgroundInfo ||
        level->StickersMergeData.StickersInitializeData.empty()) {
        engine::log::Error("Content pack {} holds no book", levelInfo.BundleName);
        return nullptr;
    }
    DataConverter::FillLevelData(*level, bundle.Sprites());
    DataConverter::ConfirmSizeMultiplierToLevelData(
        *level, config::GetConfig<config::GeneralParams>()->GlobalStickerSizeMultiplier);
    const auto& fruits = _catalogue.GetIds(IdsKey::FruitMerge);
    if (std::ranges::count(fruits, levelInfo.Id)) DataConverter::RefillLevelDataForFallEvent(*level);
    return std::make_shared<const LevelData>(std::move(*level));
}

void LevelDataLoader::Unload(const std::string& bundleName) {
    // The entry goes first. If the pack is still loading, it is not unloaded here, but Load finds
    // no entry when it arrives and unloads it then.
    _levels.erase(bundleName);
    if (!_bundles.IsDownloadingStarted(bundleName)) _bundles.UnloadBundle(bundleName);
}

}  // namespace content
