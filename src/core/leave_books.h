#pragma once

#include <string>
#include <vector>

namespace core {

/// What every scene played with books ends with, once its own state is stored: the loading screen covers it,
/// and the books' pictures and records leave the memory.
void LeaveBooks(const std::vector<std::string>& stickerBookIds);

}  // namespace core
