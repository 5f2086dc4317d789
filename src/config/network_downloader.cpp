#include "config/network_downloader.h"

#include <limits>
#include <optional>

#include "config/error_events.h"
#include "engine/log.h"
#include "engine/time.h"
#include "platform/reachability.h"
#include "platform/server_file.h"

namespace config {

NetworkDownloaderCore::NetworkDownloaderCore(const std::string& prefsKey, Options options)
    : _currentServerIndex(prefsKey), _options(std::move(options)) {
    // The addresses come from outside: they must not name files of this device.
    std::erase_if(_options.DownloadLinks, [](const auto& link) { return !link.starts_with("http"); });
    if (_options.DownloadLinks.empty()) _options.DownloadLinks.push_back(platform::ServerAddress());
}

std::string NetworkDownloaderCore::GetCurrentBaseUrl() const {
    int index = _currentServerIndex;
    if (index < 0 || index >= int(_options.DownloadLinks.size())) _currentServerIndex = index = 0;
    return _options.DownloadLinks[size_t(index)];
}

void NetworkDownloaderCore::SwitchServer() const {
    int next = _currentServerIndex + 1;
    _currentServerIndex = next >= int(_options.DownloadLinks.size()) ? 0 : next;
}

engine::Routine NetworkDownloaderCore::Download(std::string logName, std::string fileName,
                                                Complete onComplete, Check check) const {
    if (!check) check = [](const Request&, const auto& answer) { answer(""); };
    return Run(*this, std::move(logName), std::move(fileName), std::move(onComplete), std::move(check));
}

engine::Routine NetworkDownloaderCore::Run(NetworkDownloaderCore self, std::string logName,
                                           std::string fileName, Complete onComplete, Check check) {
    for (int tries = self._options.MaxDownloadTries; tries >= 0 && !self.IsTooLate(); --tries) {
        std::string url = self.GetCurrentUrl(fileName);
        if (!platform::IsNetworkEnabled()) {
            engine::log::Error("{} error: Network disabled", logName);
            break;
        }

        auto request = platform::RequestFile(url, {.maxBytes = self._options.MostBytes});
        float timeout =
            self._options.IsTimeoutEnabled ? self._options.Timeout : std::numeric_limits<float>::max();
        co_await WaitFor(request, timeout, self._options.Deadline);
        if (request->IsSuccess()) {
            auto fault = std::make_shared<std::optional<std::string>>();
            check(request, [fault](const std::string& found) { *fault = found; });
            auto isChecked = [fault] { return fault->has_value(); };
            co_await engine::Until(isChecked);
            if ((*fault)->empty()) {
                onComplete(std::move(request));
                co_return;
            }
            self.Report(logName + " get content failed: ", **fault, url);
        } else {
            self.Report(logName + " request error: ", request->Error(), url);
        }
        if (tries == 0 || !platform::IsNetworkEnabled()) break;
        co_await engine::Seconds(self._options.DelayBetweenServers);
        self.SwitchServer();
    }
    onComplete(nullptr);
}

bool NetworkDownloaderCore::IsTooLate() const {
    return _options.Deadline > 0 && engine::Time::RealNow() > _options.Deadline;
}

engine::Routine NetworkDownloaderCore::WaitFor(Request request, float timeout, double deadline) {
    double lastProgress = engine::Time::RealNow();
    uint64_t bytes = 0;
    while (!request->IsDone()) {
        // An answer that never ends always makes progress, so the time-out doesn't stop it.
        if (deadline > 0 && engine::Time::RealNow() > deadline) {
            request->Abort();
            break;
        }
        if (request->DownloadedBytes() > bytes) {
            bytes = request->DownloadedBytes();
            lastProgress = engine::Time::RealNow();
        } else if (engine::Time::RealNow() - lastProgress > timeout) {
            request->Abort();
            break;
        }
        co_await engine::NextFrame();
    }
}

void NetworkDownloaderCore::Report(const std::string& event, const std::string& error,
                                   const std::string& url) const {
    engine::log::Error("Download error: {} for URL {}", error, url);
    if (_options.LogAnalytic) SendErrorEvent(ErrorEventType::Error, event + error);
}

}  // namespace config
