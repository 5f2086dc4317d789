#pragma once

#include <functional>
#include <vector>

#include "engine/sprite.h"
#include "profile/player_profile_views.h"

namespace profile {

/// A grid of faces or frames of which one is chosen.
class PlayerSkinSelectorView : public engine::Component {
  public:
    using Selected = std::function<void(const engine::Sprite&)>;
    static PlayerSkinSelectorView& Create(engine::Node& parent, const engine::Placement& placement,
                                          bool setFrame);
    /// Fills itself at the first call only.
    void Initialize(const std::vector<engine::Sprite>& skins, const engine::Sprite& selected,
                    Selected onSelected);

  private:
    void Select(size_t index);
    bool _setFrame = false;
    std::vector<engine::Sprite> _skins;
    std::vector<engine::Ref<engine::Node>> _selectedViews;
    Selected _onSelected;
};

}  // namespace profile
