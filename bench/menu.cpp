#include <benchmark/benchmark.h>

#include <ctime>
#include <filesystem>

#include "app/scenes.h"
#include "content/catalogue/level_configs_container.h"
#include "core/core_entry_point.h"
#include "engine/game_loop.h"
#include "engine/layout.h"
#include "engine/stage.h"
#include "frame/game_states.h"
#include "menu/gallery_list.h"
#include "menu/menu_entry_point.h"

namespace {

using engine::Stage;
using frame::GameStateMachine;
using frame::StateName;

/// The game with its board on the screen, in a window so small that filling it costs nothing.
class Game {
  public:
    Game()
        : _loop({.headless = true,
                 .data = FreshFolder(),
                 .fast = true,
                 .seed = 1,
                 .width = 18,
                 .height = 32,
                 .silent = true}) {
        app::StartGame();
        while (!Stage::Scene().GetInChildren<board::Board>()) Frame();
        for (int i = 0; i < 120; ++i) Frame();
    }
    /// The milliseconds of work that it took, whatever else the machine does.
    double Frame() {
        const double start = Worked();
        _loop.RunFrame();
        return Worked() - start;
    }
    /// The work until the gallery can be seen; answers how long it took.
    double EnterMenu() {
        GameStateMachine::Instance().Enter(StateName::menu);
        double work = 0;
        while (!Stage::Scene().GetInChildren<menu::GalleryList>()) work += Frame();
        return work + Frame();
    }

  private:
    static double Worked() {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
    }
    static std::filesystem::path FreshFolder() {
        const auto folder = std::filesystem::temp_directory_path() / "stickerloom-bench-menu";
        std::filesystem::remove_all(folder);
        return folder;
    }
    engine::GameLoop _loop;
};

/// From the board into the menu: at most 250 ms of work beside the fades.
void EnterTheMenu(benchmark::State& state) {
    Game game;
    for (auto _ : state) {
        state.SetIterationTime(game.EnterMenu() / 1000);
        GameStateMachine::Instance().Enter(StateName::core);
        while (!Stage::Scene().GetInChildren<board::Board>()) game.Frame();
        for (int i = 0; i < 60; ++i) game.Frame();
    }
}
BENCHMARK(EnterTheMenu)->Unit(benchmark::kMillisecond)->Iterations(10)->UseManualTime();

/// All books of the gallery, flung from one end to the other and back. `frame` is the longest frame (at most
/// 16.7 ms), `textures` the most megabytes in use meanwhile beyond those before.
void FlingTheGallery(benchmark::State& state) {
    Game game;
    game.EnterMenu();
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
