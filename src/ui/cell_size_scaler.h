#pragma once

#include <optional>

#include "engine/layout.h"

namespace ui {

/// Keeps the cells of the grid on the same node square and as large as the width allows. The width must not
/// depend on the cells, so a grid that fits its content needs anchors that set its width.
class CellSizeScalerGridLayoutGroup : public engine::Component {
  protected:
    void OnEnabled() override { Scale(); }
    void OnResized() override { Scale(); }

  private:
    static constexpr int DEFAULT_COLUMN_COUNT = 3;
    void Scale();
};

/// Sizes the cells of the grid on the same node by another node. The cells keep their shape, and their
/// diagonal becomes that factor of the other node's size.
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
