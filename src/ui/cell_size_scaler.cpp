#include "ui/cell_size_scaler.h"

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

}  // namespace ui
