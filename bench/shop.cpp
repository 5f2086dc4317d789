#include <benchmark/benchmark.h>

#include <algorithm>
#include <filesystem>

#include "app/scenes.h"
#include "economy/purchases/iap_service.h"
#include "economy/shop/shop_view.h"
#include "engine/game_loop.h"
#include "frame/popups/pop_up_service.h"
#include "frame/saved.h"
#include "frames.h"

namespace {

/// The real game with every offer of the catalogue running, in a window so small that filling it costs
/// nothing.
class BusyShop {
  public:
    BusyShop()
        : _data(std::filesystem::temp_directory_path() / "stickerloom-bench-shop"),
          _loop({.headless = true,
                 .data = Fresh(_data),
                 .fast = true,
                 .seed = 1,
                 .width = 18,
                 .height = 32,
                 .silent = true}) {
        app::StartGame();
        Frames(60 * 14);
        frame::Service<economy::IIAPService>().ActivateAllOffers();
    }
    economy::ShopView& Shop() { return frame::Service<frame::IPopUpService>().GetPopUp<economy::ShopView>(); }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) _loop.RunFrame();
    }

  private:
    static const std::filesystem::path& Fresh(const std::filesystem::path& data) {
        std::filesystem::remove_all(data);
        return data;
    }
    std::filesystem::path _data;
    engine::GameLoop _loop;
};

/// Filling the shop and the first frame that draws it. Must stay below 100 ms.
void OpenTheShop(benchmark::State& state) {
    BusyShop game;
    for (auto _ : state) {
        game.Shop().ShowPopUp();
        game.Frames(1);
        state.PauseTiming();
        game.Shop().HidePopUp();
        game.Frames(20);
        state.ResumeTiming();
    }
}
BENCHMARK(OpenTheShop)->Unit(benchmark::kMillisecond)->Iterations(50);

/// From its top to its end and back. "worst" is the frame with the most work, in milliseconds: it must stay
/// below 16.7. "worst_update" is the same without the drawing, which here is done by the processor as well.
void ScrollTheShop(benchmark::State& state) {
    BusyShop game;
    game.Shop().ShowPopUp();
    game.Frames(30);
    auto& list = *game.Shop().GetNode().GetInChildren<engine::Scroll>();
    double worst = 0, worstUpdate = 0;
    int frame = 0;
    for (auto _ : state) {
        const float place = float(std::abs(frame++ % 200 - 100)) / 100;
        const double start = WorkedSeconds();
        list.SetNormalizedPosition(place);
        Update();
        const double updated = WorkedSeconds();
        game.Frames(1);
        const double drawn = WorkedSeconds();
        worstUpdate = std::max(worstUpdate, (updated - start) * 1000);
        worst = std::max(worst, (drawn - updated) * 1000);
    }
    state.counters["worst"] = worst;
    state.counters["worst_update"] = worstUpdate;
}
BENCHMARK(ScrollTheShop)->Unit(benchmark::kMillisecond)->Iterations(600);

}  // namespace
