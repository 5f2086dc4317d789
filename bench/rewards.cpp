#include <benchmark/benchmark.h>

#include "app/scenes.h"
#include "economy/rewards/currency_pop_up.h"
#include "engine/game_loop.h"
#include "engine/view.h"
#include "frame/game_states.h"

namespace {

using frame::Service;

/// A frame of the real game on its main board, in a window so small that filling it costs nothing: at rest,
/// and while forty rewards of ten icons each fly to the currency bar, one set after the other. Flying must
/// stay below 4 ms.
void FortyRewardsAtOnce(benchmark::State& state) {
    constexpr int Rewards = 40;
    engine::GameLoop loop(
        {.headless = true, .fast = true, .seed = 1, .width = 18, .height = 32, .silent = true});
    app::StartGame();
    for (int i = 0; i < 60 * 14; ++i) loop.RunFrame();

    auto& rewards = Service<frame::IPopUpService>().GetPopUp<economy::CurrencyPopUp>();
    auto launch = [&rewards] {
        for (int i = 0; i < Rewards; ++i)
            rewards.Show({economy::IAPPayoutType::hard_curr, 10},
                         engine::Vec2(float(i % 8) * 0.6f - 2.1f, float(i / 8) * 0.8f - 2));
    };
    for (auto _ : state) {
        if (state.range(0) && !rewards.HasActiveParticles()) {
            state.PauseTiming();
            launch();
            state.ResumeTiming();
        }
        loop.RunFrame();
    }
}
BENCHMARK(FortyRewardsAtOnce)
    ->Arg(0)
    ->Arg(1)
    ->ArgName("flying")
    ->Unit(benchmark::kMillisecond)
    ->Iterations(600);

}  // namespace
