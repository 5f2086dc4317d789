/*
 * Answers requests for previews from the packs already loaded where it can, and otherwise sends
 * them through _requests, which joins callers for one pack name into a single load. _requests
 * holds a preview just until its callers are answered; from then on a request finds it in the
 * bundle loader.
 */
#include "content/packs/preview_loader.h"

namespace content {

namespace {

PreviewBundleInfo Preview(const Bundle& bundle) {
    PreviewBundleInfo preview;
    return bundle ? DataConverter::FillPreviewBundleInfo(preview, bundle->Sprites()) : preview;
}

}  // namespace

void PreviewLoaderService::GetInfo(const LevelInfoPtr& levelInfo, Receiver callback) {
    if (!callback) return;
    const std::string name = levelInfo ? ValidateBundleName(levelInfo->BundleName) : "";
    auto loaded = _bundles.TryGetLoadedBundle(name);
    if (!levelInfo || loaded) return callback(Preview(loaded));

    // A pack on the device begins at once, so it doesn't wait behind the downloads in the queue.
    const bool isAtHand = levelInfo->Location == TypeLocation::Local ||
                          _bundles.IsBundleDownloaded(name, levelInfo->PreviewBundleVersion);
    _requests.Request(
        name, [callback](const Bundle& bundle) { callback(Preview(bundle)); },
        [=, this](auto done) {
            // done must come first: it stores the value that Find compares and calls the
            // receivers, which an earlier Drop would throw away.
            auto finish = [=, this](const Bundle& bundle) {
                done(bundle);
                // From now on the bundle loader keeps the preview. After a failure another caller may already
                // be trying again.
                if (bundle && _requests.Find(name) == bundle) _requests.Drop(name);
            };
            _bundles.LoadBundle(name, levelInfo->Location, levelInfo->PreviewBundleVersion, finish, false);
        },
        isAtHand ? LoadOrder::AtOnce : LoadOrder::InTurn);
}

bool PreviewLoaderService::TryUnload(const LevelInfoPtr& levelInfo) {
    if (!levelInfo) return false;
    const std::string name = ValidateBundleName(levelInfo->BundleName);
    if (_bundles.IsDownloadingStarted(name)) return false;
    if (!_requests.IsKnown(name) && !_bundles.TryGetLoadedBundle(name)) return false;
    _requests.Drop(name);
    _bundles.UnloadBundle(name);
    return true;
}

}  // namespace content
