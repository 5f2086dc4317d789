/*
 * Times one condition of ten terms in two ways: evaluated again and again from one wrapper, and
 * built from its text before each evaluation. Both register the attribute values first, since the
 * condition reads them by name.
 */
#include <benchmark/benchmark.h>

#include "config/condition.h"
#include "config/player_attributes.h"

using namespace config;

namespace {

constexpr char tenTerms[] =
    "level >= 5 && energy < 100 && hard_curr > 10 && no_ads == false && (segment == Incentivized || campaign "
    "!= x) "
    "&& active_event_ids HAS 13, && rewarded_views <= 1000 && country == US && player_level > 2";

void ProvideAttributes() {
    using namespace AttributeNames;
    // 37 meets each comparison of numbers in the text: from 5, below 100, above 10, up to 1000 and
    // above 2.
    for (const char* name : {Level, Energy, Hard_Curr, RV_Views, PlayerLevel})
        GameAttributeValues::Register(name, [] { return 37; });
    GameAttributeValues::Register(NO_Ads, [] { return false; });
    // "US" is not Incentivized, so the bracket holds only through its second half, campaign != x.
    for (const char* name : {"segment", Campaign, Country})
        GameAttributeValues::Register(name, [] { return std::string("US"); });
    GameAttributeValues::Register(Active_Event_Ids, [] { return std::string(",7,13"); });
}

/// 100,000 of these may take 0.1 s: a microsecond each.
void EvaluateTenTerms(benchmark::State& state) {
    ProvideAttributes();
    ConditionWrapper condition(tenTerms);
    if (!condition.IsTrue()) state.SkipWithError("the condition must hold");
    for (auto _ : state) benchmark::DoNotOptimize(condition.IsTrue());
}
BENCHMARK(EvaluateTenTerms);

void CompileTenTerms(benchmark::State& state) {
    ProvideAttributes();
    // The wrapper is a temporary, so each pass pays for reading the text as well.
    for (auto _ : state) benchmark::DoNotOptimize(ConditionWrapper(tenTerms).IsTrue());
}
BENCHMARK(CompileTenTerms);

}  // namespace
