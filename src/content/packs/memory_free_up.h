#pragma once

#include <functional>
#include <map>
#include <string>
#include <utility>

#include "content/catalogue/level_configs_container.h"
#include "content/packs/bundle_loader.h"
#include "content/packs/preview_loader.h"

namespace content {

/// Collects which packs to delete from the device. When rules disagree about a pack, it is kept.
class BundleDecisions {
  public:
    void MarkForDeletion(const std::string& bundleName) { _isDeleted.try_emplace(bundleName, true); }
    void Keep(const std::string& bundleName) { _isDeleted[bundleName] = false; }
    bool IsKnown(const std::string& bundleName) const { return _isDeleted.contains(bundleName); }
    const std::map<std::string, bool>& All() const { return _isDeleted; }

  private:
    std::map<std::string, bool> _isDeleted;
};

/// The first and last index of the `size` previews around the player's current book; the window slides
/// inwards at both ends of the list. Empty (first above last) for a size of 0.
std::pair<int, int> PreviewWindow(int count, int current, int size);

/// Deletes downloaded packs that are no longer needed: finished books, books far ahead, previews far from the
/// player's book, and those that the rules of events name.
class MemoryFreeUpWrapper {
  public:
    using Rule = std::function<void(BundleDecisions&)>;

    MemoryFreeUpWrapper(IBundleLoader& bundles, ILevelConfigsContainer& catalogue,
                        IPreviewLoaderService& previews)
        : _bundles(bundles), _catalogue(catalogue), _previews(previews) {}
    /// For packs of events and minigames: only a higher layer knows whether they are still needed.
    void AddRule(Rule rule) { _rules.push_back(std::move(rule)); }

    /// Call it at every load, once the configuration is there. Packs that it doesn't name any more go only if
    /// it is the server's present one.
    void DeleteCompletedStickerBookLevelBundles(bool isTablet, bool isConfigurationCurrent);
    /// Deletes only previews. Call it each time the board is entered.
    void DeletePreviews(bool isTablet);

  private:
    void DecideBooks(IdsKey key, int skipCount, BundleDecisions& decisions) const;
    void DecidePreviews(IdsKey key, int size, BundleDecisions& decisions) const;
    void DecideAllPreviews(bool isTablet, BundleDecisions& decisions) const;
    void DecideWithdrawn(BundleDecisions& decisions) const;
    void DeleteBundles(const BundleDecisions& decisions);

    IBundleLoader& _bundles;
    ILevelConfigsContainer& _catalogue;
    IPreviewLoaderService& _previews;
    std::vector<Rule> _rules;
};

}  // namespace content
