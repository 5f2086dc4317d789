#pragma once

namespace config {

/// For a start after one that failed: no settings or documents from outside are used, and those that were
/// kept are forgotten. The shipped ones are known to work.
inline bool UseShippedOnly = false;

}  // namespace config
