/*
 * Frees storage by deleting downloaded packs that are not needed soon. The steps only record
 * decisions by pack name, and DeleteBundles carries them out at the end, so one pack can be judged
 * as a book, by a rule and as a preview before anything is removed. A pack without a decision is
 * left alone.
 */
#include "content/packs/memory_free_up.h"

#include <algorithm>
#include <set>

#include "config/back_config.h"
#include "config/remote_settings.h"
#include "config/shipped_only.h"
#include "engine/log.h"

namespace content {

std::pair<int, int> PreviewWindow(int count, int current, int size) {
    // For an even size the extra place lies after the current one: size 4 at index 5 gives 4 to 7.
    const int before = (size - 1) / 2;
    int first = current - before;
    // What is cut off at the start is added at the end: size 5 at index 0 gives 0 to 4.
    int last = current + (size - 1 - before) - std::min(first, 0);
    // At the end the window moves back instead: with 10 items, size 5 at index 9 gives 5 to 9.
    if (last >= count) return {std::max(count - size, 0), count - 1};
    return {std::max(first, 0), last};
}

void MemoryFreeUpWrapper::DeleteCompletedStickerBookLevelBundles(bool isTablet, bool isConfigurationCurrent) {
    auto settings = config::GetConfig<config::BackConfig>();
    BundleDecisions decisions;
    DecideBooks(IdsKey::CoreAll, settings->PreDownloadLevelsCount, decisions);
    DecideBooks(IdsKey::Delivery, settings->PreDownloadDeliveryLevelsCount, decisions);
    // With a count of 0, unopened story books are not spared.
    DecideBooks(IdsKey::Story, 0, decisions);
    for (const auto& rule : _rules) rule(decisions);
    DecideAllPreviews(isTablet, decisions);
    // Comes last because it passes over packs that already have a decision. It deletes whatever
    // the catalogue doesn't list, so it needs a current one.
    if (isConfigurationCurrent) DecideWithdrawn(decisions);
    DeleteBundles(decisions);
}

void MemoryFreeUpWrapper::DecideWithdrawn(BundleDecisions& decisions) const {
    std::set<std::string> listed;
    for (const IdsKey key :
         {IdsKey::CoreAll, IdsKey::Delivery, IdsKey::BigStickerBook, IdsKey::FruitMerge, IdsKey::Story})
        for (const auto& id : _catalogue.GetIds(key)) {
            const std::string& name = _catalogue.GetInfo(id)->BundleName;
            // A book's pack and its preview have names of their own, and both count as listed.
            listed.insert({name, _previews.ValidateBundleName(name)});
        }
    for (const std::string& name : _bundles.DownloadedBundles())
        if (!listed.contains(name) && !decisions.IsKnown(name)) decisions.MarkForDeletion(name);
}

void MemoryFreeUpWrapper::DeletePreviews(bool isTablet) {
    BundleDecisions decisions;
    DecideAllPreviews(isTablet, decisions);
    DeleteBundles(decisions);
}

void MemoryFreeUpWrapper::DecideBooks(IdsKey key, int skipCount, BundleDecisions& decisions) const {
    for (const auto& id : _catalogue.GetIds(key)) {
        const auto info = _catalogue.GetInfo(id);
        const auto progress = _catalogue.GetRepository(id);
        if (progress.IsStickerBookComplete()) {
            // A completed local book gets no decision here.
            if (info->Location == TypeLocation::Remote) decisions.MarkForDeletion(info->BundleName);
        } else if (progress.IsStickerBookOpened() || skipCount-- > 0) {
            decisions.Keep(info->BundleName);
        } else {
            decisions.MarkForDeletion(info->BundleName);
        }
    }
}

void MemoryFreeUpWrapper::DecideAllPreviews(bool isTablet, BundleDecisions& decisions) const {
    const int size = config::GetConfig<config::BackConfig>()->MaxPreviewCount;
    DecidePreviews(IdsKey::CoreAll, isTablet ? 2 * size : size, decisions);
    DecidePreviews(IdsKey::Delivery, size, decisions);
    DecidePreviews(IdsKey::BigStickerBook, size, decisions);
}

void MemoryFreeUpWrapper::DecidePreviews(IdsKey key, int size, BundleDecisions& decisions) const {
    const auto& ids = _catalogue.GetIds(key);
    const auto current = std::ranges::find_if(ids, [this](const auto& id) {
        auto progress = _catalogue.GetRepository(id);
        return progress.IsStickerBookOpened() && !progress.IsStickerBookComplete();
    });
    // Without a book in progress there is no centre for the window, so these previews get no
    // decision.
    if (current == ids.end()) return;

    const int count = int(ids.size());
    // A size of 0 gives a last index below the first, so every preview of the list is marked.
    const auto [first, last] = PreviewWindow(count, int(current - ids.begin()), std::clamp(size, 0, count));
    for (int i = 0; i < count; ++i) {
        auto name = _previews.ValidateBundleName(_catalogue.GetInfo(ids[size_t(i)])->BundleName);
        i<first || i> last ? decisions.MarkForDeletion(name) : decisions.Keep(name);
    }
}

void MemoryFreeUpWrapper::DeleteBundles(const BundleDecisions& decisions) {
    // A visit without the server's events doesn't know what they need.
    if (config::UseShippedOnly) return;
    const auto before = _bundles.OccupiedBytes();
    bool isAnyDeleted = false;
    for (const auto& [name, isDeleted] : decisions.All()) {
        // False when nothing of the pack was on the device, so such names are neither logged nor
        // counted.
        if (!isDeleted || !_bundles.TryDeleteBundle(name)) continue;
        engine::log::Info("Bundle deleted: {}", name);
        isAnyDeleted = true;
    }
    // Measuring walks through all the files, so it is repeated only after a deletion.
    if (isAnyDeleted)
        engine::log::Info("Memory free up: {} MB", double(before - _bundles.OccupiedBytes()) / 1e6);
}

}  // namespace content
