/*
 * Gives tests packs held in memory and a loader whose loads end on command. LoadBundle passes the
 * request to a SingleFlight, which calls back to begin the load; that notes the name in Started
 * and keeps the completion in _done until Arrive calls it. OnDevice is a separate matter: the test
 * fills it, and an arriving pack is not added to it.
 */
#pragma once

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "content/packs/bundle_loader.h"

namespace content::test {

/// A pack made of names and texts.
class FakeBundle : public engine::Atlas {
  public:
    explicit FakeBundle(std::initializer_list<const char*> sprites,
                        std::map<std::string, std::string> files = {})
        : _files(std::move(files)) {
        for (auto* name : sprites)
            _sprites.push_back(std::make_shared<engine::SpriteData>(engine::SpriteData{.name = name}));
    }
    engine::Sprite Find(std::string_view name) const override {
        auto found = std::ranges::find_if(_sprites, [&](const auto& sprite) { return sprite->name == name; });
        return found == _sprites.end() ? nullptr : *found;
    }
    const std::vector<engine::Sprite>& Sprites() const override { return _sprites; }
    std::string Text(std::string_view file) const override {
        auto found = _files.find(std::string(file));
        return found == _files.end() ? "" : found->second;
    }

  private:
    std::vector<engine::Sprite> _sprites;
    std::map<std::string, std::string> _files;
};

/// Packs arrive when the test says so. `Started` lists the loads that were begun.
class FakeBundles : public IBundleLoader {
  public:
    std::vector<std::string> Started;
    std::set<std::string> OnDevice;

    // Needs a load that was begun and has not arrived yet. The completion is taken out before it
    // is called, because a receiver may ask for the same pack again at once and store a new
    // completion under this name. A null bundle plays a failed load.
    void Arrive(const std::string& name, Bundle bundle) { std::exchange(_done[name], nullptr)(bundle); }

    Bundle TryGetLoadedBundle(const std::string& name) const override { return _bundles.Find(name); }
    void LoadBundle(const std::string& name, TypeLocation, int64_t, OnComplete onComplete, bool) override {
        _bundles.Request(name, std::move(onComplete), [=, this](auto done) {
            Started.push_back(name);
            _done[name] = done;
        });
    }
    void UnloadBundle(const std::string& name) override { _bundles.Cancel(name); }
    bool TryDeleteBundle(const std::string& name) override {
        UnloadBundle(name);
        return OnDevice.erase(name) > 0;
    }
    // The version is ignored: a name in OnDevice counts as downloaded in whatever version is asked
    // for.
    bool IsBundleDownloaded(const std::string& name, int64_t) override { return OnDevice.count(name) > 0; }
    bool IsDownloadingStarted(const std::string& name) const override { return _bundles.IsLoading(name); }
    bool IsBundleAwaited(const std::string& name) const override { return _bundles.IsAwaited(name); }
    bool IsBundleShipped(const std::string&) const override { return false; }
    std::vector<std::string> DownloadedBundles() const override { return {OnDevice.begin(), OnDevice.end()}; }
    // Counts one byte for each pack.
    uint64_t OccupiedBytes() const override { return OnDevice.size(); }

  private:
    SingleFlight<engine::Atlas> _bundles;
    std::map<std::string, OnComplete> _done;
};

}  // namespace content::test
