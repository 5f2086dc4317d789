#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Text is UTF-8 everywhere. Use these functions to count or cut letters.
namespace engine::Utf8 {

/// Takes the first letter off the text; a broken byte reads as '?'.
uint32_t Next(std::string_view& text);
std::u32string Letters(std::string_view text);
std::string Text(std::u32string_view letters);
/// The letter's length in 16-bit units, in which phones count the length of names.
inline int Units(uint32_t letter) {
    return letter > 0xffff ? 2 : 1;
}

/// Changes only the letters A to Z.
constexpr char LowerCase(char letter) {
    return letter >= 'A' && letter <= 'Z' ? char(letter - 'A' + 'a') : letter;
}
std::string LowerCase(std::string text);
/// Without the blanks of any script before and after it.
std::string Trimmed(std::string_view text);

}  // namespace engine::Utf8
