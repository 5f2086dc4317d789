/*
 * Loads three sticker books, then lets a board fill up, settle and be dragged over, timing single
 * frames with Update(), which leaves out the drawing. Loading needs the real game loop, because a
 * book arrives only while frames run. After that the loop stays idle and Update() moves the same
 * engine state. The times of all passes go into two lists, which become counters at the end.
 */
#include "board/board.h"

#include <benchmark/benchmark.h>

#include <algorithm>

#include "board/sticker.h"
#include "content/catalogue/sticker_books_informer.h"
#include "engine/game_loop.h"
#include "engine/view.h"
#include "frames.h"
#include "shipped_books.h"

namespace {

using namespace engine;

/// A board of 150 stickers: the mean and the slowest hundredth of its frames while they fall into a heap, and
/// the mean while the heap lies and one of them is dragged over it. At most 3 ms each.
void BoardOf150(benchmark::State& state) {
    // Declared first and so destroyed last, after the services that are built on top of it.
    GameLoop loop({.headless = true, .fast = true, .silent = true});
    ShippedBooks shipped;
    auto& [bundles, catalogue, levels] = shipped;
    content::PreviewLoaderService previews(bundles, catalogue);
    content::StickerBooksInformer informer(catalogue, levels, previews);
    // Needs a catalogue with at least three ids.
    const std::vector<std::string> books(catalogue.GetIds(content::IdsKey::CoreBaseIds).begin(),
                                         catalogue.GetIds(content::IdsKey::CoreBaseIds).begin() + 3);
    for (const auto& book : books) {
        const auto info = catalogue.GetInfo(book);
        bundles.LoadBundle(info->BundleName, info->Location, info->BundleVersion, nullptr, false);
        while (!informer.IsStickerBookDownloaded(book)) loop.RunFrame();
    }

    std::vector<double> falling, dragging;
    int stickers = 0;
    for (auto _ : state) {
        board::Board& board = board::Board::Create(Stage::Scene(), informer, {.area = [] {
                                                       return Box{{-2.6f, -3.85f}, {2.6f, 2.3f}};
                                                   }});
        board.SetCanSave(true);
        // One sticker every second frame: if none vanish, the 150th comes at i = 298 and the other
        // 300 frames show the heap settling.
        for (int i = 0; i < 600; ++i) {
            if (i % 2 == 0 && board.Stickers().Count() < 150)
                board.SpawnElementFromEmitter(books[size_t(i / 2 % 3)], i % 7, "", i % 3);
            falling.push_back(Update());
        }
        // These frames let the heap come to rest and are not recorded.
        for (int i = 0; i < 600; ++i) Update();
        const Vec2 held = board.Stickers().GetActiveStickers()[20]->GetNode().WorldPosition();
        Input::PointerDown(1, View::WorldToScreen(held));
        for (int i = 0; i < 300; ++i) {
            // The pointer moves right by 0.05 a frame up to 2.45, then jumps back, six times in
            // 300 frames.
            Input::PointerMove(1, View::WorldToScreen(held + Vec2(float(i % 50) * 0.05f, 1)));
            dragging.push_back(Update());
        }
        Input::PointerUp(1);
        Update();
        stickers = board.Stickers().Count();
        board.GetNode().Destroy();
    }
    auto mean = [](const std::vector<double>& times) {
        double sum = 0;
        for (double time : times) sum += time;
        return sum / double(times.size());
    };
    // Three passes give 1800 times, so index 1782 is the quickest of the slowest 18.
    std::ranges::sort(falling);
    state.counters = {{"stickers", stickers},
                      {"falling", mean(falling)},
                      {"slowest", falling[falling.size() * 99 / 100]},
                      {"dragging", mean(dragging)}};
}
BENCHMARK(BoardOf150)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
