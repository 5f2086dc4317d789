#pragma once

#include <algorithm>
#include <charconv>
#include <limits>
#include <string>
#include <string_view>
#include <vector>

#include "engine/log.h"
#include "engine/node.h"

/// Small operations that come up all over the game.
namespace frame {

/// The item at that index; null when the index lies outside the list.
template <class List>
auto GetOrNull(List& list, int64_t index) -> decltype(&list[0]) {
    return index >= 0 && size_t(index) < list.size() ? &list[size_t(index)] : nullptr;
}

/// Sorts names: whole numbers come first, by their value, and all others after them in their old order.
inline std::vector<std::string> OrderByTryParseInt(std::vector<std::string> names) {
    std::ranges::stable_sort(names, {}, [](const std::string& name) {
        const char* end = name.data() + name.size();
        int number = 0;
        const auto [stop, error] = std::from_chars(name.data(), end, number);
        return error == std::errc() && stop == end ? int64_t(number) : std::numeric_limits<int64_t>::max();
    });
    return names;
}

/// Gives the node this scale in the world, whatever the scale of its parents.
inline void SetLossyScale(engine::Node& node, engine::Vec2 scale) {
    const engine::Vec2 outer = node.Parent() ? node.Parent()->WorldScale() : engine::Vec2(1);
    node.SetScale({outer.x == 0 ? scale.x : scale.x / outer.x, outer.y == 0 ? scale.y : scale.y / outer.y});
}

/// For a text of any length: devices cut very long lines, so it comes in pieces. They are errors, which the
/// testers' console shows.
inline void LogLong(std::string_view text) {
    constexpr size_t Longest = 8000;
    for (size_t i = 0; i == 0 || i < text.size(); i += Longest)
        engine::log::Error("{}", text.substr(i, Longest));
}

}  // namespace frame
