#pragma once

#include "engine/layout.h"

namespace ui {

/// Keeps the cells of the grid beside it square and as large as the width allows. That width must
/// not come from the cells: a grid that fits its content takes it from its anchors.
class CellSizeScalerGridLayoutGroup : public engine::Component {
  protected:
    void OnEnabled() override { Scale(); }
    void OnResized() override { Scale(); }

  private:
    static constexpr int DEFAULT_COLUMN_COUNT = 3;
    void Scale();
};

}  // namespace ui
