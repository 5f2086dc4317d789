#include <benchmark/benchmark.h>

#include <set>

#include "config/remote_settings.h"
#include "engine/canvas.h"
#include "engine/stage.h"
#include "frame/time_utils.h"
#include "live/events_system.h"
#include "live/icon_slots.h"
#include "played_game.h"
#include "ui/window_pop_up.h"

using namespace engine;

/// Closes windows until no event greets the player any more. Some events wait until the player has been idle
/// for a while.
static void CloseWindows(PlayedGame& game) {
    for (int quiet = 0; quiet < 900; ++quiet) {
        std::vector<ui::WindowPopUp*> windows;
        Stage::Persistent().Find("PopUps")->CollectInChildren(windows);
        for (auto* window : windows) {
            if (!window->IsOpen()) continue;
            if (window->GetNode().IsInteractable()) window->HidePopUp();
            quiet = 0;
        }
        game.Frame();
    }
}

/// A frame's work on the main board without events, with all of them in the strip above it, and with all as
/// icons at its sides.
static void BoardWithEvents(benchmark::State& state) {
    PlayedGame game;
    if (state.range(0)) {
        live::UniqueEventsConfig config;
        // The schedule holds the last, the present and the next run of each.
        std::set<std::string> names;
        for (const auto& event : config::GetConfig<live::UniqueEventsConfig>()->Events) {
            if (!names.insert(event->Id.substr(0, event->Id.rfind('_'))).second) continue;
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
