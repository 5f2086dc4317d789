#pragma once

#include <memory>
#include <string>

#include "engine/http.h"

namespace platform {

/// The address of the files on the game's own server, with a closing slash. For trying things out it can be a
/// folder of this machine. Empty until platform.json names one: {"Server": {"Address": "http://…"}}.
std::string ServerAddress();

/// Requests a file from a web server or a folder. Fails at once for any other address.
std::shared_ptr<engine::HttpRequest> RequestFile(const std::string& url, engine::HttpOptions options = {});

}  // namespace platform
