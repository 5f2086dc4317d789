// What many objects cost: each of these has to grow in proportion to their number.
#include <benchmark/benchmark.h>

#include <vector>

#include "engine/node.h"
#include "engine/routine.h"
#include "engine/stage.h"
#include "engine/time.h"
#include "engine/tween.h"

using namespace engine;

namespace {

struct Ticker : Component {
    void OnFrame() override { ++frames; }
    int frames = 0;
};

/// An empty stage for one measurement.
struct Empty {
    Empty() { Stage::Open(); }
    ~Empty() {
        Stage::Close();
        Routines::Reset();
        Tweens::Reset();
    }
};

void Proportion(benchmark::internal::Benchmark* benchmark) {
    benchmark->RangeMultiplier(10)
        ->Range(100, 10000)
        ->Complexity(benchmark::oN)
        ->Unit(benchmark::kMicrosecond);
}

void NodesCreatedAndDestroyed(benchmark::State& state) {
    Empty stage;
    std::vector<Node*> nodes;
    for (auto _ : state) {
        nodes.clear();
        for (int64_t i = 0; i < state.range(0); ++i) {
            nodes.push_back(&Stage::Scene().AddChild("node"));
            nodes.back()->Add<Ticker>();
        }
        Stage::RunFrame();
        for (Node* node : nodes) node->Destroy();
        Stage::Sweep();
    }
    state.SetComplexityN(state.range(0));
}
BENCHMARK(NodesCreatedAndDestroyed)->Apply(Proportion);

void TweensPlayed(benchmark::State& state) {
    Empty stage;
    std::vector<Ref<Node>> nodes;
    for (int64_t i = 0; i < state.range(0); ++i) nodes.push_back(Stage::Scene().AddChild("node"));
    for (auto _ : state) {
        for (const auto& node : nodes) MoveTo(node, {1, 1}, 0.15f).Play();
        for (int frame = 0; frame < 8; ++frame) Tweens::Step(1 / 60.0f, 1 / 60.0f);
        for (const auto& node : nodes) KillTweens(node.Get());
    }
    state.SetComplexityN(state.range(0));
}
BENCHMARK(TweensPlayed)->Apply(Proportion);

void RoutinesResumed(benchmark::State& state) {
    Empty stage;
    auto& host = Stage::Scene().AddChild("host").Add<Ticker>();
    for (auto _ : state) {
        for (int64_t i = 0; i < state.range(0); ++i) {
            host.Run([]() -> Routine {
                for (;;) co_await NextFrame();
            }());
        }
        for (int frame = 0; frame < 8; ++frame) {
            Time::Advance(1 / 60.0);
            Routines::StepFrame();
        }
        Routines::StopAll(&host);
    }
    state.SetComplexityN(state.range(0));
}
BENCHMARK(RoutinesResumed)->Apply(Proportion);

}  // namespace
