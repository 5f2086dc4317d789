#pragma once

#include <functional>
#include <string>

#include "content/catalogue/level_configs_container.h"
#include "content/catalogue/level_data.h"
#include "content/packs/bundle_loader.h"
#include "frame/all_services.h"

namespace content {

/// Hands out the preview pictures of the books. Previews that lie on the device come at once; the others are
/// downloaded one after the other.
class IPreviewLoaderService : public frame::IService {
  public:
    using Receiver = std::function<void(const PreviewBundleInfo&)>;

    /// Calls back at once or after loading, with an empty preview when there is none.
    virtual void GetInfo(const LevelInfoPtr& levelInfo, Receiver callback) = 0;
    /// Refused while the preview is being downloaded. Callers whose download has not begun yet are not called
    /// any more.
    virtual bool TryUnload(const LevelInfoPtr& levelInfo) = 0;
    virtual bool TryUnload(const std::string& stickerBookId) = 0;
    /// The name of the preview pack that belongs to a content pack.
    virtual std::string ValidateBundleName(const std::string& clearId) const = 0;
};

class PreviewLoaderService : public IPreviewLoaderService {
  public:
    PreviewLoaderService(IBundleLoader& bundles, ILevelConfigsContainer& catalogue)
        : _bundles(bundles), _catalogue(catalogue) {}
    void GetInfo(const LevelInfoPtr& levelInfo, Receiver callback) override;
    bool TryUnload(const LevelInfoPtr& levelInfo) override;
    bool TryUnload(const std::string& stickerBookId) override {
        return TryUnload(_catalogue.GetInfo(stickerBookId));
    }
    std::string ValidateBundleName(const std::string& clearId) const override { return clearId + "_preview"; }

  private:
    IBundleLoader& _bundles;
    ILevelConfigsContainer& _catalogue;
    SingleFlight<engine::Atlas> _requests;
};

}  // namespace content
