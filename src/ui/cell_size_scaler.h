#pragma once

#include <optional>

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

/// Sizes the cells of the grid beside it by another node, keeping the shape that they began with: their
/// diagonal becomes that factor of the node's size.
class GridSizeFetcherInPercent : public engine::Component {
  public:
    explicit GridSizeFetcherInPercent(engine::Node& sizeTarget, float fetchPercent = 33)
        : _sizeTarget(sizeTarget), _fetchPercent(fetchPercent) {}

  protected:
    void OnEnabled() override { Calculate(); }

  private:
    void Calculate();
    engine::Ref<engine::Node> _sizeTarget;
    float _fetchPercent;
    std::optional<engine::Vec2> _startCellSize;
};

}  // namespace ui
