#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/node.h"

/// Helps developers to arrange the books of a stage by hand: turns their places into code for the tables of
/// fixed places.
namespace events::ProgressRoadCellPositioner {

/// The places in the order of the list, as fractions of the parent's rectangle from its lower left corner.
std::vector<engine::Vec2> CalculateNormalizedPositions(const std::vector<engine::Node*>& cells,
                                                       const engine::Node& parent);
/// The same for the parent's children, in the order of the numbers in their names. Names without a number
/// come first.
std::vector<engine::Vec2> CalculateNormalizedPositionsFromHierarchy(const engine::Node& parent);
/// The first number in a name, or -1.
int ExtractIndex(std::string_view name);
/// Code to paste into a table.
std::string FormatPositionsAsCode(const std::vector<engine::Vec2>& positions, int count);

}  // namespace events::ProgressRoadCellPositioner
