#pragma once

#include <cstdint>

/// The groups of a board's bodies, for collisions and queries.
namespace board::Groups {

inline constexpr uint16_t Stickers = 1, Walls = 2, Blockers = 4;

}  // namespace board::Groups
