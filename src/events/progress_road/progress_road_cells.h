#pragma once

#include <vector>

#include "engine/math.h"

/// Works out the places of a stage's books. Positions are fractions of the road's area, from its lower left
/// corner; some lie a little outside.
namespace events::ProgressRoadCellPositioner {

constexpr float BaseCellWidth = 369;

std::vector<engine::Vec2> GetNormalizedPositions(int count);
/// The more books, the smaller the cells.
float GetTargetCellWidth(int count);
inline float GetCellScale(int count) {
    return GetTargetCellWidth(count) / BaseCellWidth;
}

/// The road itself, as points close to each other. It runs through all places and turns at the edges of the
/// area.
struct Road {
    std::vector<engine::Vec2> Points;
    std::vector<size_t> Stops;  ///< For each place the number of its point.
};
Road LayRoad(const std::vector<engine::Vec2>& places, float left, float right);

}  // namespace events::ProgressRoadCellPositioner
