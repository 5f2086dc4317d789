/*
 * Keeps one folder per pack with files named by version, and fills it from the network. A request
 * looks into that folder first: the wanted version is loaded from there, an older one competes
 * with a download, and with neither the download alone decides. Arriving bytes go into a part
 * file, which gets its final name after the atlas loader has accepted it. The map of downloads
 * connects the calls: Stop, IsUpdating and the timer for the older version find a running download
 * there by the pack's name.
 */
#include "content/packs/bundle_downloader.h"

#include <algorithm>
#include <charconv>
#include <fstream>
#include <map>

#include "config/back_config.h"
#include "config/network_downloader.h"
#include "config/remote_settings.h"
#include "engine/log.h"

namespace content {

namespace fs = std::filesystem;

namespace {

// A failure to create the folder is not looked at here, because opening the file then fails as
// well and the stream reports it. The stream is closed before the check, as buffered bytes may be
// written, and fail, only then.
bool WriteFile(const fs::path& file, const std::string& bytes) {
    std::error_code error;
    fs::create_directories(file.parent_path(), error);
    std::ofstream stream(file, std::ios::binary | std::ios::trunc);
    stream.write(bytes.data(), std::streamsize(bytes.size()));
    stream.close();
    return !stream.fail();
}

constexpr char Extension[] = ".bundle", PartExtension[] = ".part";
using Files = std::map<int64_t, fs::path>;

/// The versions of one pack.
Files KeptFiles(const fs::path& folder) {
    Files kept;
    std::error_code error;
    // A missing folder sets the error and gives an empty loop, so a pack that was never downloaded
    // has no versions. Part files are passed over by their extension.
    for (const auto& file : fs::directory_iterator(folder, error)) {
        if (file.path().extension() != Extension) continue;
        // Older games wrote the server's number after the version.
        const std::string name = file.path().stem().string();
        int64_t version = 0;
        // The parser stops at the first character that is no digit, so "12_5.bundle" counts as
        // version 12. A name that doesn't start with a number is skipped.
        if (std::from_chars(name.data(), name.data() + name.size(), version).ec == std::errc())
            kept[version] = file.path();
    }
    return kept;
}

/// The older versions go only once the new one is in its place.
void Keep(const fs::path& folder, int64_t version, const fs::path& arrived) {
    const Files older = KeptFiles(folder);
    const fs::path kept = folder / (std::to_string(version) + Extension);
    std::error_code error;
    fs::rename(arrived, kept, error);
    if (error) return;
    // If this version was there already, the rename has replaced it and the list still names its
    // path, so that path must be spared.
    for (const auto& [number, file] : older)
        if (file != kept) fs::remove(file, error);
}

/// How many seconds a newer version of a pack is waited for.
constexpr float PatienceForNewer = 4;

// The parameters are taken by value because they must live in the coroutine while it waits;
// references could be gone by then.
engine::Routine After(float seconds, std::function<void()> action) {
    co_await engine::RealSeconds(seconds);
    action();
}

}  // namespace

BundleDownloader::BundleDownloader(fs::path folder) : _folder(std::move(folder)) {
    // Killed games leave packs behind that were not checked yet.
    std::error_code error;
    std::vector<fs::path> files;
    // The paths are collected first, so that nothing is removed from a folder while it is being
    // walked through.
    for (const auto& file : fs::recursive_directory_iterator(_folder, error)) files.push_back(file.path());
    for (const auto& file : files)
        if (file.extension() == PartExtension) fs::remove(file, error);
}
// Defined here because the header only declares NetworkDownloaderCore, and the unique_ptr needs
// the full type to delete it.
BundleDownloader::~BundleDownloader() = default;

bool BundleDownloader::IsPlainName(const std::string& bundleName) {
    // The ranges are spelled out so that the result doesn't depend on the locale.
    return !bundleName.empty() && bundleName.size() <= 100 && std::ranges::all_of(bundleName, [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' ||
               c == '-';
    });
}

const config::NetworkDownloaderCore& BundleDownloader::Network(bool logAnalytic) {
    // Created at the first download, so the config is not read before a pack is fetched.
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

bool BundleDownloader::IsBundleDownloaded(const std::string& bundleName, int64_t version) {
    return IsPlainName(bundleName) && KeptFiles(_folder / bundleName).contains(version);
}

bool BundleDownloader::IsUpdating(const std::string& bundleName) const {
    const auto download = _downloads.find(bundleName);
    // True only after the wait for this download has run out. While a caller still waits for it,
    // the mark is false.
    return download != _downloads.end() && download->second.isForNextTime &&
           download->second.routine.IsRunning();
}

void BundleDownloader::Stop(const std::string& bundleName) {
    // Erasing the entry stops both of its routines through the destructor. A download that goes on
    // for the next time is left alone.
    if (!IsUpdating(bundleName)) _downloads.erase(bundleName);
}

void BundleDownloader::DownloadBundle(const std::string& bundleName, int64_t version, Receiver onComplete,
                                      bool logAnalytic) {
    // A bad name counts as having no versions and so reaches Fetch, which answers it with null.
    const auto kept = IsPlainName(bundleName) ? KeptFiles(_folder / bundleName) : Files();
    if (kept.empty()) return Fetch(bundleName, version, onComplete, logAnalytic);
    const auto exact = kept.find(version);
    // The last entry of the sorted map is the highest number: with 3 and 5 kept and 7 wanted, 5 is
    // the one to fall back on.
    if (exact == kept.end())
        return DownloadNewer(bundleName, version, kept.rbegin()->second, onComplete, logAnalytic);
    // A kept file that no longer loads is not the end: the same version is downloaded again.
    engine::Sprites::LoadAtlas(exact->second, [=, this](const auto& bundle, const std::string& reason) {
        if (bundle) return onComplete(bundle);
        engine::log::Warning("Content pack {} is fetched again: {}", bundleName, reason);
        Fetch(bundleName, version, onComplete, logAnalytic);
    });
}

void BundleDownloader::DownloadNewer(const std::string& bundleName, int64_t version, const fs::path& older,
                                     Receiver onComplete, bool logAnalytic) {
    // Shared, because the lambdas below are copied and all copies must see the same answer. The
    // first of download and older version to answer wins.
    auto isAnswered = std::make_shared<bool>(false);
    Receiver answer = [=](const auto& bundle) {
        // The flag is set before the callback runs, so a call from within it cannot answer a
        // second time.
        if (!std::exchange(*isAnswered, true)) onComplete(bundle);
    };
    // Copies the path, which belongs to a local map of the caller. The flag is checked here to
    // save a needless load, and again in answer, since the newer pack may arrive while the older
    // one loads.
    auto useOlder = [=] {
        if (*isAnswered) return;
        engine::log::Info("Content pack {}: an older version is used", bundleName);
        engine::Sprites::LoadAtlas(older,
                                   [answer](const auto& bundle, const std::string&) { answer(bundle); });
    };
    // The download from an earlier request is still under way, so no second one is started and
    // nobody waits again.
    if (IsUpdating(bundleName)) return useOlder();
    Fetch(
        bundleName, version, [=](const auto& bundle) { bundle ? answer(bundle) : useOlder(); }, logAnalytic);
    // No entry means that the fetch ended within the call, so there is nothing to wait for.
    const auto download = _downloads.find(bundleName);
    if (download == _downloads.end()) return;
    // The mark is set before the older pack is given: a callback that calls Stop would otherwise
    // end the download. If the download has already ended, the mark has no effect, because
    // IsUpdating also asks for a running routine.
    download->second.patience = engine::RunGlobal(After(PatienceForNewer, [=, this] {
        if (const auto late = _downloads.find(bundleName); late != _downloads.end())
            late->second.isForNextTime = true;
        useOlder();
    }));
}

void BundleDownloader::Fetch(const std::string& bundleName, int64_t version, Receiver onComplete,
                             bool logAnalytic) {
    if (!IsPlainName(bundleName)) {
        engine::log::Error("'{}' is no name for a content pack", bundleName);
        return onComplete(nullptr);
    }
    const auto& network = Network(logAnalytic);
    if (network.GetCurrentBaseUrl().empty()) return onComplete(nullptr);

    // The check puts the atlas in here and the completion callback takes it out. It stays null if
    // no server delivers a pack that loads.
    auto bundle = std::make_shared<std::shared_ptr<engine::Atlas>>();
    auto check = [=, this](const auto& request, const auto& answer) {
        // Each download has a file of its own: a pack may arrive again while its first copy is still being
        // checked.
        const fs::path arrived =
            _folder / bundleName / fmt::format("{}.{}{}", version, ++_arrivals, PartExtension);
        // The third arrival since the start, for version 12, is written to "12.3.part".
        if (!WriteFile(arrived, request->Body())) {
            engine::log::Error("Content pack {} cannot be written to {}", bundleName, arrived.string());
            return answer("");  // No other server can help.
        }
        auto judge = [=, folder = _folder / bundleName](const auto& loaded, const std::string& fault) {
            std::error_code error;
            if (loaded)
                Keep(folder, version, arrived);
            else
                fs::remove(arrived, error);
            *bundle = loaded;
            // The atlas must be stored before this call, as the completion callback that reads it
            // may follow from it.
            answer(fault);
        };
        engine::Sprites::LoadAtlas(arrived, judge, true);
    };
    // Ends a download of this name that a caller still waits for, together with its timer, before
    // the new one starts.
    Stop(bundleName);
    // The download may end within the call that starts it.
    auto routine = engine::RunGlobal(network.Download(
        "Bundle " + bundleName, bundleName + ".bundle", [=](const auto&) { onComplete(*bundle); }, check));
    // A routine that has already ended gets no entry, which DownloadNewer relies on.
    if (routine.IsRunning()) _downloads[bundleName].routine = routine;
}

bool BundleDownloader::TryDeleteBundle(const std::string& bundleName) {
    std::error_code error;
    // The name is checked first, since an empty one would address the folder of all packs. An
    // absent pack removes 0 items and gives false. On failure the count is a huge number, so the
    // error must be checked too.
    return IsPlainName(bundleName) && fs::remove_all(_folder / bundleName, error) > 0 && !error;
}

std::vector<std::string> BundleDownloader::DownloadedBundles() const {
    std::error_code error;
    std::vector<std::string> names;
    for (const auto& folder : fs::directory_iterator(_folder, error))
        names.push_back(folder.path().filename().string());
    return names;
}

uint64_t BundleDownloader::OccupiedBytes() const {
    std::error_code error;
    uint64_t bytes = 0;
    // Part files of downloads that are still being checked count as well.
    for (const auto& file : fs::recursive_directory_iterator(_folder, error))
        if (file.is_regular_file(error)) bytes += file.file_size(error);
    return bytes;
}

}  // namespace content
