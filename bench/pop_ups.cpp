#include <benchmark/benchmark.h>

#include "engine/canvas.h"
#include "engine/game_loop.h"
#include "engine/stage.h"
#include "frame/popups/pop_up_service.h"
#include "ui/widgets.h"

namespace {

using engine::Place::At;
using engine::Place::Center;

/// A window of the usual size: title, text, a row of rewards, two buttons.
class WindowPopUp : public frame::PopUp {
  public:
    void Build() override {
        ui::AddShade(GetNode());
        auto& window = ui::AddPanel(GetNode(), Center({}, {920, 1100}), ui::Theme::Window()).GetNode();
        ui::AddText(window, "Sticker book complete!", At({0.5f, 1}, {0, -60}, {800, 100}),
                    ui::Theme::Text(ui::Theme::Title));
        ui::AddText(window, "Here is what you have earned with it.", Center({0, 250}, {760, 120}));
        for (int i = 0; i < 8; ++i) {
            auto& card =
                ui::AddPanel(window, Center({float(i % 4) * 200 - 300, float(i / 4) * -220 + 60}, {180, 200}),
                             ui::Theme::Card());
            ui::AddPicture(card.GetNode(), "donut", {0, 20}, {120, 120});
            ui::AddText(card.GetNode(), fmt::format("x{}", i), At({0.5f, 0}, {0, 10}, {160, 50}));
        }
        ui::AddButton(window, Center({-200, -420}, {360, 130}), ui::Theme::Green, "Take",
                      [this] { HidePopUp(); });
        ui::AddButton(window, Center({200, -420}, {360, 130}), ui::Theme::Blue, "Double", [] {});
        AnimateWindow(window);
    }
};

/// Opening a pop-up that was open before, with the frame that draws it. Must stay below 2 ms more than a
/// frame.
void OpenAPopUpAgain(benchmark::State& state) {
    engine::GameLoop loop({.headless = true, .fast = true, .silent = true});
    frame::PopUpService service(
        {{}, engine::Canvas::Create(engine::Stage::Persistent(), "PopUps", engine::Layer::PopUps)});
    auto& popUp = service.ShowPopUp<WindowPopUp>();
    for (auto _ : state) {
        state.PauseTiming();
        popUp.HidePopUp();
        for (int i = 0; i < 20; ++i) loop.RunFrame();
        state.ResumeTiming();
        service.ShowPopUp<WindowPopUp>();
        if (state.range(0)) loop.RunFrame();
    }
}
BENCHMARK(OpenAPopUpAgain)->Arg(0)->Arg(1)->ArgName("drawn")->Unit(benchmark::kMillisecond)->Iterations(50);

}  // namespace
