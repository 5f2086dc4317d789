/*
 * Converts between UTF-8 bytes and whole code points, and trims and lowers text. Next decodes one
 * letter, Letters repeats it until the text is empty, and Text encodes the letters again.
 */
#include "engine/utf8.h"

namespace engine::Utf8 {

// The text must not be empty, as its first byte is read at once.
uint32_t Next(std::string_view& text) {
    const auto first = uint8_t(text[0]);
    const size_t length = first < 0x80    ? 1
                          : first >= 0xf8 ? 0
                          : first >= 0xf0 ? 4
                          : first >= 0xe0 ? 3
                          : first >= 0xc2 ? 2
                                          : 0;
    // The mask strips the length bits: for the bytes c3 a9, c3 leaves 3, and 3 << 6 | 0x29 is e9.
    uint32_t code = length == 1 ? first : first & (0x7fu >> length);
    size_t read = length == 0 ? 0 : 1;
    while (read > 0 && read < length && read < text.size() && (uint8_t(text[read]) & 0xc0) == 0x80)
        code = code << 6 | (uint8_t(text[read++]) & 0x3f);
    if (read == 0 || read < length) {
        // Only one byte is dropped, so a letter after a cut sequence survives: e2 41 reads as '?'
        // and 'A'.
        text.remove_prefix(1);
        return '?';
    }
    text.remove_prefix(length);
    return code;
}

std::u32string Letters(std::string_view text) {
    std::u32string letters;
    while (!text.empty()) letters.push_back(Next(text));
    return letters;
}

std::string Text(std::u32string_view letters) {
    std::string text;
    for (const uint32_t code : letters) {
        if (code < 0x80) {
            text += char(code);
            continue;
        }
        const int more = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
        // The shifted mask gives c0, e0 or f0 for 1, 2 or 3 further bytes. U+20AC becomes e2 82
        // ac.
        text += char((0xff00 >> (more + 1) & 0xff) | code >> (6 * more));
        for (int i = more; i-- > 0;) text += char(0x80 | (code >> (6 * i) & 0x3f));
    }
    return text;
}

std::string LowerCase(std::string text) {
    for (char& letter : text) letter = LowerCase(letter);
    return text;
}

std::string Trimmed(std::string_view text) {
    constexpr char32_t Blanks[] =
        U" \t\n\v\f\r\u0085\u00a0\u1680\u2000\u2001\u2002\u2003\u2004\u2005\u2006\u2007\u2008\u2009\u200a"
        U"\u2028\u2029\u202f\u205f\u3000";
    // Decoded first, because many blanks take several bytes; broken bytes therefore come back as
    // '?'.
    const std::u32string letters = Letters(text);
    const size_t first = letters.find_first_not_of(Blanks);
    if (first == letters.npos) return "";
    return Text(std::u32string_view(letters).substr(first, letters.find_last_not_of(Blanks) - first + 1));
}

}  // namespace engine::Utf8
