#pragma once

#include <vector>

#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "engine/visuals.h"

namespace economy {

/// Shows the present balance when its node is switched on. After that it changes only when it is told a new
/// number.
class CurrencyView : public engine::Component {
  public:
    CurrencyView(CurrencyType type, engine::Label& text, bool autoUpdateEnabled = true)
        : _currencyType(type), _textPanel(text), _autoUpdateEnabled(autoUpdateEnabled) {}
    void UpdateViewAuto(int value) {
        if (_autoUpdateEnabled) UpdateView(value);
    }
    void UpdateView(int value) { _textPanel->SetText(std::to_string(value)); }
    void UpdateView() { UpdateView(Count()); }

  protected:
    void OnEnabled() override { UpdateViewAuto(Count()); }

  private:
    int Count() const { return frame::Service<IMultiCurrencyStorage>().Get(_currencyType).CurrencyCount(); }
    CurrencyType _currencyType;
    engine::Ref<engine::Label> _textPanel;
    bool _autoUpdateEnabled;
};

/// Shows the present amount of an energy and follows every change.
class EnergyView : public engine::Component {
  public:
    EnergyView(EnergyType type, std::vector<engine::Ref<engine::Label>> texts)
        : _energyType(type), _texts(std::move(texts)) {}

  protected:
    void OnCreated() override {
        auto& energy = frame::Service<IEnergyService>();
        Keep(energy.EnergyIncreased.Subscribe([this](EnergyType type) { Refresh(type); }));
        Keep(energy.EnergyDecreased.Subscribe([this](EnergyType type) { Refresh(type); }));
    }
    void OnEnabled() override { Refresh(_energyType); }

  private:
    void Refresh(EnergyType type) {
        if (type != _energyType) return;
        auto count = std::to_string(frame::Service<IEnergyService>().GetEnergy(type));
        for (auto& text : _texts) text->SetText(count);
    }
    EnergyType _energyType;
    std::vector<engine::Ref<engine::Label>> _texts;
};

}  // namespace economy
