#pragma once

#include <string>
#include <vector>

namespace core {

/// Ends a scene with books, once its own state is stored: shows the loading screen and frees the books'
/// pictures and records.
void LeaveBooks(const std::vector<std::string>& stickerBookIds);

}  // namespace core
