/*
 * Chooses between the file that came with the game and the downloader, and turns to the second
 * source when the first gives null. Requests go through one shared table by pack name, which also
 * serves lookups and cancelling.
 */
#include "content/packs/bundle_loader.h"

#include "engine/log.h"

namespace content {

bool BundleLoader::IsBundleShipped(const std::string& bundleName) const {
    std::error_code error;
    // With the error code, a failing lookup counts as not shipped instead of throwing.
    return BundleDownloader::IsPlainName(bundleName) &&
           std::filesystem::exists(ShippedFile(bundleName), error);
}

void BundleLoader::LoadShipped(const std::string& bundleName, OnComplete done) const {
    if (!IsBundleShipped(bundleName)) return done(nullptr);
    engine::Sprites::LoadAtlas(ShippedFile(bundleName), [=](const Bundle& bundle, const std::string& error) {
        if (!bundle) engine::log::Error("Content pack {}: {}", bundleName, error);
        done(bundle);
    });
}

void BundleLoader::LoadBundle(const std::string& bundleName, TypeLocation location, int64_t version,
                              OnComplete onComplete, bool logAnalytic) {
    using Load = SingleFlight<engine::Atlas>::Load;
    Load shipped = [=, this](auto done) { LoadShipped(bundleName, done); };
    Load download = [=, this](auto done) {
        _downloader.DownloadBundle(bundleName, version, done, logAnalytic);
    };
    // Local packs try the shipped file and then the download; remote ones the other way round.
    if (location == TypeLocation::Remote) std::swap(shipped, download);
    _bundles.Request(bundleName, std::move(onComplete), [first = shipped, second = download](auto done) {
        first([=](const Bundle& bundle) { bundle ? done(bundle) : second(done); });
    });
}

void BundleLoader::UnloadBundle(const std::string& bundleName) {
    // Stopped before the waiting callers get null, or a caller that asks again at once would lose
    // its new download.
    _downloader.Stop(bundleName);
    _bundles.Cancel(bundleName);
}

bool BundleLoader::TryDeleteBundle(const std::string& bundleName) {
    // Unloading first ends a download that is still waited for, which could otherwise put a file
    // back after the deletion.
    UnloadBundle(bundleName);
    return _downloader.TryDeleteBundle(bundleName);
}

}  // namespace content
