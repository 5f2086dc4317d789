#include <benchmark/benchmark.h>

#include <algorithm>

#include "engine/game_loop.h"
#include "shipped_books.h"

namespace {

using Clock = std::chrono::steady_clock;

double MillisecondsSince(Clock::time_point start) {
    return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

/// From the request of a book's content to its stickers, while frames go on. `slowest` is the slowest book
/// (at most 50 ms), `frame` the longest frame meanwhile (at most 16 ms), `textures` the megabytes of the
/// largest book (at most 64).
void LoadABook(benchmark::State& state) {
    engine::GameLoop loop({.headless = true, .fast = true, .silent = true});
    ShippedBooks books;
    auto& [bundles, catalogue, levels] = books;
    const auto& ids = catalogue.GetIds(content::IdsKey::CoreBaseIds);

    double slowest = 0, longestFrame = 0, textures = 0;
    size_t next = 0;
    for (auto _ : state) {
        const auto info = catalogue.GetInfo(ids[next++ % ids.size()]);
        const size_t before = engine::Sprites::TextureBytes();
        const auto start = Clock::now();
        bundles.LoadBundle(info->BundleName, info->Location, info->BundleVersion, nullptr, false);
        while (!levels.TryGetLevelData(*info)) {
            const auto frame = Clock::now();
            loop.RunFrame();
            longestFrame = std::max(longestFrame, MillisecondsSince(frame));
        }
        slowest = std::max(slowest, MillisecondsSince(start));
        state.PauseTiming();
        textures = std::max(textures, double(engine::Sprites::TextureBytes() - before) / 1e6);
        levels.Unload(info->BundleName);
        loop.RunFrame();
        state.ResumeTiming();
    }
    state.counters = {{"slowest", slowest}, {"frame", longestFrame}, {"textures", textures}};
}
BENCHMARK(LoadABook)->Unit(benchmark::kMillisecond)->Iterations(72)->UseRealTime();

}  // namespace
