#include <benchmark/benchmark.h>

#include <algorithm>

#include "economy/purchases/iap_service.h"
#include "economy/shop/shop_view.h"
#include "frame/popups/pop_up_service.h"
#include "frames.h"
#include "played_game.h"

namespace {

/// With every offer of the catalogue running.
class BusyShop : public PlayedGame {
  public:
    BusyShop() { frame::Service<economy::IIAPService>().ActivateAllOffers(); }
    economy::ShopView& Shop() { return frame::Service<frame::IPopUpService>().GetPopUp<economy::ShopView>(); }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) Frame();
    }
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
