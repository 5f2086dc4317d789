#pragma once

#include "engine/node.h"

namespace ui {

/// Something that can be made invisible for a while without being switched off.
class ICanvasGroupHolder {
  public:
    virtual ~ICanvasGroupHolder() = default;
    virtual engine::Node& Group() const = 0;
    virtual void ShowGroup() {
        Group().SetAlpha(1);
        Group().SetInteractable(true);
    }
    virtual void HideGroup() {
        Group().SetAlpha(0);
        Group().SetInteractable(false);
    }
};

}  // namespace ui
