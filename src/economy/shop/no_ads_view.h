#pragma once

#include "ui/widgets.h"

namespace economy {

/// Tells whether the player is free of ads and for how long, and leads into the shop. There is nothing to be
/// seen, and no room taken, while time without ads is not offered.
class NoAdsView : public engine::Component {
  public:
    static NoAdsView& Build(engine::Node& parent, engine::Vec2 size);

  protected:
    void OnEnabled() override;
    void OnFrame() override;

  private:
    void UpdateView();
    void Buy();
    engine::Ref<engine::Node> _deactivateTarget;
    engine::Ref<engine::Picture> _icon;
    engine::Ref<engine::Label> _remainingTime;
};

}  // namespace economy
