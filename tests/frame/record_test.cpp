#include "frame/record.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include "frame/custom_transform.h"
#include "frame/new_names.h"
#include "frame/saved.h"

namespace frame {
namespace {

enum class Kind { Plain, Golden };

struct Base {
    int First = 1;
    RECORD(First)
};
struct Prize : Base {
    float _weight = 0.1f;
    std::string Name = "prize";
    Kind What = Kind::Plain;
    std::optional<int> Limit;
    std::vector<std::string> Tags;
    std::map<std::string, int> Counts;
    bool Open = true;
    RECORD_OF(Base, _weight, Name, What, Limit, Tags, Counts, Open)
};

TEST(Record, IsWrittenInDeclaredOrderTheBaseFirst) {
    Prize prize;
    prize.Name = "\"a\"\\\n\x01é";
    prize.What = Kind::Golden;
    prize.Tags = {"x", "y"};
    prize.Counts = {{"one", 1}};
    EXPECT_EQ(ToJson(prize),
              R"({"First":1,"_weight":0.1,"Name":"\"a\"\\\n\u0001é","What":1,"Tags":["x","y"],)"
              R"("Counts":{"one":1},"Open":true})");
    Prize back = FromJson<Prize>(ToJson(prize));
    EXPECT_EQ(back.Name, prize.Name);
    EXPECT_EQ(back._weight, 0.1f);
    EXPECT_EQ(back.What, Kind::Golden);
}

TEST(Record, MissingAndNullKeepTheDefaultAndAnyFaultGivesAllDefaults) {
    Prize prize = FromJson<Prize>(R"({"Name":null,"Unknown":[1,{}],"First":7,"Limit":3})");
    EXPECT_EQ(prize.Name, "prize");
    EXPECT_EQ(prize.First, 7);
    EXPECT_EQ(prize.Limit, 3);
    for (const char* text : {R"({"First":7,"Name":5})", R"({"First":7)", R"([])", R"({"First":7,"Tags":[5]})",
                             R"({"First":1.5})", ""})
        EXPECT_EQ(FromJson<Prize>(text).First, 1) << text;
}

TEST(Record, ANameFromTheFutureCostsNothingElse) {
    const auto read = [] { return TryFromJson<Prize>(R"({"Name":"new","What":"Platinum"})"); };
    EXPECT_FALSE(read());
    const NewNamesAllowed fromServers;
    const auto prize = read();
    ASSERT_TRUE(prize);
    EXPECT_EQ(prize->What, Kind(UnknownName));
    EXPECT_EQ(prize->Name, "new");
    EXPECT_EQ(FromJson<Prize>(R"({"What":"Golden"})").What, Kind::Golden);
}

struct Wave {
    int Count = 3;
    float Size = 1;
    std::vector<int> Prices;
    RECORD(Count, Size, Prices)
    USABLE(AsCount(Count), Cut(Size, 0.1f, 10.0f), AsPrice(Prices))
};
struct Waves {
    std::vector<Wave> List;
    RECORD(List)
    USABLE(!List.empty())
};
struct Levels {
    std::vector<Waves> List;
    RECORD(List)
};

TEST(Record, ANumberOutOfRangeBecomesTheLimit) {
    for (const auto& [sent, read] :
         {std::pair(R"({"Count":1000,"Size":0.1,"Prices":[0,5]})", Wave{1000, 0.1f, {0, 5}}),
          {R"({"Count":-1,"Size":0})", {0, 0.1f}},
          {R"({"Count":9999999999,"Size":1e300})", {1000, 10}},
          {R"({"Count":99999999999999999999})", {1000}},
          // Nothing is free that should cost.
          {R"({"Prices":[5,-5]})", {3, 1, {5, 10'000'000}}}}) {
        const auto wave = TryFromJson<Wave>(sent);
        ASSERT_TRUE(wave) << sent;
        EXPECT_EQ(ToJson(*wave), ToJson(read)) << sent;
    }
}

TEST(Record, WhatItCantHoldIsAFault) {
    for (const char* waves : {"{}", R"({"List":[]})", R"({"List":[null]})"}) {
        std::string fault;
        EXPECT_FALSE(TryFromJson<Levels>(fmt::format(R"({{"List":[{}]}})", waves), &fault)) << waves;
        EXPECT_THAT(fault, testing::HasSubstr("!List.empty()")) << waves;
    }
}

TEST(Record, ANullInAListIsNoItem) {
    const auto waves = TryFromJson<Waves>(R"({"List":[null,{"Count":4,"Prices":[null,7]},null]})");
    ASSERT_TRUE(waves);
    EXPECT_EQ(ToJson(*waves), ToJson(Waves{{{4, 1, {7}}}}));
    using Pointers = std::vector<std::shared_ptr<Wave>>;
    EXPECT_EQ(TryFromJson<Pointers>("[null,{}]")->size(), 1u);
}

TEST(Record, OnlyThePlayersOwnListsMayBeVeryLong) {
    auto read = [](size_t count) { return TryFromJson<Waves>(ToJson(Waves{std::vector<Wave>(count)})); };
    EXPECT_TRUE(read(1000));
    EXPECT_FALSE(read(1001));
    engine::Preferences::DeleteAll();
    const SavedRecord<Waves> saved("waves");
    saved.SetValue({std::vector<Wave>(5000)});
    EXPECT_EQ(saved.Value().List.size(), 5000u);
}

TEST(SavedRecord, OneBadItemCostsThatItemAndTheTextIsKept) {
    engine::Preferences::DeleteAll();
    const SavedRecord<Waves> saved("waves");
    const SavedStringWrapper text("waves"), aside("waves_unreadable");
    text = R"({"List":[{"Count":1},{"Count":"x"},{"Count":-5},{"Count":4}]})";
    EXPECT_EQ(saved.Value().List.size(), 3u);
    EXPECT_EQ(saved.Value().List.back().Count, 4);
    EXPECT_EQ(aside.Value(), text.Value() + "\n");

    text = "{broken";
    EXPECT_FALSE(saved.TryValue());
    EXPECT_THAT(aside.Value(), testing::EndsWith("]}\n{broken\n"));
    // Settings stay strict.
    EXPECT_FALSE(TryFromJson<Waves>(R"({"List":[{"Count":"x"}]})"));
}

TEST(Saved, NumbersKeepToTheirLimits) {
    engine::Preferences::DeleteAll();
    const SavedIntWrapper free("number"), count("number", 7, {1, 100});
    free = 100;
    EXPECT_EQ(count, 100);
    free = 1'000'000'000;
    EXPECT_EQ(count, 7);
    EXPECT_FALSE(count.IsHasSaves());
    free = 2'147'483'000;
    free += 1000;
    EXPECT_EQ(free, 2'147'483'647);
}

TEST(Record, Colours) {
    using engine::Color;
    EXPECT_EQ(ToJson(Color{1, 0, 0, 1}), "\"#FF0000FF\"");
    constexpr Color magenta{1, 0, 1, 1};
    std::pair<const char*, Color> cases[] = {{"\"#FF0000FF\"", {1, 0, 0, 1}},
                                             {"\"#00FF00\"", {0, 1, 0, 1}},
                                             {"\"#0F00\"", {0, 1, 0, 0}},
                                             {"\"#zz\"", magenta},
                                             {"\"#12345\"", magenta},
                                             {"5", magenta},
                                             {R"({"r":0,"g":1,"b":0,"a":0.5})", {0, 1, 0, 0.5f}}};
    for (const auto& [text, color] : cases) EXPECT_EQ(TryFromJson<Color>(text), color) << text;
    EXPECT_FALSE(TryFromJson<Color>(R"({"r":0,"g":1,"b":0})"));
}

TEST(Record, Transforms) {
    CustomTransform transform{{1, 2, 0}, {0, 0, 90}, {1, 1, 1}};
    EXPECT_EQ(ToJson(transform),
              R"({"WorldPosition":{"X":1.0,"Y":2.0,"Z":0.0},)"
              R"("EulerAngles":{"X":0.0,"Y":0.0,"Z":90.0},"LocalScale":{"X":1.0,"Y":1.0,"Z":1.0}})");
    EXPECT_EQ(TryFromJson<engine::Vec2>(R"({"x":3,"y":4.5})"), (engine::Vec2{3, 4.5f}));
    EXPECT_FALSE(TryFromJson<engine::Vec2>(R"({"x":3})"));
}

}  // namespace
}  // namespace frame
