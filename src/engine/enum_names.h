#pragma once

#include <array>
#include <string_view>
#include <utility>

/// The names of an enumeration's values as the code writes them, for texts and settings.
namespace engine {

namespace detail {
template <auto value>
constexpr std::string_view NameOf() {
    std::string_view name = __PRETTY_FUNCTION__;
    name.remove_prefix(name.find("value = ") + 8);
    name = name.substr(0, name.find_first_of(";]"));
    // The compiler writes a number that has no name as a cast.
    if (name.find(')') != name.npos) return {};
    return name.substr(name.rfind(':') + 1);
}
}  // namespace detail

/// All names by value, from 0 to 31; empty for numbers without a name.
template <class Enum>
inline constexpr auto EnumNames = []<int... values>(std::integer_sequence<int, values...>) {
    return std::array{detail::NameOf<Enum(values)>()...};
}
(std::make_integer_sequence<int, 32>());

}  // namespace engine
