#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "frame/record.h"

namespace {

struct Part {
    int Id = 17;
    float Weight = 0.25f;
    std::string Name = "sticker";
    bool Open = true;
    RECORD(Id, Weight, Name, Open)
};

/// 50 fields of the kinds that saves and configurations are made of.
struct Big {
    int A0 = 1, A1 = 22, A2 = 333, A3 = 4444, A4 = 55555, A5 = 6, A6 = 77, A7 = 888, A8 = 9999, A9 = 0,
        A10 = 11, A11 = 12, A12 = 13, A13 = 14, A14 = 15;
    float F0 = 0.1f, F1 = 2.5f, F2 = 33.3f, F3 = 0.004f, F4 = 5, F5 = 6.28f, F6 = 7.7f, F7 = 1e6f, F8 = 9.99f,
          F9 = -0.5f;
    std::string S0 = "merge", S1 = "a longer text with some words in it", S2 = "", S3 = "farm_book_1",
                S4 = "x", S5 = "2025/3/7/14/5/9", S6 = "level >= 5 && no_ads == false", S7 = "seven",
                S8 = "eight", S9 = "nine";
    bool B0 = true, B1 = false, B2 = true, B3 = true, B4 = false;
    std::vector<int> L0{1, 2, 3, 4, 5}, L1{10, 20};
    std::vector<std::string> L2{"one", "two", "three"};
    std::vector<Part> P0{{}, {}, {}};
    Part P1, P2, P3, P4, P5, P6;
    RECORD(A0, A1, A2, A3, A4, A5, A6, A7, A8, A9, A10, A11, A12, A13, A14, F0, F1, F2, F3, F4, F5, F6, F7,
           F8, F9, S0, S1, S2, S3, S4, S5, S6, S7, S8, S9, B0, B1, B2, B3, B4, L0, L1, L2, P0, P1, P2, P3, P4,
           P5, P6)
};

constexpr int Times = 10000;

void RecordOf50Fields(benchmark::State& state) {
    std::string text = frame::ToJson(Big{});
    for (auto _ : state)
        for (int i = 0; i < Times; ++i) text = frame::ToJson(frame::FromJson<Big>(text));
}

/// The yardstick: the same text parsed and written by the JSON library alone. A record may take twice as
/// long.
void JsonLibraryAlone(benchmark::State& state) {
    std::string text = frame::ToJson(Big{});
    for (auto _ : state)
        for (int i = 0; i < Times; ++i) text = nlohmann::json::parse(text).dump();
}

BENCHMARK(RecordOf50Fields)->Unit(benchmark::kMillisecond);
BENCHMARK(JsonLibraryAlone)->Unit(benchmark::kMillisecond);

}  // namespace
