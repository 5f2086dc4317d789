#pragma once

#include "ui/widgets.h"

namespace economy {

/// The button into the shop. Newcomers don't see it: it is switched off until they have finished a book or
/// two. An exclamation mark tells of a free pack that has waited for a day.
class OpenShopPopUpButton : public ui::ScaleButton {
  public:
    OpenShopPopUpButton();
    static OpenShopPopUpButton& Create(engine::Node& parent, const engine::Placement& placement);

  protected:
    void OnEnabled() override;
    void OnDisabled() override;

  private:
    void AvailableStatus();
    engine::Ref<engine::Node> _trigger;
    engine::Connection _shopClosed;
};

}  // namespace economy
