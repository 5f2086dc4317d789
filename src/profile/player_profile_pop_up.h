#pragma once

#include "engine/text_field.h"
#include "profile/nickname_validator.h"
#include "profile/player_skin_selector_view.h"
#include "ui/window_pop_up.h"

namespace profile {

/// Shows players their level and lets them choose their name and looks.
class PlayerProfilePopUp : public ui::WindowPopUp {
  public:
    PlayerProfilePopUp();
    void Build() override;
    using PopUp::ShowPopUp;
    using Sprites = std::vector<engine::Sprite>;
    void ShowPopUp(IPlayerProfileEditor& editor, const Sprites& availableIcons,
                   const Sprites& availableBackgrounds);

  private:
    void BuildIdentity();
    void BuildRoad();
    void Refresh();
    /// Shows the few levels around the present one.
    void RefreshRoad(const PlayerRewardRoadProgressData& progress);
    void CheckName(const std::string& typed);

    IPlayerProfileEditor* _editor = nullptr;
    engine::Ref<PlayerProfileVisualiser> _playerProfileVisualiser;
    engine::Ref<engine::TextField> _nameInput;
    NicknameValidator _nameRules;
    engine::Ref<engine::Label> _id, _level, _nextLevel;
    engine::Ref<ui::ProgressBar> _progressBar;
    engine::Ref<engine::Node> _cells;
    engine::Ref<PlayerSkinSelectorView> _iconsSelector, _backgroundsSelector;
    int _shownLevel = -1;  ///< The level for which the rewards were built.
};

/// Tells where stars come from.
class ProfileInfoPopUp : public ui::WindowPopUp {
  public:
    void Build() override;
};

}  // namespace profile
