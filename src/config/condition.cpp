#include "config/condition.h"

#include <nlohmann/json.hpp>

#include "config/player_attributes.h"

namespace config {

ConditionWrapper ConditionWrapper::None() {
    ConditionWrapper none;
    none._isNone = true;
    return none;
}

bool ConditionWrapper::IsTrue() const {
    if (_isNone) return false;
    if (!_compiledCondition) _compiledCondition = GameAttributeValues::Parser().CompileCondition(_condition);
    return (*_compiledCondition)();
}

void WriteJson(frame::JsonWriter& writer, const ConditionWrapper& condition) {
    condition.IsNone() ? writer.WriteNull() : writer.Write(condition.Condition());
}

void ReadJson(const frame::Json& json, ConditionWrapper& condition) {
    const frame::Json* text = &json;
    if (json.is_object()) {
        auto member = json.find("Condition");
        if (member == json.end() || member->is_null()) {
            condition = {};
            return;
        }
        text = &*member;
    }
    condition = text->is_string() ? ConditionWrapper(text->get<std::string>()) : ConditionWrapper::None();
}

}  // namespace config
