#include "economy/shop/open_not_enough_energy_button.h"

#include "economy/shop/not_enough_energy_pop_up.h"
#include "frame/popups/pop_up_service.h"

namespace economy {

OpenNotEnoughEnergyPopUpButton::OpenNotEnoughEnergyPopUpButton(EnergyType energyType)
    : ScaleButton([energyType] {
          frame::Service<frame::IPopUpService>().GetPopUp<NotEnoughEnergyPopUp>().ShowPopUp(energyType);
      }),
      _energyType(energyType) {}

void OpenNotEnoughEnergyPopUpButton::OnCreated() {
    ScaleButton::OnCreated();
    auto& energy = frame::Service<IEnergyService>();
    for (auto* changed :
         {&energy.EnergyIncreased, &energy.EnergyIncreasedByTimer, &energy.EnergyIncreasedAfterExit,
          &energy.EnergyDecreased, &energy.InfinityDurationIncreased})
        Keep(changed->Subscribe([this](EnergyType type) { UpdateView(type); }));
    UpdateView(_energyType);
}

void OpenNotEnoughEnergyPopUpButton::UpdateView(EnergyType energyType) {
    if (energyType != _energyType) return;
    auto& energy = frame::Service<IEnergyService>();
    bool isAvailable = !energy.IsFull(energyType) && !energy.IsInfinity(energyType);
    SetInteractable(isAvailable);
    if (GetNode().ChildCount() == 0) GetNode().SetActive(isAvailable);
}

}  // namespace economy
