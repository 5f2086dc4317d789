#pragma once

#include "ui/widgets.h"

namespace economy {

/// Shows whether the player is free of ads and for how long, and leads into the shop. While ad-free time is
/// not offered, the view is hidden and takes no room.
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
