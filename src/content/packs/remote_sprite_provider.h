#pragma once

#include <functional>
#include <string>

#include "content/packs/bundle_loader.h"
#include "engine/sprite.h"
#include "frame/all_services.h"
#include "frame/record.h"

namespace content {

/// Names a downloaded pack that holds one picture.
struct RemoteSpriteConfig {
    std::string Id;
    int64_t Version = 0;
    RECORD(Id, Version)
};

/// Hands out single downloaded pictures.
class IRemoteSpriteProvider : public frame::IService {
  public:
    /// Calls back at once when the picture is loaded, else later. The picture is null when it can't be
    /// loaded.
    virtual void Request(const RemoteSpriteConfig& config,
                         std::function<void(const engine::Sprite&)> callback) = 0;
    virtual void Clear(const std::string& id) = 0;
    void Clear(const RemoteSpriteConfig& config) { Clear(config.Id); }
};

class RemoteSpriteProvider : public IRemoteSpriteProvider {
  public:
    explicit RemoteSpriteProvider(IBundleLoader& bundles) : _bundles(bundles) {}
    void Request(const RemoteSpriteConfig& config,
                 std::function<void(const engine::Sprite&)> callback) override {
        auto arrive = [callback](const Bundle& bundle) {
            callback(bundle && !bundle->Sprites().empty() ? bundle->Sprites().front() : nullptr);
        };
        _bundles.LoadBundle(config.Id, TypeLocation::Remote, config.Version, arrive, false);
    }
    using IRemoteSpriteProvider::Clear;
    void Clear(const std::string& id) override { _bundles.UnloadBundle(id); }

  private:
    IBundleLoader& _bundles;
};

}  // namespace content
