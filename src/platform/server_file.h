#pragma once

#include <memory>
#include <string>

#include "engine/http.h"

namespace platform {

/// Where the game's own server keeps its files, with a closing slash: a web address or, for trying things
/// out, a folder of this machine. Empty without a server, which is how it is until platform.json has
/// {"Server": {"Address": "http://…"}}.
std::string ServerAddress();

/// A file from a web server, or from such a folder. Fails at once for an address that names neither.
std::shared_ptr<engine::HttpRequest> RequestFile(const std::string& url, engine::HttpOptions options = {});

}  // namespace platform
