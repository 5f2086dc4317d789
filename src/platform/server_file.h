#pragma once

#include <memory>
#include <string>

#include "engine/http.h"

namespace platform {

/// A file from a server that is either an http(s) address or, for trying things out, a folder of this
/// machine.
std::shared_ptr<engine::HttpRequest> RequestFile(const std::string& url, engine::HttpOptions options = {});

}  // namespace platform
