#include "frame/record.h"

#include <gmock/gmock.h>

#include "frame/custom_transform.h"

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
                             R"({"First":99999999999})", R"({"First":1.5})", ""})
        EXPECT_EQ(FromJson<Prize>(text).First, 1) << text;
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
