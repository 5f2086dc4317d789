#pragma once

#include "ui/widgets.h"

namespace ui {

/// A thin handle beside a scrolling column. It shows which part of the column is in sight.
class ScrollBar : public engine::Component {
  public:
    explicit ScrollBar(engine::Scroll& scroll) : _scroll(scroll) {}

  protected:
    void OnCreated() override;
    void OnEnabled() override { Follow(); }
    void OnResized() override { Follow(); }

  private:
    void Follow();
    engine::Ref<engine::Scroll> _scroll;
    engine::Ref<Node> _handle;
};
ScrollBar& AddScrollBar(Node& parent, const Placement& placement, engine::Scroll& scroll);

}  // namespace ui
