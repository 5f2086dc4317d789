/*
 * Gives files from a web server and files from a local folder the same request interface. An
 * address with "://" goes to the engine's HTTP client. Anything else is read from disk while the
 * request is being constructed, so it has already succeeded or failed when the caller receives it.
 */
#include "platform/server_file.h"

#include <fstream>
#include <iterator>

#include "platform/settings.h"

namespace platform {

namespace {

struct ServerSettings {
    std::string Address;
    RECORD(Address)
};

/// A file that is read at once. A missing one gives the same answer as a server without it.
class FolderFile : public engine::HttpRequest {
  public:
    explicit FolderFile(const std::string& path) {
        std::ifstream stream;
        // Only a path from the root is opened. With no server set, a caller that puts
        // ServerAddress() before a file name passes a bare name, which ends here as 404.
        if (path.starts_with('/')) stream.open(path, std::ios::binary);
        if (!stream.is_open()) {
            _status = 404;
            _error = path.starts_with('/') ? "no such file" : "no server is set";
            return;
        }
        _body.assign(std::istreambuf_iterator<char>(stream), {});
    }
    engine::HttpResult Result() const override {
        return _status == 200 ? engine::HttpResult::Success : engine::HttpResult::ProtocolError;
    }
    int Status() const override { return _status; }
    uint64_t DownloadedBytes() const override { return _body.size(); }
    float Progress() const override { return 1; }
    const std::string& Body() const override { return _body; }
    const std::map<std::string, std::string>& Headers() const override { return _headers; }
    const std::string& Error() const override { return _error; }
    void Abort() override {}

  private:
    int _status = 200;
    std::string _body, _error;
    std::map<std::string, std::string> _headers;
};

}  // namespace

std::string ServerAddress() {
    std::string server = Settings<ServerSettings>("Server").Address;
    // An empty address must stay empty: as "/" it would turn a file name into a path from the root
    // of the disk, and RequestFile would try to open it.
    return server.empty() || server.ends_with('/') ? server : server + "/";
}

std::shared_ptr<engine::HttpRequest> RequestFile(const std::string& url, engine::HttpOptions options) {
    if (url.find("://") != std::string::npos) return engine::HttpGet(url, std::move(options));
    return std::make_shared<FolderFile>(url);
}

}  // namespace platform
