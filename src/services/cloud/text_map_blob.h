#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace services {

using TextMap = std::map<std::string, std::string>;

/// Texts by name as bytes, in the MS-NRBF format: one array of texts that holds each name and its value.
std::string ToArray(const TextMap& map);
/// Only accepts what ToArray writes: a saved game comes from outside, and the format could describe any
/// object.
std::optional<TextMap> FromArray(std::string_view bytes);

}  // namespace services
