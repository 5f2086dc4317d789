#include <benchmark/benchmark.h>

#include "engine/canvas.h"
#include "engine/game_loop.h"
#include "engine/stage.h"
#include "frame/popups/pop_up_service.h"
#include "ui/window_pop_up.h"

namespace {

using engine::Place::At;

/// A window of the usual size: title, text, rewards, two buttons.
class RewardsPopUp : public ui::WindowPopUp {
  public:
    void Build() override {
        Window("Sticker book complete!", ui::Theme::Green, {920, 1100});
        Text("Here is what you have earned with it.", {0, 330});
        for (int i = 0; i < 8; ++i) {
            auto& card = Card({float(i % 4) * 200 - 300, float(i / 4) * -220 + 140}, {180, 200});
            ui::AddPicture(card, "donut_sticker", {0, 20}, {120, 120});
            ui::AddText(card, fmt::format("x{}", i), At({0.5f, 0}, {0, 10}, {160, 50}));
        }
        Row(-400, {{ui::Theme::Green, "Take", [this] { HidePopUp(); }}, ui::AdButton([] {}, "Double")});
    }
};

/// Opening a pop-up that was open before, with the frame that draws it. Must stay below 2 ms more than a
/// frame.
void OpenAPopUpAgain(benchmark::State& state) {
    engine::GameLoop loop({.headless = true, .fast = true, .silent = true});
    frame::PopUpService service(
        {{}, engine::Canvas::Create(engine::Stage::Persistent(), "PopUps", engine::Layer::PopUps)});
    auto& popUp = service.ShowPopUp<RewardsPopUp>();
    for (auto _ : state) {
        state.PauseTiming();
        popUp.HidePopUp();
        for (int i = 0; i < 20; ++i) loop.RunFrame();
        state.ResumeTiming();
        service.ShowPopUp<RewardsPopUp>();
        if (state.range(0)) loop.RunFrame();
    }
}
BENCHMARK(OpenAPopUpAgain)->Arg(0)->Arg(1)->ArgName("drawn")->Unit(benchmark::kMillisecond)->Iterations(50);

}  // namespace
