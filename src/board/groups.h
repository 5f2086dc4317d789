#pragma once

#include <cstdint>

/// What the bodies of a board are to each other and to queries.
namespace board::Groups {

inline constexpr uint16_t Stickers = 1, Walls = 2, Blockers = 4;

}  // namespace board::Groups
