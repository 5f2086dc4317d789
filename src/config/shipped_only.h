#pragma once

namespace config {

/// Set after a start that failed: for this visit the game uses only the shipped settings and documents, which
/// are known to work. What is stored from a server stays for the next visit.
inline bool UseShippedOnly = false;

}  // namespace config
