#include <benchmark/benchmark.h>

#include "engine/game_loop.h"
#include "engine/pack.h"

namespace {

engine::PackData ReadBook() {
    return engine::ReadPack(engine::GameLoop::ContentFolder() / "LevelBundles/toy_shop.bundle");
}

/// What the loading thread does before a board can show a book: one of the largest. Aim: below 50 ms.
void LoadBookForBoard(benchmark::State& state) {
    for (auto _ : state) {
        engine::PackData pack = ReadBook();
        for (const engine::PackPage& page : pack.pages)
            if (!page.onDemand) benchmark::DoNotOptimize(page.Decode());
    }
}
BENCHMARK(LoadBookForBoard)->Unit(benchmark::kMillisecond);

/// The same with every page, as the book's own scene needs it.
void LoadWholeBook(benchmark::State& state) {
    for (auto _ : state) {
        engine::PackData pack = ReadBook();
        for (const engine::PackPage& page : pack.pages) benchmark::DoNotOptimize(page.Decode());
    }
}
BENCHMARK(LoadWholeBook)->Unit(benchmark::kMillisecond);

}  // namespace
