#include <benchmark/benchmark.h>

#include "app/scenes.h"
#include "config/remote_settings.h"
#include "engine/canvas.h"
#include "engine/game_loop.h"
#include "engine/stage.h"
#include "frame/time_utils.h"
#include "live/events_system.h"
#include "live/icon_slots.h"

using namespace engine;

/// A frame of the main board without events, with all of them in the strip above it, and with all as icons at
/// its sides.
static void BoardWithEvents(benchmark::State& state) {
    GameLoop loop({.headless = true, .fast = true, .silent = true});
    app::StartGame();
    while (Stage::Current() != "Core") loop.RunFrame();
    for (int i = 0; i < 600; ++i) loop.RunFrame();
    if (state.range(0)) {
        live::UniqueEventsConfig config;
        for (const auto& event : config::GetConfig<live::UniqueEventsConfig>()->Events) {
            auto row = std::make_shared<live::UniqueEventInfo>(*event);
            row->Start = frame::TimeUtils::NowTime().AddSeconds(-3600);
            row->End = row->CriticalStart = row->Start.AddDays(2);
            config.Events.push_back(row);
        }
        live::Events().Initialize(config, [] { return 30; });
        live::IconSlotService::Create(Canvas::Create(Stage::Scene(), "Events"), 502, 213,
                                      {.useDefaultEventViews = state.range(0) == 2});
        for (int i = 0; i < 60; ++i) loop.RunFrame();
    }
    for (auto _ : state) loop.RunFrame();
}
BENCHMARK(BoardWithEvents)
    ->DenseRange(0, 2)
    ->ArgName("events")
    ->Unit(benchmark::kMillisecond)
    ->Iterations(600);
