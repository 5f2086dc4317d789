#pragma once

#include "engine/node.h"

namespace core {

class MaskableTutor;

/// Shows the switch of the double game mode once, until the player has used it.
class DoubleGameModeTutor : public engine::Component {
  public:
    /// Does nothing when the mode is not offered, is already on or was used before.
    static void TryStart(engine::Node& parent, engine::Node& button);
    explicit DoubleGameModeTutor(engine::Node& button) : _clickTarget(button) {}

  protected:
    void OnCreated() override;

  private:
    engine::Routine Show();
    engine::Ref<engine::Node> _clickTarget;
    engine::Ref<MaskableTutor> _maskableTutor;
};

}  // namespace core
