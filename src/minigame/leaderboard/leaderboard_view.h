#pragma once

#include "minigame/leaderboard/leaderboard_player_view.h"
#include "minigame/score.h"
#include "ui/window_pop_up.h"

namespace minigame {

/// The best fruit-drop scores: the first three places, and the player among those nearby. It loads at
/// Initialize, before it is ever seen, and keeps a loaded table for a moment. Of the player's best score here
/// and on the board the better one holds in both places.
class LeaderboardView : public ui::WindowPopUp {
  public:
    LeaderboardView() : WindowPopUp(frame::PopUpShowCurrencyAndHideBanner) {}
    void Build() override;
    /// The score must live as long as the pop-up is used.
    void Initialize(ScoreWrapper& score);
    void ShowPopUp() override;
    void TryFetchData();
    /// For testers.
    void UpdateScoreInternal(int value);

  private:
    void FetchLeaderboard();
    void UpdatePlayerScore();
    void UpdatePlayerViews();

    std::vector<engine::Ref<LeaderboardPlayerView>> _views;
    engine::Ref<engine::Node> _loadingViews, _leaderboardViews, _gap;
    std::optional<LeaderboardDataProvider> _leaderboardDataProvider;
    std::string _mainUserId;
    ScoreWrapper* _score = nullptr;
    double _reusedUntil = 0;  ///< Real time.
};

}  // namespace minigame
