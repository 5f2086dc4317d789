#pragma once

#include <functional>
#include <vector>

#include "economy/currency/currency_storage.h"
#include "minigame/fruit_event_progress.h"
#include "minigame/fruit_settings.h"
#include "ui/widgets.h"

namespace minigame {

class BuyBoosterPopUp;

/// The row of all stages, each with the stars it pays. Stages that the player has not seen yet are shadows.
class ProgressLine : public engine::Component {
  public:
    static ProgressLine& Create(engine::Node& parent, const engine::Placement& placement,
                                const StarsRewardsSettings& stars, const std::vector<engine::Sprite>& icons,
                                FallStickersEventRepository repository);
    explicit ProgressLine(FallStickersEventRepository repository) : _repository(std::move(repository)) {}
    void UpdateVisibility();

  private:
    struct Item {
        engine::Ref<engine::Picture> icon;
        engine::Ref<engine::Node> stars;
        bool isOpened = false;
    };
    FallStickersEventRepository _repository;
    std::vector<Item> _items;
};

/// On a booster's button: how many the player has, or a plus when there are none.
class BoosterCounter : public engine::Component {
  public:
    explicit BoosterCounter(economy::CurrencyType type);

  protected:
    void OnCreated() override;

  private:
    void Refresh();
    economy::CurrencyRepository& _repository;
    engine::Ref<engine::Panel> _badge;
    engine::Ref<engine::Label> _count;
};

/// Everything around the box; its name notwithstanding it is no pop-up. It has the scores and the row of
/// stages above the box, and the two boosters below. A player without a booster is offered some. A booster is
/// only taken once it has done something.
class FallEventGamePopUp : public engine::Component {
  public:
    struct Options {
        StarsRewardsSettings Stars;
        std::vector<engine::Sprite> Icons;  ///< One for each stage.
        FallStickersEventRepository Repository;
        /// Whether a booster has anything to do now. If not, it tells the player.
        std::function<bool()> IsCanActivateBooster;
        std::function<void()> ShowLeaderboard;
    };
    static FallEventGamePopUp& Create(engine::Node& canvas, engine::Node& bottomRow,
                                      BuyBoosterPopUp& buyBooster, Options options);
    FallEventGamePopUp(BuyBoosterPopUp& buyBooster, std::function<bool()> isCanActivateBooster)
        : _buyBooster(buyBooster), _isCanActivateBooster(std::move(isCanActivateBooster)) {}

    /// The part of the canvas that it takes at the top.
    static constexpr float Height = 388;

    engine::Signal<> OnDestroyBooster, OnShuffleBooster;

    void UpdateScores(int current, int max);
    void UpdateProgressLine() { _progressLine->UpdateVisibility(); }
    /// Where earned stars fly to.
    engine::Node& StarsTarget() const { return *_star; }

  private:
    void AddBooster(engine::Node& row, bool isLeft, economy::CurrencyType type, engine::Signal<>& start);
    void UseBooster(economy::CurrencyType type, engine::Signal<>& start);
    BuyBoosterPopUp& _buyBooster;
    std::function<bool()> _isCanActivateBooster;
    engine::Ref<ProgressLine> _progressLine;
    engine::Ref<engine::Node> _star;
    engine::Ref<engine::Label> _currentScore, _maxScore;
};

}  // namespace minigame
