#pragma once

#include <string>
#include <vector>

#include "config/condition_parser.h"
#include "frame/record.h"

namespace config {

struct AttributeConditionPreset {
    std::string Id;
    std::string Condition;
    RECORD(Id, Condition)
};

/// Conditions with a name, which other conditions use like an attribute.
struct ConditionPresets {
    static constexpr char ConfigKey[] = "ConditionPresets";
    std::vector<AttributeConditionPreset> Presets;
    RECORD(Presets)
};

/// Adds a variable for each preset: "True" while its condition holds. An id that is already taken is skipped.
/// A preset that refers to itself, directly or through others, is "False". Both are logged.
void AddPresets(const ConditionPresets& presets, VariableProvider::Variables& variables);

}  // namespace config
