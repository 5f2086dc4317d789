/*
 * Turns raw packs into typed records and keeps the records by pack name. A request passes through
 * _contents, which starts one load for however many callers, and the unpacked result is what later
 * callers share.
 */
#include "content/packs/smart_bundle_loader.h"

#include <fmt/core.h>

#include "engine/log.h"

namespace content {

// Counts up until the first gap: with pictures 0, 1 and 3 the list gets two.
void BundleUnpacker::operator()(const char* field, std::vector<engine::Sprite>& sprites) {
    sprites.clear();
    while (auto sprite = _bundle.Find(fmt::format("{}_{}", field, sprites.size())))
        sprites.push_back(std::move(sprite));
    if (sprites.empty()) ReportMissing(field, field);
}

void BundleUnpacker::ReportMissing(const char* field, const char* asset) {
    engine::log::Error("Asset '{}' not found for field {}", asset, field);
}

void SmartBundleLoader::RequestContents(const SmartBundleDownloadRequest& request,
                                        std::function<Contents(const engine::Atlas&)> unpack,
                                        std::function<void(const Contents&)> callback) {
    // Copies the request, since a load in turn may begin long after the caller has returned. A
    // null result makes _contents forget the pack, so the next request tries again.
    auto load = [=, this](auto done) {
        auto arrive = [=](const Bundle& bundle) { done(bundle ? unpack(*bundle) : nullptr); };
        _bundles.LoadBundle(request.BundleName, request.Location, request.BundleVersion, arrive, false);
    };
    bool isLoaded = _bundles.TryGetLoadedBundle(request.BundleName) != nullptr;
    _contents.Request(request.BundleName, std::move(callback), load,
                      isLoaded ? LoadOrder::AtOnce : LoadOrder::InTurn);
}

bool SmartBundleLoader::TryUnloadBundle(const std::string& bundleName) {
    if (!_contents.IsKnown(bundleName)) return false;
    _contents.Drop(bundleName);
    _bundles.UnloadBundle(bundleName);
    return true;
}

}  // namespace content
