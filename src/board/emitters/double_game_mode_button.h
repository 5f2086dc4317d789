#pragma once

#include "engine/tween.h"
#include "ui/widgets.h"

namespace board {

/// The player's switch of the double game mode. A sign over the board tells what it was switched to; it is
/// not there where the mode is not offered.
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
