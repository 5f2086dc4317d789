#include <benchmark/benchmark.h>

#include "config/remote_settings.h"
#include "engine/canvas.h"
#include "engine/stage.h"
#include "frame/time_utils.h"
#include "live/events_system.h"
#include "live/icon_slots.h"
#include "played_game.h"
#include "ui/window_pop_up.h"

using namespace engine;

/// Until nobody greets any more.
static void CloseWindows(PlayedGame& game) {
    for (int quiet = 0; quiet < 120; ++quiet) {
        std::vector<ui::WindowPopUp*> windows;
        Stage::Persistent().Find("PopUps")->CollectInChildren(windows);
        for (auto* window : windows)
            if (window->IsOpen()) window->HidePopUp(), quiet = 0;
        game.Frame();
    }
}

/// A frame's work on the main board without events, with all of them in the strip above it, and with all as
/// icons at its sides.
static void BoardWithEvents(benchmark::State& state) {
    PlayedGame game;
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
    }
    CloseWindows(game);
    for (auto _ : state) state.SetIterationTime(game.Frame() / 1000);
}
BENCHMARK(BoardWithEvents)
    ->DenseRange(0, 2)
    ->ArgName("events")
    ->Unit(benchmark::kMillisecond)
    ->Iterations(600)
    ->UseManualTime();
