#include "engine/http.h"

#include <curl/curl.h>
#include <fmt/core.h>

#include <algorithm>
#include <cctype>
#include <chrono>
#include <string_view>
#include <utility>

#include "engine/utf8.h"

namespace engine {

namespace {

/// All running downloads. They live as long as the process, since other static objects may hold requests.
CURLM* Downloads() {
    static CURLM* downloads = [] {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        return curl_multi_init();
    }();
    return downloads;
}

/// For how long downloads were polled. Time in another app doesn't count: what comes then is read afterwards.
double polledSeconds = 0;

bool IsWebAddress(const std::string& url) {
    return curl_strnequal(url.c_str(), "http://", 7) || curl_strnequal(url.c_str(), "https://", 8);
}

class CurlRequest final : public HttpRequest {
  public:
    CurlRequest(const std::string& url, const HttpOptions& options) : _maxBytes(options.maxBytes) {
        if (!IsWebAddress(url)) {
            End(HttpResult::ConnectionError, "only http and https addresses are allowed");
            return;
        }
        CURLM* downloads = Downloads();
        _handle = curl_easy_init();
        auto set = [&](CURLoption option, auto value) { curl_easy_setopt(_handle, option, value); };
        set(CURLOPT_URL, url.c_str());
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, 10L);
        set(CURLOPT_NOSIGNAL, 1L);
        if (options.timeoutSeconds > 0) {
            _deadline = polledSeconds + options.timeoutSeconds;
            set(CURLOPT_NOPROGRESS, 0L);
            set(CURLOPT_XFERINFODATA, this);
            set(CURLOPT_XFERINFOFUNCTION, &CheckTime);
        }
        set(CURLOPT_NOBODY, options.headOnly ? 1L : 0L);
        set(CURLOPT_ERRORBUFFER, _errorText);
        set(CURLOPT_PRIVATE, this);
        set(CURLOPT_WRITEDATA, this);
        set(CURLOPT_WRITEFUNCTION, &Receive);
        set(CURLOPT_HEADERDATA, this);
        set(CURLOPT_HEADERFUNCTION, &ReceiveHeader);
        for (const auto& [name, value] : options.headers) {
            // A line break would add further headers.
            std::string line = name + ": " + value;
            std::erase_if(line, [](char c) { return c == '\r' || c == '\n'; });
            _sentHeaders = curl_slist_append(_sentHeaders, line.c_str());
        }
        set(CURLOPT_HTTPHEADER, _sentHeaders);
        curl_multi_add_handle(downloads, _handle);
    }
    ~CurlRequest() override { Release(); }

    HttpResult Result() const override { return _result; }
    int Status() const override { return _status; }
    uint64_t DownloadedBytes() const override { return _body.size(); }
    float Progress() const override {
        if (_result == HttpResult::Success) return 1;
        return _expected > 0 ? std::min(1.0f, float(double(_body.size()) / double(_expected))) : 0;
    }
    const std::string& Body() const override { return _body; }
    const std::map<std::string, std::string>& Headers() const override { return _headers; }
    const std::string& Error() const override { return _error; }

    void Abort() override {
        if (!IsDone()) End(HttpResult::Aborted, "aborted");
    }

    void Finished(CURLcode code) {
        if (!_error.empty())
            End(HttpResult::ConnectionError, _error);
        else if (code != CURLE_OK)
            End(HttpResult::ConnectionError, _errorText[0] ? _errorText : curl_easy_strerror(code));
        else if (_status >= 400)
            End(HttpResult::ProtocolError, fmt::format("HTTP status {}", _status));
        else
            End(HttpResult::Success, "");
    }

  private:
    static size_t Receive(char* data, size_t, size_t size, void* self) {
        auto& request = *static_cast<CurlRequest*>(self);
        if (request._body.size() + size > request._maxBytes) {
            request._error = fmt::format("more than {} bytes", request._maxBytes);
            return 0;
        }
        request._body.append(data, size);
        return size;
    }

    static int CheckTime(void* self, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
        auto& request = *static_cast<CurlRequest*>(self);
        const bool isLate = polledSeconds > request._deadline;
        if (isLate) request._error = "no answer in time";
        return isLate;
    }

    static size_t ReceiveHeader(char* data, size_t, size_t size, void* self) {
        auto& request = *static_cast<CurlRequest*>(self);
        std::string_view line(data, size);
        while (!line.empty() && std::isspace(static_cast<unsigned char>(line.back()))) line.remove_suffix(1);
        if (line.starts_with("HTTP/")) {
            // After a redirect only the last answer counts.
            request._headers.clear();
            request._expected = 0;
            long status = 0;
            curl_easy_getinfo(request._handle, CURLINFO_RESPONSE_CODE, &status);
            request._status = int(status);
            return size;
        }
        size_t colon = line.find(':');
        if (colon == line.npos) return size;
        const std::string name = Utf8::LowerCase(std::string(line.substr(0, colon)));
        line.remove_prefix(colon + 1);
        while (!line.empty() && std::isspace(static_cast<unsigned char>(line.front()))) line.remove_prefix(1);
        if (name == "content-length")
            request._expected = std::strtoull(std::string(line).c_str(), nullptr, 10);
        request._headers[name] = line;
        return size;
    }

    void End(HttpResult result, std::string error) {
        _result = result;
        _error = std::move(error);
        Release();
    }

    void Release() {
        if (!_handle) return;
        curl_multi_remove_handle(Downloads(), _handle);
        curl_easy_cleanup(std::exchange(_handle, nullptr));
        curl_slist_free_all(std::exchange(_sentHeaders, nullptr));
    }

    CURL* _handle = nullptr;
    curl_slist* _sentHeaders = nullptr;
    char _errorText[CURL_ERROR_SIZE] = {};
    HttpResult _result = HttpResult::InProgress;
    int _status = 0;
    double _deadline = 0;  ///< By polledSeconds.
    uint64_t _expected = 0, _maxBytes;
    std::string _body, _error;
    std::map<std::string, std::string> _headers;
};

}  // namespace

std::shared_ptr<HttpRequest> HttpGet(const std::string& url, HttpOptions options) {
    return std::make_shared<CurlRequest>(url, options);
}

void PollHttp() {
    using Clock = std::chrono::steady_clock;
    constexpr double LongestFrame = 0.1;
    static Clock::time_point last;
    const auto now = Clock::now();
    polledSeconds += std::min(std::chrono::duration<double>(now - last).count(), LongestFrame);
    last = now;
    int running = 0;
    curl_multi_perform(Downloads(), &running);
    int waiting = 0;
    while (CURLMsg* message = curl_multi_info_read(Downloads(), &waiting)) {
        if (message->msg != CURLMSG_DONE) continue;
        CurlRequest* request = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &request);
        request->Finished(message->data.result);
    }
}

}  // namespace engine
