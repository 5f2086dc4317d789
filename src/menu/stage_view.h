#pragma once

#include "content/catalogue/levels_configuration.h"
#include "engine/pool.h"
#include "menu/book_card.h"
#include "menu/menu_grid.h"

namespace menu {

/// One stage of the gallery: a title, the number of finished books, the reward for all of them, and the wall
/// of their pictures. The view is reused for other stages while the gallery scrolls, with cards from a pool.
class MenuGridContainerView : public engine::Component {
  public:
    enum class State { Closed, Opened, Complete };

    static MenuGridContainerView& Create(engine::Node& parent, float width);

    /// The player has tapped a reward that is not yet earned, shown at this node, to see its contents.
    engine::Signal<engine::Node&, const economy::IAPPayout&> RewardClicked;

    float CalculateTotalHeight(const MenuGrid& grid) const;
    /// The distance from the stage's upper edge to the middle of the cell.
    float CalculateCellCenterY(const MenuGrid& grid, int cellIndex) const;

    void SetupStage(int stageIndex, const content::LevelGroupInfo& group, const MenuGrid& grid,
                    const std::vector<std::string>& stickerBookIds, engine::ObjectPool<BookCard>& cells);
    void ReleaseCells(engine::ObjectPool<BookCard>& cells);

  private:
    void SetReward(const economy::IAPPayout& payout);
    float Scale(const MenuGrid& grid) const;

    ui::StateViews<State> _views;
    engine::Ref<engine::Label> _stageTitle;
    engine::Ref<ui::ProgressBar> _progressBar;
    engine::Ref<engine::Node> _cellsContainer, _rewardInfoButton;
    economy::IAPPayout _reward;
    std::vector<engine::Ref<BookCard>> _activeCells;
};

}  // namespace menu
