#pragma once

#include "minigame/leaderboard/leaderboard_data_provider.h"
#include "profile/player_profile_views.h"
#include "ui/recycling_layout.h"
#include "ui/widgets.h"

namespace minigame {

/// A player's row: place, face, name and score. The first three have a medal, and one's own row stands out.
class LeaderboardPlayerView : public engine::Component, public ui::ILayoutItem {
  public:
    static constexpr engine::Vec2 Size{840, 116};
    static LeaderboardPlayerView& Build(engine::Node& parent);

    void SetData(const LeaderboardPlayerViewData& data);
    engine::Node& RectTransform() const override { return GetNode(); }

  private:
    engine::Ref<engine::Panel> _ground;
    engine::Ref<engine::Picture> _medal;
    engine::Ref<profile::PlayerProfileVisualiser> _playerProfileVisualiser;
    engine::Ref<engine::Label> _place, _username, _score;
};

/// A face for players without one. They keep it while the game runs.
engine::Sprite GetLeaderboardIcon(const std::string& id);

}  // namespace minigame
