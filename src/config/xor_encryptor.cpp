#include "config/xor_encryptor.h"

#include <stdexcept>

#include "frame/constants.h"

namespace config {

namespace {

constexpr std::string_view Digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string Xor(std::string text) {
    constexpr std::string_view Key = frame::Constants::SMILE_FACE;
    for (size_t i = 0; i < text.size(); ++i) text[i] = char(text[i] ^ Key[i % Key.size()]);
    return text;
}

}  // namespace

std::string XOREncryptor::Encrypt(std::string_view text) {
    std::string bytes = Xor(std::string(text)), result;
    for (size_t i = 0; i < bytes.size(); i += 3) {
        uint32_t group = 0;
        for (size_t j = 0; j < 3; ++j)
            group = group << 8 | (i + j < bytes.size() ? static_cast<unsigned char>(bytes[i + j]) : 0u);
        for (size_t j = 0; j < 4; ++j)
            result += i + j > bytes.size() ? '=' : Digits[group >> (18 - 6 * j) & 63];
    }
    return result;
}

std::string XOREncryptor::Decrypt(std::string_view text) {
    if (text.size() % 4 != 0) throw std::invalid_argument("not a Base64 text");
    size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    text.remove_suffix(padding);
    std::string bytes;
    uint32_t bits = 0;
    int count = 0;
    for (char c : text) {
        size_t digit = Digits.find(c);
        if (digit == Digits.npos) throw std::invalid_argument("not a Base64 text");
        bits = bits << 6 | uint32_t(digit);
        if ((count += 6) >= 8) bytes += char(bits >> (count -= 8) & 255);
    }
    return Xor(std::move(bytes));
}

}  // namespace config
