#pragma once

#include "live/battle_pass.h"
#include "ui/widgets.h"

namespace live {

/// One reward of the pass. Its look tells whether it can be collected, is locked or was taken.
class BattlePassCell : public engine::Component {
  public:
    static BattlePassCell& Create(engine::Node& parent, engine::Vec2 position, const std::string& cellId,
                                  const economy::IAPPayout& payout);
    engine::Signal<BattlePassCell&> CollectButtonClicked;
    void UpdateView(BattlePassCellState state);
    const std::string& CellId() const { return _cellId; }
    BattlePassCellState State() const { return _state; }
    void SetIcon(engine::Sprite background);

  private:
    std::string _cellId;
    BattlePassCellState _state = BattlePassCellState::Default;
    engine::Ref<engine::Panel> _panel;
    engine::Ref<engine::Picture> _background;
    engine::Ref<engine::Node> _payout, _glow, _collect, _lock, _check;
};

}  // namespace live
