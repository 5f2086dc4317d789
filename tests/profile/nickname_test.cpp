/*
 * Feeds typed names to the validator and compares the cleaned text and the flag for too much
 * length. A refused name gives back the last valid one.
 */
#include <gtest/gtest.h>

#include "profile/nickname_validator.h"

namespace profile {
namespace {

TEST(Nickname, KeepsToTheRules) {
    constexpr uint32_t NotInTheFont = U'ꙮ';
    struct Case {
        std::string typed, shown;
        bool isTooLong = false;
    };
    // Ten foxes are 20 UTF-16 units and pass, while one more sign makes 21 and is too long. Tags
    // that appear only once an inner tag is cut out have to go as well.
    for (const Case& c :
         {Case{"Marigold", "Marigold"},
          {"12345678901234567890", "12345678901234567890"},
          {"123456789012345678901", "Fox", true},
          {"🦊🦊🦊🦊🦊🦊🦊🦊🦊🦊", "🦊🦊🦊🦊🦊🦊🦊🦊🦊🦊"},
          {"🦊🦊🦊🦊🦊🦊🦊🦊🦊🦊!", "Fox", true},
          {"❤️", "❤️"},
          {"Foꙮ", "Fox"},
          {"<size=900>Big</size>", "Big"},
          {"< / SIZE >a<Size>b", "ab"},
          {"<si<size>ze=9>x", "x"},
          {"<si<si<size>ze>ze=9>x</si</size>ze>", "x"},
          {"<sizes>a<b>", "<sizes>a<b>"},
          {"<size=9", "<size=9"},
          {"", ""},
          {std::string(1 << 20, '<'), "Fox", true}}) {
        NicknameValidator rules([](uint32_t letter) { return letter != NotInTheFont; });
        rules.SetLastValidValue("Fox");
        const auto answer = rules.ValidateNickname(c.typed);
        EXPECT_EQ(answer.text, c.shown) << c.typed.substr(0, 50);
        EXPECT_EQ(answer.isTooLong, c.isTooLong) << c.typed.substr(0, 50);
    }
}

// Validating also remembers: the 21 letters bring back "Ab", the later of the two accepted names.
TEST(Nickname, ReturnsToWhatWasFineLast) {
    NicknameValidator rules([](uint32_t) { return true; });
    rules.ValidateNickname("A");
    rules.ValidateNickname("Ab");
    EXPECT_EQ(rules.ValidateNickname(std::string(21, 'x')).text, "Ab");
}

}  // namespace
}  // namespace profile
