#pragma once

#include "engine/node.h"

namespace economy {
class NotEnoughEnergyPopUp;
}

namespace core {

class TutorFingerAnimator;

/// Shows newcomers how the not-enough-energy pop-up is used: a finger taps on its first button that does
/// something, until they have received energy there three times.
class BuyEnergyTutor : public engine::Component {
  public:
    /// For as long as the parent exists.
    static BuyEnergyTutor& Create(engine::Node& parent, economy::NotEnoughEnergyPopUp& notEnoughEnergyPopUp);
    static bool CanStartByEnergyTutor();

  private:
    void RefreshHint();
    engine::Ref<economy::NotEnoughEnergyPopUp> _notEnoughEnergyPopUp;
    engine::Ref<TutorFingerAnimator> _clickFingerNotEnoughPopUp;
};

}  // namespace core
