#pragma once

#include <deque>

#include "minigame/leaderboard/leaderboard_player_view.h"
#include "platform/leaderboards.h"
#include "ui/window_pop_up.h"

namespace minigame {

/// Stands in for the platform's own leaderboard screen. It lists everybody who ever played, page by page in
/// both directions from the player's place, with a handful of rows however long the list is.
class LocalLeaderboardScreen : public ui::WindowPopUp {
  public:
    LocalLeaderboardScreen() : WindowPopUp(frame::PopUpAutoHideBannerAndCurrency) {}
    void Build() override;
    using PopUp::ShowPopUp;
    void ShowPopUp(platform::ILeaderboards& leaderboards, const std::string& board);

  private:
    void ShowRow(ui::ILayoutItem& item);
    void LoadMore();
    /// Calls back with the page's rows and names.
    void Take(const platform::ILeaderboards::Page& page,
              std::function<void(LeaderboardDataProvider::Rows)> done);

    engine::Ref<engine::Scroll> _scroll;
    engine::Ref<ui::RecyclingLayout> _layout;
    std::vector<ui::ILayoutItem*> _items;
    platform::ILeaderboards* _leaderboards = nullptr;
    std::string _board;
    std::deque<LeaderboardPlayerViewData> _rows;
    bool _isLoading = false, _isComplete = false;
};

/// Makes this the screen of the local leaderboards.
void SetUpLeaderboardScreen();

}  // namespace minigame
