#include "ui/cell_size_scaler.h"

#include <glm/geometric.hpp>

namespace ui {

void CellSizeScalerGridLayoutGroup::Scale() {
    auto& grid = *GetNode().Get<engine::Layout>();
    engine::Layout::Options options = grid.GetOptions();
    if (options.columns <= 1) options.columns = DEFAULT_COLUMN_COUNT;
    float room = GetNode().Rect().Size().x - 2 * options.padding;
    float side = (room - options.spacing * float(options.columns - 1)) / float(options.columns);
    options.cell = engine::Vec2(side);
    grid.SetOptions(options);
}

void GridSizeFetcherInPercent::Calculate() {
    auto& grid = *GetNode().Get<engine::Layout>();
    engine::Layout::Options options = grid.GetOptions();
    if (!_startCellSize) _startCellSize = options.cell;
    const float diagonal = glm::length(*_startCellSize);
    const engine::Vec2 shape = diagonal > 1e-5f ? *_startCellSize / diagonal : engine::Vec2(0);
    options.cell = shape * _sizeTarget->Rect().Size() * _fetchPercent;
    grid.SetOptions(options);
}

}  // namespace ui
