#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "content/packs/bundle_loader.h"
#include "engine/sprite.h"
#include "frame/all_services.h"
#include "frame/record.h"

namespace content {

/// Names a decorative pack in an event's configuration.
struct SmartBundleDownloadRequest {
    std::string BundleName;
    int64_t BundleVersion = 0;
    TypeLocation Location = TypeLocation::Local;
    RECORD(BundleName, BundleVersion, Location)
};

/// The typed contents of a decorative pack. A kind lists its fields like a record; each takes the picture of
/// its own name, a list the numbered ones. A field that is a record itself is read from the text asset that
/// its type names as BundleAssetName.
struct SmartBundle {
    virtual ~SmartBundle() = default;
};

/// The art of a story event. The five backgrounds are pictures that the views put behind their content.
struct StoryLinePreviewBundle : SmartBundle {
    engine::Sprite IconComplete, IconNotComplete;
    engine::Sprite MenuCompleteUI, MenuNotCompleteUI, PopUpCompleteUI, PopUpNotCompleteUI, MiniEventSectionBg;
    RECORD(IconComplete, IconNotComplete, MenuCompleteUI, MenuNotCompleteUI, PopUpCompleteUI,
           PopUpNotCompleteUI, MiniEventSectionBg)
};

/// Fills the fields of a kind from a pack. Fields that the pack lacks are logged and stay empty.
class BundleUnpacker {
  public:
    explicit BundleUnpacker(const engine::Atlas& bundle) : _bundle(bundle) {}
    void operator()(const char* field, engine::Sprite& sprite) {
        sprite = _bundle.Find(field);
        if (!sprite) ReportMissing(field, field);
    }
    /// Numbered from 0 on: "TutorIcons_0" and so forth.
    void operator()(const char* field, std::vector<engine::Sprite>& sprites);
    template <frame::Record T>
    void operator()(const char* field, T& config) {
        auto read = frame::TryFromJson<T>(_bundle.Text(T::BundleAssetName));
        read ? void(config = std::move(*read)) : ReportMissing(field, T::BundleAssetName);
    }

  private:
    static void ReportMissing(const char* field, const char* asset);
    const engine::Atlas& _bundle;
};

/// Loads decorative packs as typed records and keeps them. Downloads run one at a time.
class ISmartBundleLoader : public frame::IService {
  public:
    /// Calls back at once when the pack is loaded, else later. The record is empty when the pack can't be
    /// loaded.
    template <class T>
    void Request(const SmartBundleDownloadRequest& request,
                 std::function<void(const std::shared_ptr<T>&)> callback) {
        auto unpack = [](const engine::Atlas& bundle) {
            auto contents = std::make_shared<T>();
            BundleUnpacker unpacker(bundle);
            contents->VisitFields(unpacker);
            return contents;
        };
        RequestContents(request, unpack, [=, this](const Contents& contents) {
            if (!contents) return callback(std::make_shared<T>());
            if (auto typed = std::dynamic_pointer_cast<T>(contents)) return callback(typed);
            // Another caller has read the same pack as another kind.
            Forget(request.BundleName);
            Request<T>(request, callback);
        });
    }
    /// Forgets the pack. Callers that wait for it are not called any more. False when the pack was never
    /// asked for.
    virtual bool TryUnloadBundle(const std::string& bundleName) = 0;

  protected:
    using Contents = std::shared_ptr<SmartBundle>;
    virtual void RequestContents(const SmartBundleDownloadRequest& request,
                                 std::function<Contents(const engine::Atlas&)> unpack,
                                 std::function<void(const Contents&)> callback) = 0;
    virtual void Forget(const std::string& bundleName) = 0;
};

class SmartBundleLoader : public ISmartBundleLoader {
  public:
    explicit SmartBundleLoader(IBundleLoader& bundles) : _bundles(bundles) {}
    bool TryUnloadBundle(const std::string& bundleName) override;

  protected:
    void RequestContents(const SmartBundleDownloadRequest& request,
                         std::function<Contents(const engine::Atlas&)> unpack,
                         std::function<void(const Contents&)> callback) override;
    void Forget(const std::string& bundleName) override { _contents.Drop(bundleName); }

  private:
    IBundleLoader& _bundles;
    SingleFlight<SmartBundle> _contents;
};

}  // namespace content
