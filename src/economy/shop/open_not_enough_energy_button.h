#pragma once

#include "economy/currency/energy_service.h"
#include "ui/widgets.h"

namespace economy {

/// Offers more of an energy. It can be tapped only while some is missing; without anything on it, it is
/// hidden for as long.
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
