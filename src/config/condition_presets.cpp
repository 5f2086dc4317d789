#include "config/condition_presets.h"

#include <set>

#include "config/condition.h"
#include "engine/log.h"

namespace config {

namespace {

using References = std::map<std::string, std::vector<std::string>>;

/// Whether the condition of preset `name` uses `target`, directly or through other presets.
bool Reaches(const References& presets, const std::string& name, const std::string& target,
             std::set<std::string>& visited) {
    auto preset = presets.find(name);
    if (preset == presets.end() || !visited.insert(name).second) return false;
    for (const auto& word : preset->second)
        if (word == target || Reaches(presets, word, target, visited)) return true;
    return false;
}

}  // namespace

void AddPresets(const ConditionPresets& presets, VariableProvider::Variables& variables) {
    References references;
    std::vector<const AttributeConditionPreset*> added;
    for (const auto& preset : presets.Presets) {
        if (variables.contains(preset.Id) || references.contains(preset.Id)) {
            engine::log::Error("Condition preset {} is skipped: the name is taken", preset.Id);
            continue;
        }
        references[preset.Id] = Tokenizer::Tokenize(preset.Condition);
        added.push_back(&preset);
    }
    for (const auto* preset : added) {
        std::set<std::string> visited;
        bool isCircle = Reaches(references, preset->Id, preset->Id, visited);
        if (isCircle) engine::log::Error("Condition preset {} refers to itself", preset->Id);
        ConditionWrapper condition = isCircle ? "false" : preset->Condition;
        variables[preset->Id] = std::make_shared<const Variable>(
            [condition] { return std::string(condition.IsTrue() ? "True" : "False"); });
    }
}

}  // namespace config
