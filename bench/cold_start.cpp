#include <benchmark/benchmark.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "app/scenes.h"
#include "engine/game_loop.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "ui/loading_pop_ups.h"

namespace {

using namespace std::chrono;

/// The entry scene's pause and the two stretches of the loading screen's bar.
constexpr double Waits = 1 + 0.2 + 0.25;

/// From the opening of the window to a new player's board without the loading screen. "work" is what remains
/// without the waits: at most a second.
void ColdStart(benchmark::State& state) {
    const auto data = std::filesystem::temp_directory_path() / "stickerloom_cold_start";
    for (auto _ : state) {
        std::filesystem::remove_all(data);
        const auto start = steady_clock::now();
        engine::GameLoop loop({.headless = true, .data = data, .silent = true});
        app::StartGame();
        auto isPlayable = [] {
            return frame::Constants::CurrentGameState() == frame::StateName::core &&
                   !frame::Service<frame::IPopUpService>().GetPopUp<ui::LoadingPopUp>().IsOpen();
        };
        while (!isPlayable()) {
            const auto next = steady_clock::now() + microseconds(16667);
            loop.RunFrame();
            std::this_thread::sleep_until(next);
        }
        const double seconds = duration<double>(steady_clock::now() - start).count();
        state.SetIterationTime(seconds);
        state.counters["work"] = seconds - Waits;
    }
    std::filesystem::remove_all(data);
}
BENCHMARK(ColdStart)->UseManualTime()->Iterations(1)->Repetitions(3)->Unit(benchmark::kSecond);

}  // namespace
