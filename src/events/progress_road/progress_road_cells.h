#pragma once

#include <vector>

#include "engine/math.h"

/// Where a stage's books stand. Positions are fractions of the road's room, from its lower left corner; some
/// lie a little outside.
namespace events::ProgressRoadCellPositioner {

constexpr float BaseCellWidth = 369;

std::vector<engine::Vec2> GetNormalizedPositions(int count);
/// More books are smaller.
float GetTargetCellWidth(int count);
inline float GetCellScale(int count) {
    return GetTargetCellWidth(count) / BaseCellWidth;
}

/// The road itself, as points close to each other: it runs to and fro through all places and turns at the
/// edges of the room.
struct Road {
    std::vector<engine::Vec2> Points;
    std::vector<size_t> Stops;  ///< The point at which it reaches each place.
};
Road LayRoad(const std::vector<engine::Vec2>& places, float left, float right);

}  // namespace events::ProgressRoadCellPositioner
