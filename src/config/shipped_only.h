#pragma once

namespace config {

/// Set after a start that failed: the game then uses only the shipped settings and documents, which are known
/// to work, and forgets stored ones from outside.
inline bool UseShippedOnly = false;

}  // namespace config
