#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/node.h"

/// Helps a developer who arranges the books of a stage by hand: reads their places back in the form of the
/// tables of fixed places.
namespace events::ProgressRoadCellPositioner {

/// In the order of the list, as fractions of the parent's rectangle from its lower left corner.
std::vector<engine::Vec2> CalculateNormalizedPositions(const std::vector<engine::Node*>& cells,
                                                       const engine::Node& parent);
/// The parent's own children, by the numbers in their names; those without one come first.
std::vector<engine::Vec2> CalculateNormalizedPositionsFromHierarchy(const engine::Node& parent);
/// The first number in a name, or -1.
int ExtractIndex(std::string_view name);
/// To be pasted into a table.
std::string FormatPositionsAsCode(const std::vector<engine::Vec2>& positions, int count);

}  // namespace events::ProgressRoadCellPositioner
