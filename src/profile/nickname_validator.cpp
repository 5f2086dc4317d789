#include "profile/nickname_validator.h"

#include <algorithm>
#include <cctype>

#include "engine/utf8.h"

namespace profile {

using namespace engine;

namespace {

/// The length of an opening or closing size mark that begins here; 0: there is none.
size_t SizeMarkAt(std::string_view text) {
    size_t at = 1;
    auto skipBlanks = [&] {
        while (at < text.size() && std::isspace(static_cast<unsigned char>(text[at]))) ++at;
    };
    skipBlanks();
    if (at < text.size() && text[at] == '/') ++at;
    skipBlanks();
    for (char letter : std::string_view("size"))
        if (at >= text.size() || engine::Utf8::LowerCase(text[at++]) != letter) return 0;
    const bool isLongerWord =
        at < text.size() && (std::isalnum(static_cast<unsigned char>(text[at])) || text[at] == '_');
    const size_t end = text.find('>', at);
    return isLongerWord || end == std::string_view::npos ? 0 : end + 1;
}

/// Repeat until none is left: removing one mark may join the parts of another.
std::string WithoutSizeMarks(std::string text) {
    for (size_t at = text.find('<'); at != std::string::npos;) {
        const size_t length = SizeMarkAt(std::string_view(text).substr(at));
        if (length > 0) text.erase(at, length);
        at = text.find('<', length > 0 ? 0 : at + 1);
    }
    return text;
}

}  // namespace

bool NicknameValidator::IsVariationSelector(uint32_t letter) {
    return (letter >= 0xfe00 && letter <= 0xfe0f) || (letter >= 0xe0100 && letter <= 0xe01ef);
}

NicknameValidator::Answer NicknameValidator::ValidateNickname(const std::string& value) {
    // A player may paste a very long text, and removing its marks would stop the game for a while.
    constexpr size_t LongestRead = 1000;
    if (value.size() > LongestRead) return {_lastValidValue, true};
    std::string name = WithoutSizeMarks(value);
    const std::u32string letters = Utf8::Letters(name);
    int units = 0;
    for (uint32_t letter : letters) units += Utf8::Units(letter);
    if (units > MaxNicknameLength) return {_lastValidValue, true};
    const bool canBeDrawn = std::ranges::all_of(
        letters, [this](uint32_t letter) { return IsVariationSelector(letter) || _canDraw(letter); });
    if (canBeDrawn) _lastValidValue = std::move(name);
    return {_lastValidValue};
}

}  // namespace profile
