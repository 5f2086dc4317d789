/*
 * Writes a price as text, either by putting it in the place of the number in one of the store's
 * own texts or by a table of currency formats. FormatPriceFromTemplate takes the first way and
 * turns to ConvertFloatToCultureString when the template holds no number. Both leave the digits to
 * Number. The currency's code is asked for when a format is first needed, and the format found is
 * kept until Initialize sets a new source.
 */
#include "economy/purchases/price_format.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "engine/log.h"
#include "services/analytics/analytics_service.h"

namespace economy::IAPConstants {

namespace {

struct Culture {
    std::string_view iso;
    const char *before, *after;
    char group, point;
    int decimals;
};
// The first entry serves every code that the table does not list, so it must stay in front.
constexpr Culture Cultures[] = {
    {"", "¤", "", ',', '.', 2},       {"USD", "$", "", ',', '.', 2},    {"EUR", "", " €", '.', ',', 2},
    {"GBP", "£", "", ',', '.', 2},    {"JPY", "¥", "", ',', '.', 0},    {"CNY", "¥", "", ',', '.', 2},
    {"KRW", "₩", "", ',', '.', 0},    {"INR", "₹", "", ',', '.', 2},    {"BRL", "R$ ", "", '.', ',', 2},
    {"CAD", "$", "", ',', '.', 2},    {"AUD", "$", "", ',', '.', 2},    {"MXN", "$", "", ',', '.', 2},
    {"TRY", "₺", "", '.', ',', 2},    {"PLN", "", " zł", ' ', ',', 2},  {"UAH", "", " ₴", ' ', ',', 2},
    {"RUB", "", " ₽", ' ', ',', 2}, {"CHF", "CHF ", "", '\'', '.', 2}};

std::function<std::string()> getIso;
const Culture* cached = nullptr;

/// The currency's number format, kept once it is known; the invariant format until then.
const Culture& FetchCulture() {
    if (cached) return *cached;
    try {
        std::string iso = getIso ? getIso() : throw std::logic_error("no source of the currency's code");
        std::ranges::transform(iso, iso.begin(),
                               [](char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; });
        auto found = std::ranges::find(Cultures, std::string_view(iso), &Culture::iso);
        // An unlisted code is kept as the first entry and not looked up again. An exception keeps
        // nothing, so the next price asks for the code once more.
        cached = found == std::end(Cultures) ? Cultures : found;
        return *cached;
    } catch (const std::exception& error) {
        if (auto* analytics = frame::AllServices::Container().Single<services::IAnalyticsService>())
            analytics->SendCustomEvent("iso_error", error.what());
        engine::log::Error("ISO caching error: {}", error.what());
        return Cultures[0];
    }
}

// The separators go in from right to left, so the places still to come do not shift: 1234567 gets
// one at 4 and then at 1, which gives "1,234,567". The loop ends at three digits, so "123" gets
// none in front. The sign is added last and is not counted as a digit.
std::string Number(float price, int decimals, char group, char point) {
    std::string text = fmt::format("{:.{}f}", std::abs(price), decimals);
    size_t end = std::min(text.find('.'), text.size());
    if (end < text.size()) text[end] = point;
    for (size_t i = end; i > 3; i -= 3) text.insert(i - 3, 1, group);
    return (price < 0 ? "-" : "") + text;
}

constexpr std::string_view Blanks[] = {" ", "\t", "\n", "\r", "\f", "\v", "\u00a0", "\u202f"};

/// The length of the blank at the text's beginning. Stores also use non-breaking blanks between thousands.
size_t Blank(std::string_view text) {
    // Lengths are in bytes. In UTF-8 the two non-breaking blanks take two and three bytes, so
    // callers must move on by the length returned.
    for (auto blank : Blanks)
        if (text.starts_with(blank)) return blank.size();
    return 0;
}

/// The same for any character of a number.
size_t InNumber(std::string_view text) {
    bool isInNumber = !text.empty() && std::string_view("0123456789.,").find(text[0]) != text.npos;
    return isInNumber ? 1 : Blank(text);
}

/// The first number in a text, without the blanks around it; empty when blanks come before any number.
std::string_view FirstNumber(std::string_view text) {
    while (!text.empty() && !InNumber(text)) text.remove_prefix(1);
    while (size_t blank = Blank(text)) text.remove_prefix(blank);
    // `end` moves only past digits and signs, so blanks inside the number stay and those behind it
    // do not: "€ 1 234,50 / month" gives "1 234,50".
    size_t end = 0;
    for (size_t at = 0, step; (step = InNumber(text.substr(at))); at += step)
        if (!Blank(text.substr(at))) end = at + step;
    return text.substr(0, end);
}

}  // namespace

void Initialize(std::function<std::string()> source) {
    getIso = std::move(source);
    cached = nullptr;
}

std::string FormatPriceFromTemplate(float price, const std::string& templateLocalizedString) {
    const std::string old(FirstNumber(templateLocalizedString));
    if (old.empty()) return ConvertFloatToCultureString(price);
    // Whichever sign comes last is taken as the decimal one: the comma in "1.234,56", the dot in
    // "1,234.56".
    size_t comma = old.rfind(','), dot = old.rfind('.');
    bool isDecimalComma = comma != std::string::npos && (dot == std::string::npos || comma > dot);
    std::string number = Number(price, 2, ',', isDecimalComma ? ',' : '.');

    std::string result = templateLocalizedString;
    // The search goes on behind the inserted number. Otherwise replacing "1" by "1.00" would find
    // its own "1" again and never end.
    for (size_t at = 0; (at = result.find(old, at)) != std::string::npos; at += number.size())
        result.replace(at, old.size(), number);
    return result;
}

std::string ConvertFloatToCultureString(float price) {
    const Culture& culture = FetchCulture();
    return culture.before + Number(price, culture.decimals, culture.group, culture.point) + culture.after;
}

}  // namespace economy::IAPConstants
