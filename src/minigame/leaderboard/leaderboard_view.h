#pragma once

#include "minigame/leaderboard/leaderboard_player_view.h"
#include "minigame/score.h"
#include "ui/window_pop_up.h"

namespace minigame {

/// The best fruit-drop scores: the first three places, and the player among those nearby. The table loads at
/// Initialize, before the player opens it, and is reused for a moment. When the stored best score and that of
/// the table differ, the better one is taken over in both.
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
    void Load();
    void FetchLeaderboard();
    void UpdatePlayerScore();
    void UpdatePlayerViews();

    std::vector<engine::Ref<LeaderboardPlayerView>> _views;
    engine::Ref<engine::Label> _loadingText;
    engine::Ref<engine::Node> _loadingViews, _leaderboardViews, _gap;
    engine::Ref<engine::Node> _isPlayerLastViews;  ///< Says that the list goes on.
    std::optional<LeaderboardDataProvider> _leaderboardDataProvider;
    std::string _mainUserId;
    ScoreWrapper* _score = nullptr;
    int _sentScore = 0;
    double _reusedUntil = 0;  ///< Real time.
};

}  // namespace minigame
