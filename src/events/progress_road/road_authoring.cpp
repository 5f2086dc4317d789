#include "events/progress_road/road_authoring.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

namespace events::ProgressRoadCellPositioner {

using engine::Node;
using engine::Vec2;

std::vector<Vec2> CalculateNormalizedPositions(const std::vector<Node*>& cells, const Node& parent) {
    const engine::Box room = parent.Rect();
    std::vector<Vec2> positions;
    for (const Node* cell : cells) {
        const Vec2 place = parent.ToLocal(cell->WorldPosition()) - room.min, size = room.Size();
        positions.emplace_back(size.x > 0 ? place.x / size.x : 0.5f, size.y > 0 ? place.y / size.y : 0.5f);
    }
    return positions;
}

std::vector<Vec2> CalculateNormalizedPositionsFromHierarchy(const Node& parent) {
    std::vector<Node*> cells;
    for (size_t i = 0; i < parent.ChildCount(); ++i) cells.push_back(&parent.Child(i));
    std::ranges::stable_sort(cells, {}, [](const Node* cell) { return ExtractIndex(cell->Name()); });
    return CalculateNormalizedPositions(cells, parent);
}

int ExtractIndex(std::string_view name) {
    int index = -1;
    const size_t digits = std::min(name.find_first_of("0123456789"), name.size());
    std::from_chars(name.data() + digits, name.data() + name.size(), index);
    return index;
}

std::string FormatPositionsAsCode(const std::vector<Vec2>& positions, int count) {
    std::string code = fmt::format("// {} books\n", count);
    for (const Vec2& position : positions)
        code += fmt::format("{{{:.4f}f, {:.4f}f}},\n", position.x, position.y);
    return code;
}

}  // namespace events::ProgressRoadCellPositioner
