#include "content/packs/bundle_downloader.h"

#include <algorithm>
#include <fstream>

#include "config/back_config.h"
#include "config/network_downloader.h"
#include "config/remote_settings.h"
#include "engine/log.h"

namespace content {

namespace fs = std::filesystem;

namespace {

bool WriteFile(const fs::path& file, const std::string& bytes) {
    std::error_code error;
    fs::create_directories(file.parent_path(), error);
    std::ofstream stream(file, std::ios::binary | std::ios::trunc);
    stream.write(bytes.data(), std::streamsize(bytes.size()));
    stream.close();
    return !stream.fail();
}

}  // namespace

BundleDownloader::BundleDownloader(fs::path folder) : _folder(std::move(folder)) {}
BundleDownloader::~BundleDownloader() = default;

bool BundleDownloader::IsPlainName(const std::string& bundleName) {
    return !bundleName.empty() && bundleName.size() <= 100 && std::ranges::all_of(bundleName, [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' ||
               c == '-';
    });
}

const config::NetworkDownloaderCore& BundleDownloader::Network(bool logAnalytic) {
    if (!_network) {
        auto settings = config::GetConfig<config::BackConfig>();
        _network = std::make_unique<config::NetworkDownloaderCore>(
            "bundle_downloader_server_index",
            config::NetworkDownloaderCore::Options{
                .DownloadLinks = settings->BundleDownloadLinks,
                .MaxDownloadTries = settings->MaxDownloadTryCount,
                .IsTimeoutEnabled = settings->IsDownloadBundleTimeoutEnabled,
                .Timeout = float(settings->DownloadBundleTimeout),
                .DelayBetweenServers = settings->DelayBetweenSwitchServers,
                .LogAnalytic = logAnalytic});
    }
    return *_network;
}

fs::path BundleDownloader::KeptFile(const std::string& bundleName, int64_t version) {
    const size_t address = std::hash<std::string>()(Network(false).GetCurrentUrl(bundleName));
    return _folder / bundleName / fmt::format("{}-{:x}.bundle", version, address);
}

bool BundleDownloader::IsBundleDownloaded(const std::string& bundleName, int64_t version) {
    std::error_code error;
    return IsPlainName(bundleName) && fs::exists(KeptFile(bundleName, version), error);
}

void BundleDownloader::DownloadBundle(const std::string& bundleName, int64_t version, Receiver onComplete,
                                      bool logAnalytic) {
    Network(logAnalytic);
    if (!IsBundleDownloaded(bundleName, version)) return Fetch(bundleName, version, onComplete, logAnalytic);
    const fs::path kept = KeptFile(bundleName, version);
    engine::Sprites::LoadAtlas(kept, [=, this](const auto& bundle, const std::string& reason) {
        if (bundle) return onComplete(bundle);
        engine::log::Warning("Content pack {} is fetched again: {}", bundleName, reason);
        std::error_code error;
        fs::remove(kept, error);
        Fetch(bundleName, version, onComplete, logAnalytic);
    });
}

void BundleDownloader::Fetch(const std::string& bundleName, int64_t version, Receiver onComplete,
                             bool logAnalytic) {
    if (!IsPlainName(bundleName)) {
        engine::log::Error("'{}' is no name for a content pack", bundleName);
        return onComplete(nullptr);
    }
    const auto& network = Network(logAnalytic);
    if (network.GetCurrentBaseUrl().empty()) return onComplete(nullptr);

    auto keep = [=, this](const std::shared_ptr<engine::HttpRequest>& request) {
        if (!request) return onComplete(nullptr);
        const fs::path kept = KeptFile(bundleName, version);
        // Each download has a file of its own: a pack may arrive again while its first copy is still being
        // checked.
        const fs::path arrived = fs::path(kept) += fmt::format(".{}.part", ++_arrivals);
        if (!WriteFile(arrived, request->Body())) {
            engine::log::Error("Content pack {} cannot be written to {}", bundleName, arrived.string());
            return onComplete(nullptr);
        }
        auto judge = [=](const auto& bundle, const std::string& reason) {
            std::error_code error;
            if (bundle)
                fs::rename(arrived, kept, error);
            else
                fs::remove(arrived, error);
            if (!bundle) engine::log::Error("Content pack {} arrived damaged: {}", bundleName, reason);
            onComplete(bundle);
        };
        engine::Sprites::LoadAtlas(arrived, judge, true);
    };
    Stop(bundleName);
    // The download may end within the call that starts it.
    auto routine = engine::RunGlobal(network.Download("Bundle " + bundleName, bundleName + ".bundle", keep));
    if (routine.IsRunning()) _downloads[bundleName].routine = routine;
}

bool BundleDownloader::TryDeleteBundle(const std::string& bundleName) {
    std::error_code error;
    return IsPlainName(bundleName) && fs::remove_all(_folder / bundleName, error) > 0 && !error;
}

uint64_t BundleDownloader::OccupiedBytes() const {
    std::error_code error;
    uint64_t bytes = 0;
    for (const auto& file : fs::recursive_directory_iterator(_folder, error))
        if (file.is_regular_file(error)) bytes += file.file_size(error);
    return bytes;
}

}  // namespace content
