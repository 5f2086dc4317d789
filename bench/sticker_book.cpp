#include <benchmark/benchmark.h>
#include <epoxy/gl.h>
#include <fmt/core.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <vector>

#include "book/sticker_book_entry_point.h"
#include "book/stickers_map.h"
#include "content/catalogue/level_data.h"
#include "engine/renderer.h"
#include "engine/stage.h"
#include "engine/texture.h"
#include "engine/view.h"
#include "frame/game_states.h"
#include "played_game.h"

namespace {

using namespace engine;
using Clock = std::chrono::steady_clock;

double MillisecondsSince(Clock::time_point start) {
    return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

double Median(std::vector<double> values) {
    std::nth_element(values.begin(), values.begin() + long(values.size() / 2), values.end());
    return values[values.size() / 2];
}

/// A finished book of 24 stickers that is dragged about, beside nothing but the same pictures in the same
/// places. The ratio must stay below 1.5; `open` are the milliseconds in which the picture is put together.
void PanAFinishedBook(benchmark::State& state) {
    constexpr int Turns = 150, Frames = 4, Width = 540, Height = 960;
    GameLoop loop({.headless = true, .fast = true, .silent = true});
    const auto pack = Sprites::LoadAtlasNow(GameLoop::ContentFolder() / "LevelBundles/big_safari.bundle");
    auto level = frame::FromJson<content::LevelData>(pack->Text("LevelData.json"));
    content::DataConverter::FillLevelData(level, pack->Sprites());
    for (const Sprite& sprite : pack->Sprites())
        while (sprite->texture->Id() == 0) loop.RunFrame();
    content::StickerBookRepository progress("big_safari");
    for (size_t i = 0; i < level.StickerBookData.StickerBookStickers.size(); ++i)
        progress.SetStickerPasted(int(i));

    Node& game = Stage::Scene().AddChild("Game");
    const auto start = Clock::now();
    auto& map = book::StickersMap::Create(game);
    map.Initialize(level, progress, {.isAllStickersPasted = true});
    const double open = MillisecondsSince(start);

    Node& bare = Stage::Scene().AddChild("Bare");
    Node& pictures = bare.AddChild("Pictures");
    pictures.AddChild("Background").Add<Picture>(level.StickerBookData.BackgroundInfo->Color);
    for (const auto& slot : level.StickerBookData.StickerBookStickers) {
        Node& node = pictures.AddChild("Sticker");
        node.SetPosition({slot.WorldPosition.X, slot.WorldPosition.Y});
        node.SetScale({slot.WorldScale.X, slot.WorldScale.Y});
        node.SetRotation(slot.WorldEulerAngles.Z);
        node.Add<Picture>(slot.Color);
    }

    const OffscreenTarget target(Width, Height);
    int step = 0;
    auto draw = [&](Node& shown, Node& moved) {
        const auto begun = Clock::now();
        for (int i = 0; i < Frames; ++i) {
            moved.SetScale(0.53f);
            moved.SetPosition({0.3f * std::sin(float(++step) * 0.1f), 0.7f});
            Renderer::Get().Draw(shown, {.framebuffer = target.Framebuffer(),
                                         .width = Width,
                                         .height = Height,
                                         .view = ViewOf(View::World()),
                                         .pixel = View::World().Size().x / Width,
                                         .background = White});
        }
        glFinish();
        return MillisecondsSince(begun) / Frames;
    };
    std::vector<double> gameTimes, bareTimes;
    for (auto _ : state)
        for (int i = 0; i < Turns; ++i) {
            gameTimes.push_back(draw(game, map.GetNode()));
            bareTimes.push_back(draw(bare, pictures));
        }
    const double ratio = Median(gameTimes) / Median(bareTimes);
    state.counters = {
        {"open", open}, {"game_ms", Median(gameTimes)}, {"bare_ms", Median(bareTimes)}, {"ratio", ratio}};
    fmt::print("finished book, drawn against its bare pictures: {:.2f}\n", ratio);
}
BENCHMARK(PanAFinishedBook)->Iterations(1)->Unit(benchmark::kMillisecond);

/// From the board into a large book with nothing pasted: at most 150 ms of work beside the fades.
void OpenABook(benchmark::State& state) {
    PlayedGame game;
    for (auto _ : state) {
        frame::GameStateMachine::Instance().Enter(
            frame::StateName::stickerbook, core::StickerBookStatePayload{.StickerBookId = "big_safari"});
        const double work = game.WorkUntil([] {
            auto* book = Stage::Scene().GetInChildren<book::StickerBookEntryPoint>();
            return book && book->StickersCount() > 0;
        });
        state.SetIterationTime(work / 1000);
        game.ReturnToBoard();
    }
}
BENCHMARK(OpenABook)->Unit(benchmark::kMillisecond)->Iterations(10)->UseManualTime();

}  // namespace
