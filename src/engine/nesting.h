#pragma once

#include <string_view>

namespace engine {

/// Whether a JSON text is nested deeper than any honest one. Readers are recursive, and such a text could use
/// up their stack.
inline bool IsNestedTooDeep(std::string_view json) {
    constexpr int Most = 100;
    int depth = 0;
    bool isText = false;
    for (size_t i = 0; i < json.size(); ++i) {
        const char c = json[i];
        if (isText) {
            if (c == '\\') ++i;
            isText = c != '"';
        } else if (c == '"') {
            isText = true;
        } else if (c == '[' || c == '{') {
            if (++depth > Most) return true;
        } else if (c == ']' || c == '}') {
            --depth;
        }
    }
    return false;
}

}  // namespace engine
