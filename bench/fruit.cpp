// How long runs of the fruit game are and what they score, played by three who know nothing but the rules.
// What is printed are the tenth, the middle and the ninetieth of a hundred; of 1,002 runs none was endless:
//
//     FRUIT_RUNS=334 bench/run --benchmark_filter=Fruit
//
//     anywhere         score   426   609   880   drops  104  127  161   biggest 6 7 8
//     half attentive   score   515   739  1055   drops  114  139  177   biggest 7 7 8
//     attentive        score   650   955  1330   drops  125  161  203   biggest 7 8 8

#include <benchmark/benchmark.h>
#include <fmt/format.h>

#include <algorithm>

#include "board/groups.h"
#include "board/sticker.h"
#include "content/catalogue/sticker_books_informer.h"
#include "engine/game_loop.h"
#include "engine/random.h"
#include "engine/view.h"
#include "frames.h"
#include "minigame/fruit_event_config.h"
#include "minigame/fruit_game.h"
#include "minigame/glass_box.h"
#include "minigame/hand.h"
#include "shipped_books.h"

namespace {

using namespace engine;
using namespace minigame;

/// The event's box with its book, in a game that draws nothing.
class FruitBox {
  public:
    FruitBox() {
        _info = config::GetConfig<FallStickersEventConfig>()->Infos.at(0);
        const auto book = _books.catalogue.GetInfo(_info.StickerBookId);
        _books.bundles.LoadBundle(book->BundleName, book->Location, book->BundleVersion, nullptr, false);
        while (!_informer.IsStickerBookDownloaded(book->Id)) _loop.RunFrame();
    }
    void Begin() {
        if (_game) _game->GetNode().Destroy();
        Preferences::DeleteAll();
        score = drops = 0;
        _game = StickerEnginFallStickersEvent::Create(
            Stage::Scene(), _informer,
            {.stickerBookId = _info.StickerBookId, .eventId = "bench", .settings = _info.EventSettings});
        _game->Board().Events.OnMerge.SubscribeForever([this](board::Sticker& fruit) {
            score += _info.EventSettings.StarsRewardsSettings.StarsOf(fruit.CurrentStageIndex());
            highest = std::max(highest, fruit.CurrentStageIndex());
        });
        highest = 0;
        _game->Restore();
    }
    StickerEnginFallStickersEvent& Game() { return *_game; }
    void DropAt(float x) {
        Input::PointerDown(1, View::WorldToScreen(_game->Box().Arena().ToWorld({x, 0})));
        Update();
        Input::PointerUp(1);
        Update();
        ++drops;
    }
    int score = 0, drops = 0, highest = 0;

  private:
    GameLoop _loop{{.headless = true, .fast = true, .silent = true}};
    ShippedBooks _books;
    content::PreviewLoaderService _previews{_books.bundles, _books.catalogue};
    content::StickerBooksInformer _informer{_books.catalogue, _books.levels, _previews};
    FallStickersEventInfo _info;
    Ref<StickerEnginFallStickersEvent> _game;
};

/// A player who aims only `care` of the drops and lets the others fall anywhere. An aimed fruit falls onto an
/// equal one if that can be hit, else where there is most room, but not a small fruit onto a large one.
struct Bot {
    const char* name;
    float care;

    float Choose(StickerEnginFallStickersEvent& game) const {
        const board::Sticker& held = game.Hand().PickedObject()->Sticker();
        const float half = held.TargetWorldSize() / 2, reach = BoxWrapper::Inside.max.x - half;
        Random& random = Random::Shared();
        if (random.Value() >= care) return random.Range(-reach, reach);
        float best = 0, bestWorth = -1e9f;
        for (float x = -reach; x <= reach; x += 0.15f) {
            float top = BoxWrapper::Inside.min.y;
            const board::Sticker* below = nullptr;
            for (float side : {-half * 0.8f, 0.0f, half * 0.8f}) {
                const auto hit =
                    Physics::RayCast({x + side, 1.9f - half}, {0, -1}, 10, board::Groups::Stickers);
                if (!hit.body || hit.point.y < top) continue;
                top = hit.point.y;
                below = hit.body->GetNode().Get<board::Sticker>();
            }
            float worth = -top + random.Range(0.0f, 0.2f);
            if (below && below->CurrentStageIndex() == held.CurrentStageIndex()) worth += 6;
            if (below && below->CurrentStageIndex() > held.CurrentStageIndex() + 2) worth -= 1;
            if (worth > bestWorth) best = x, bestWorth = worth;
        }
        return best;
    }
};

void FruitRuns(benchmark::State& state) {
    const char* count = std::getenv("FRUIT_RUNS");
    const int runs = count ? std::atoi(count) : 20;
    constexpr int Endless = 3000;  // drops
    FruitBox box;
    for (auto _ : state)
        for (const Bot& bot : {Bot{"anywhere", 0}, Bot{"half attentive", 0.5f}, Bot{"attentive", 1}}) {
            std::vector<int> scores, drops, highest;
            int endless = 0;
            for (int run = 0; run < runs; ++run) {
                box.Begin();
                auto& game = box.Game();
                while (!game.IsLose() && box.drops < Endless) {
                    Update();
                    if (game.Hand().IsReadyToDrop() && !game.IsLose()) box.DropAt(bot.Choose(game));
                }
                endless += box.drops >= Endless;
                scores.push_back(box.score);
                drops.push_back(box.drops);
                highest.push_back(box.highest);
            }
            for (auto* list : {&scores, &drops, &highest}) std::ranges::sort(*list);
            auto at = [runs](const std::vector<int>& list, float part) {
                return list[size_t(float(runs - 1) * part)];
            };
            fmt::print("{:16} score {:5} {:5} {:5}   drops {:4} {:4} {:4}   biggest {} {} {}   endless {}\n",
                       bot.name, at(scores, 0.1f), at(scores, 0.5f), at(scores, 0.9f), at(drops, 0.1f),
                       at(drops, 0.5f), at(drops, 0.9f), at(highest, 0.1f), at(highest, 0.5f),
                       at(highest, 0.9f), endless);
        }
}
BENCHMARK(FruitRuns)->Iterations(1)->Unit(benchmark::kSecond);

/// 60 fruits in the box: the mean and the slowest hundredth of a frame's physics and update. At most 2 ms.
void BoxOf60(benchmark::State& state) {
    FruitBox box;
    std::vector<double> frames;
    for (auto _ : state) {
        box.Begin();
        auto& board = box.Game().Board();
        for (int i = 0; i < 60; ++i) {
            // Neighbours differ, so that none merge and there are always 60.
            auto* fruit = board.SpawnElementFromEmitter("fruit_basket", 0, "collision", i % 4 + i / 4 % 2);
            fruit->GetNode().SetPosition({-2.2f + float(i % 8) * 0.62f, -3.2f + float(i / 8) * 0.8f});
            board.Register(*fruit);
        }
        for (int i = 0; i < 600; ++i) frames.push_back(Update());
    }
    std::ranges::sort(frames);
    double sum = 0;
    for (double frame : frames) sum += frame;
    state.counters["mean_ms"] = sum / double(frames.size());
    state.counters["slowest_hundredth_ms"] = frames[frames.size() * 99 / 100];
    state.counters["fruits"] = double(box.Game().Fruits().size());
}
BENCHMARK(BoxOf60)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
