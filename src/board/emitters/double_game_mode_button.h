#pragma once

#include "engine/tween.h"
#include "ui/widgets.h"

namespace board {

/// The player's switch of the double game mode. After each switch a sign over the board tells the new mode.
/// Players without the mode don't see the switch.
class EmitDoubleSwitchGameModeButton : public engine::Component {
  public:
    static EmitDoubleSwitchGameModeButton& Create(engine::Node& parent, const engine::Placement& placement,
                                                  engine::Node& canvas);

  private:
    void SwitchGameMode();
    void ShowMode();
    void ShowSign();
    engine::Ref<engine::Node> _onView, _offView, _sign;
    engine::Ref<engine::Label> _signText;
    engine::TweenHandle _fadeTween;
};

}  // namespace board
