#pragma once

#include "engine/node.h"

namespace economy {
class NotEnoughEnergyPopUp;
}

namespace core {

class TutorFingerAnimator;

/// Shows newcomers how to use the not-enough-energy pop-up: a finger taps on the first button that can be
/// used, until they have received energy there three times.
class BuyEnergyTutor : public engine::Component {
  public:
    /// The lesson lives as long as the parent.
    static BuyEnergyTutor& Create(engine::Node& parent, economy::NotEnoughEnergyPopUp& notEnoughEnergyPopUp);
    static bool CanStartByEnergyTutor();

  private:
    void RefreshHint();
    engine::Ref<economy::NotEnoughEnergyPopUp> _notEnoughEnergyPopUp;
    engine::Ref<TutorFingerAnimator> _clickFingerNotEnoughPopUp;
};

}  // namespace core
