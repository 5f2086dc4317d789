#pragma once

#include <algorithm>
#include <string>

#include "engine/enum_names.h"

namespace engine {

/// All values with a name, in ascending order. Who needs "each of them" never writes them down again:
///
///     for (auto type : engine::EnumValues<CurrencyType>) Reset(type);
template <class Enum>
inline constexpr auto EnumValues = [] {
    constexpr auto& names = EnumNames<Enum>;
    std::array<Enum, names.size() - size_t(std::ranges::count(names, ""))> values{};
    for (size_t number = 0, count = 0; number < names.size(); ++number)
        if (!names[number].empty()) values[count++] = Enum(number);
    return values;
}();

/// The value's name; the number, if there is no name.
template <class Enum>
std::string ToText(Enum value) {
    const auto& names = EnumNames<Enum>;
    const auto number = size_t(value);
    return number < names.size() && !names[number].empty() ? std::string(names[number])
                                                           : std::to_string(int(value));
}

}  // namespace engine
