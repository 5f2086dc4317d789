#pragma once

#include "economy/currency/energy_service.h"
#include "ui/widgets.h"

namespace economy {

/// Offers more of an energy. The button can be tapped only while some energy is missing. A button without
/// contents is hidden while none is missing.
class OpenNotEnoughEnergyPopUpButton : public ui::ScaleButton {
  public:
    explicit OpenNotEnoughEnergyPopUpButton(EnergyType energyType);
    void UpdateView(EnergyType energyType);

  protected:
    void OnCreated() override;

  private:
    EnergyType _energyType;
};

}  // namespace economy
