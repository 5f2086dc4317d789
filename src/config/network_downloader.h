#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/http.h"
#include "engine/routine.h"
#include "frame/saved.h"

namespace config {

/// Downloads one file from a list of interchangeable servers: after a failure it waits a little and asks the
/// next one, a fixed number of times. The server that is used is remembered, so that the next download starts
/// where the last one worked. A small value: a running download keeps a copy of its own.
class NetworkDownloaderCore {
  public:
    struct Options {
        /// Web addresses, to which the file's name is appended. None: the game's own server.
        std::vector<std::string> DownloadLinks;
        int MaxDownloadTries = 3;       ///< After the first attempt.
        bool IsTimeoutEnabled = false;  ///< Give up a request that receives nothing for `Timeout` seconds.
        float Timeout = 0;
        float DelayBetweenServers = 0.5f;
        bool LogAnalytic = false;  ///< Errors are reported, not only logged.
        uint64_t MostBytes = 256u << 20;
        double Deadline = 0;  ///< In real seconds since start: downloads then end. 0: none.
    };
    using Request = std::shared_ptr<engine::HttpRequest>;
    /// Called exactly once, with the finished request, or with null when every attempt failed.
    using Complete = std::function<void(Request request)>;
    /// Tells what is wrong with what has arrived, now or later; an empty text: nothing.
    using Check = std::function<void(Request request, std::function<void(const std::string& fault)> answer)>;

    /// `prefsKey` is the preference that remembers the present server's number.
    NetworkDownloaderCore(const std::string& prefsKey, Options options);

    std::string GetCurrentBaseUrl() const;
    std::string GetCurrentUrl(const std::string& fileName) const { return GetCurrentBaseUrl() + fileName; }
    void SwitchServer() const;
    void SetDeadline(double realSeconds) { _options.Deadline = realSeconds; }
    /// Error texts begin with `logName`. What the check refuses is a failed attempt.
    engine::Routine Download(std::string logName, std::string fileName, Complete onComplete,
                             Check check = {}) const;

  private:
    static engine::Routine Run(NetworkDownloaderCore self, std::string logName, std::string fileName,
                               Complete onComplete, Check check);
    static engine::Routine WaitFor(Request request, float timeout, double deadline);
    bool IsTooLate() const;
    void Report(const std::string& event, const std::string& error, const std::string& url) const;

    frame::SavedIntWrapper _currentServerIndex;
    Options _options;
};

}  // namespace config
