/*
 * Pins down how a condition written as text is compiled and evaluated against named player values.
 * The fixture registers a provider for each entry of its values map, and Check builds a
 * ConditionWrapper from each text and compares the result. Tables of texts cover words, numbers,
 * lists, broken syntax and failing values; later tests add presets from settings and conditions
 * stored in JSON records. The registry of providers is global, so the fixture resets it before and
 * after each test.
 */
#include "config/condition.h"

#include <gtest/gtest.h>

#include "config/player_attributes.h"
#include "engine/log.h"
#include "support/settings.h"

using namespace config;

namespace {

struct Question {
    const char* condition;
    bool holds;
};

class ConditionTest : public testing::Test {
  protected:
    ConditionTest() {
        GameAttributeValues::Reset();
        // The provider looks into values when it is asked, so a test can change an entry later and
        // see the new result. The name is copied because the provider outlives this loop.
        for (const auto& [name, value] : values)
            GameAttributeValues::Register(name, [this, name = name] { return values[name]; });
        GameAttributeValues::Register("broken", []() -> int { throw std::runtime_error("no such service"); });
    }
    // The registered providers hold this, so they must be gone before the fixture is.
    ~ConditionTest() override { GameAttributeValues::Reset(); }

    void Check(std::initializer_list<Question> questions) {
        for (const auto& [condition, holds] : questions)
            EXPECT_EQ(ConditionWrapper(condition).IsTrue(), holds) << condition;
    }

    std::map<std::string, std::string> values = {{"level", "10"},
                                                 {"no_ads", "True"},
                                                 {"campaign", ""},
                                                 {"active_event_ids", ",13,7"},
                                                 {"price", " -1,234.5 "}};
};

TEST_F(ConditionTest, WordsAndTexts) {
    // Equality compares texts without regard to case, so 10 is not 10.0, and an unknown name such
    // as levle stands for itself. Unlike >= and <, the == sign needs spaces around it.
    Check({{"", true},
           {"  ", false},
           {"\u00a0true\u2003", true},
           {"true", true},
           {"TRUE", true},
           {"false", false},
           {"1", false},
           {"no_ads", true},
           {"a b", false},
           {"a true", true},
           {"level==10", false},
           {"level == 10", true},
           {"level == 10.0", false},
           {"levle == LEVLE", true},
           {"no_ads == TRUE", true},
           {"no_ads != true", false}});
}

TEST_F(ConditionTest, NumbersAndPriorities) {
    // Read strictly from left to right, "true || false && false" would be false; it holds because
    // && binds tighter. A result in brackets is not the text True: both == and != between the two
    // give false.
    Check({{"level>=9.5", true},
           {"level >= 1e1", true},
           {"level < +11", true},
           {"price<-1234", true},
           {"price > -1235 && price < 0", true},
           {"false && false || true", true},
           {"false && (false || true)", false},
           {"true || false && false", true},
           {"level > 5 == true", true},
           {"(level > 5) == True", false},
           {"(level > 50) == (level > 60)", true},
           {"true != (level > 5)", false}});
}

TEST_F(ConditionTest, ListsOfItems) {
    // A single item is searched as text, so 3 is found inside 13. With a comma whole items are
    // compared: HAS wants all of them present and HAST none, so 7,14 fails both because just 7 is
    // there.
    Check({{"active_event_ids HAS 3", true},
           {"active_event_ids HAS 3,", false},
           {"active_event_ids HAS 13,", true},
           {"active_event_ids HAS 7,13", true},
           {"active_event_ids HAS (7,13)", true},
           {"active_event_ids HAS 7,14", false},
           {"active_event_ids HAST 7,14", false},
           {"active_event_ids HAST 3,14", true},
           {"active_event_ids HAST 5", true},
           {"campaign HAS ,", true},
           {"campaign HAST ,", true}});
}

TEST_F(ConditionTest, WhatDoesNotCompileNeverHoldsAndIsReportedOnce) {
    for (const char* text : {"(level > 5", "level > 5)", "&& true", "level >", "()", "(level > 5) > 3",
                             "(true == true) HAS a", "level HAS no_ads", "true && ("}) {
        ConditionWrapper condition(text);
        // Counted after construction, so the one new error must come from the first IsTrue; the
        // second call has to stay silent.
        int errors = engine::log::ErrorCount();
        EXPECT_FALSE(condition.IsTrue()) << text;
        EXPECT_FALSE(condition.IsTrue()) << text;
        EXPECT_EQ(engine::log::ErrorCount(), errors + 1) << text;
    }
}

TEST_F(ConditionTest, AFailingSideMakesTheWholeConditionFalse) {
    Check({{"true || campaign > 3", false},
           {"true || broken == 1", false},
           {"true || energy > 3", false},  // nobody provides it here
           {"level > inf", false}});
    // A failed evaluation must not stick: the same object is asked again once campaign has become
    // a number.
    ConditionWrapper recovers("campaign > 3");
    EXPECT_FALSE(recovers);
    values["campaign"] = "4";
    EXPECT_TRUE(recovers);
}

TEST_F(ConditionTest, PresetsAreVariablesAndCirclesAreFalse) {
    // Of two presets with the same Id the first wins, and a preset named level doesn't replace the
    // registered value. Merely reading the inner me as false would make "me == false" true, so the
    // whole circle has to fail.
    test::Settings settings({{"ConditionPresets", R"({"Presets": [
        {"Id": "veteran", "Condition": "level > 3"}, {"Id": "veteran", "Condition": "false"},
        {"Id": "level", "Condition": "false"}, {"Id": "me", "Condition": "me == false"},
        {"Id": "a", "Condition": "b == false"}, {"Id": "b", "Condition": "a == false"}]})"}});
    GameAttributeValues::Initialize();
    // All presets that refer to each other in a circle are false.
    Check({{"veteran", true},
           {"veteran == true && level == 10", true},
           {"me", false},
           {"b", false},
           {"a", false},
           {"b", false}});
    values["level"] = "3";
    Check({{"veteran", false}});
}

struct Offer {
    ConditionWrapper Shown = "false";
    ConditionWrapper Hidden = "true";
    RECORD(Shown, Hidden)
};

TEST_F(ConditionTest, InRecords) {
    struct Form {
        const char* json;
        bool isNone, holds;
    };
    // A missing member keeps its default "false", while null or a number gives a condition that is
    // none. An empty text or an empty object always holds.
    for (auto [json, isNone, holds] :
         std::initializer_list<Form>{{R"({})", false, false},
                                     {R"({"Shown": null})", true, false},
                                     {R"({"Shown": 5})", true, false},
                                     {R"({"Shown": ""})", false, true},
                                     {R"({"Shown": "level == 10"})", false, true},
                                     {R"({"Shown": {"Condition": "true"}})", false, true},
                                     {R"({"Shown": {}})", false, true}}) {
        auto offer = frame::FromJson<Offer>(json);
        EXPECT_EQ(offer.Shown.IsNone(), isNone) << json;
        EXPECT_EQ(offer.Shown.IsTrue(), holds) << json;
        // Compares just the truth after a round trip: a none condition is left out of the JSON, so
        // reading it back gives the default "false" and no longer none.
        EXPECT_EQ(offer.Shown.IsTrue(), frame::FromJson<Offer>(frame::ToJson(offer)).Shown.IsTrue() && holds);
    }
    EXPECT_EQ(frame::ToJson(Offer{.Shown = "level > 3", .Hidden = ConditionWrapper::None()}),
              R"({"Shown":"level > 3"})");
}

}  // namespace
