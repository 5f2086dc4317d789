#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>

namespace engine {

enum class HttpResult { InProgress, Success, ConnectionError, ProtocolError, Aborted };

/// One download, polled by the engine once a frame; nothing blocks and there are no threads. Dropping the
/// last pointer aborts it.
class HttpRequest {
  public:
    virtual ~HttpRequest() = default;
    virtual HttpResult Result() const = 0;
    bool IsDone() const { return Result() != HttpResult::InProgress; }
    bool IsSuccess() const { return Result() == HttpResult::Success; }
    /// The HTTP status, 0 before an answer.
    virtual int Status() const = 0;
    virtual uint64_t DownloadedBytes() const = 0;
    /// 0 to 1; 0 while the size is unknown.
    virtual float Progress() const = 0;
    virtual const std::string& Body() const = 0;
    /// Names in lower case.
    virtual const std::map<std::string, std::string>& Headers() const = 0;
    virtual const std::string& Error() const = 0;
    virtual void Abort() = 0;
};

struct HttpOptions {
    float timeoutSeconds = 0;  ///< 0: none.
    bool headOnly = false;
    std::map<std::string, std::string> headers;
    uint64_t maxBytes = 256u << 20;
};

/// Takes only http and https addresses; any other fails at once. After a ProtocolError the answer's body can
/// still be read.
std::shared_ptr<HttpRequest> HttpGet(const std::string& url, HttpOptions options = {});
/// Moves every running download on; the engine's loop calls it.
void PollHttp();

}  // namespace engine
