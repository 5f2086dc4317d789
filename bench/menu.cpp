#include <benchmark/benchmark.h>

#include <algorithm>

#include "engine/layout.h"
#include "menu/gallery_list.h"
#include "menu/menu_entry_point.h"
#include "played_game.h"

namespace {

using engine::Stage;
using frame::GameStateMachine;
using frame::StateName;

/// The work until the gallery can be seen.
double EnterMenu(PlayedGame& game) {
    GameStateMachine::Instance().Enter(StateName::menu);
    return game.WorkUntil([] { return Stage::Scene().GetInChildren<menu::GalleryList>() != nullptr; });
}

/// From the board into the menu: at most 250 ms of work beside the fades.
void EnterTheMenu(benchmark::State& state) {
    PlayedGame game;
    for (auto _ : state) {
        state.SetIterationTime(EnterMenu(game) / 1000);
        game.ReturnToBoard();
    }
}
BENCHMARK(EnterTheMenu)->Unit(benchmark::kMillisecond)->Iterations(10)->UseManualTime();

/// All books of the gallery, flung from one end to the other and back. `frame` is the longest frame (at most
/// 16.7 ms), `textures` the most megabytes in use meanwhile beyond those before.
void FlingTheGallery(benchmark::State& state) {
    PlayedGame game;
    EnterMenu(game);
    for (int i = 0; i < 60; ++i) game.Frame();
    auto& scroll = Stage::Scene().GetInChildren<menu::GalleryList>()->Scroll();
    const size_t before = engine::Sprites::TextureBytes();
    double longest = 0;
    size_t textures = 0;
    float end = 0;
    for (auto _ : state) {
        constexpr int Frames = 90;
        const float start = scroll.NormalizedPosition();
        end = 1 - end;
        for (int i = 1; i <= Frames; ++i) {
            scroll.SetNormalizedPosition(engine::Lerp(start, end, float(i) / Frames));
            longest = std::max(longest, game.Frame());
            textures = std::max(textures, engine::Sprites::TextureBytes());
        }
    }
    state.counters = {{"frame", longest}, {"textures", double(textures - before) / 1e6}};
}
BENCHMARK(FlingTheGallery)->Unit(benchmark::kMillisecond)->Iterations(20)->UseRealTime();

}  // namespace
