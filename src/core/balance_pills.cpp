/*
 * Puts two counters on the canvas, one for energy and one for gems, each opening a pop-up when
 * tapped. A pill holds a function that reads its text afresh from the economy services, and the
 * services' change signals make it read again. The pill stores no number of its own, so it can't
 * drift from the service.
 */
#include "core/balance_pills.h"

#include <functional>
#include <string>

#include "core/core_pop_up.h"
#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "ui/widgets.h"

namespace core {

using namespace engine;

namespace {

std::string WithSeparators(int number) {
    std::string text = std::to_string(number);
    // Works from the right, so that a comma doesn't shift the places still to come: 1234567
    // becomes 1234,567 at index 4 and 1,234,567 at index 1. With three digits the index starts at
    // 0 and nothing is inserted.
    for (int i = int(text.size()) - 3; i > 0; i -= 3) text.insert(size_t(i), ",");
    return text;
}

/// Keeps a number up to date, and makes it swell when it changes.
class BalancePill : public Component {
  public:
    static BalancePill& Create(Node& canvas, float x, std::string_view icon, const char* popUpName,
                               std::function<std::string()> read) {
        constexpr Vec2 Size{250, 84};
        Node& node = canvas.AddChild(
            "Balance",
            Placement{.anchorMin = {0.5f, 1}, .anchorMax = {0.5f, 1}, .position = {x, -92}, .size = Size});
        node.Add<Panel>(ui::Theme::Pill());
        node.Add<ui::ScaleButton>([popUpName] { ShowPopUpOrComingSoon(popUpName); });
        // The icon lets input through, so that a tap on it reaches the button beneath.
        ui::AddPicture(node, icon, {-Size.x / 2 + 32, 2}, Vec2(84)).SetCatchesInput(false);
        auto& text = ui::AddText(node, "", Place::Fill(70, 0, 22, 2), ui::Theme::Text(44));
        return node.Add<BalancePill>(text, std::move(read));
    }
    BalancePill(Label& text, std::function<std::string()> read) : _text(text), _read(std::move(read)) {}
    void Refresh() { _text->SetText(_read()); }

  protected:
    // Gives the label its first text, which is created empty, and catches up when the pill is
    // enabled again.
    void OnEnabled() override { Refresh(); }

  private:
    Ref<Label> _text;
    std::function<std::string()> _read;
};

}  // namespace

void AddBalancePills(Node& canvas, services::EnergyType energyType) {
    auto& energy = frame::Service<economy::IEnergyService>();
    auto& energyPill =
        BalancePill::Create(canvas, -165, "energy", "NotEnoughEnergyPopUp", [&energy, energyType] {
            return energy.IsInfinity(energyType) ? "∞"
                                                 : std::to_string(energy.GetEnergy(energyType)) + "/" +
                                                       std::to_string(energy.GetMaxEnergy(energyType));
        });
    for (auto* changed :
         {&energy.EnergyIncreased, &energy.EnergyDecreased, &energy.InfinityDurationIncreased})
        energyPill.Keep(changed->Subscribe([&energyPill, energyType](services::EnergyType type) {
            // The signals are shared by all types of energy, so changes of another type are
            // skipped here.
            if (type == energyType) energyPill.Refresh();
        }));

    auto& gems = frame::Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::Hard);
    auto& gemsPill = BalancePill::Create(canvas, 165, "hard_curr", "ShopView",
                                         [&gems] { return WithSeparators(gems.CurrencyCount()); });
    // The pill keeps its own subscriptions, because the handlers hold a reference to it and the
    // currency storage comes from a service that doesn't belong to this canvas.
    for (auto* changed : {&gems.CurrencyIncreased, &gems.CurrencyDecreased})
        gemsPill.Keep(changed->Subscribe([&gemsPill] { gemsPill.Refresh(); }));
}

}  // namespace core
