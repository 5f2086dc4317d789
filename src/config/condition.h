#pragma once

#include <functional>
#include <memory>
#include <string>

#include "frame/record.h"

namespace config {

/// A question about the player that a configuration carries, such as "level >= 5 && no_ads == false". It is
/// compiled at the first use and reads the player's present state each time. An empty text is true for every
/// player, and a text that does not compile is false for every player. A configuration can also leave a
/// condition out altogether (null): that never holds, and IsNone() tells it from a false one.
class ConditionWrapper {
  public:
    ConditionWrapper() = default;
    ConditionWrapper(std::string condition) : _condition(std::move(condition)) {}
    ConditionWrapper(const char* condition) : _condition(condition) {}
    ConditionWrapper(bool holds) : _condition(holds ? "true" : "false") {}
    static ConditionWrapper None();

    bool IsTrue() const;
    explicit operator bool() const { return IsTrue(); }
    bool IsNone() const { return _isNone; }
    const std::string& Condition() const { return _condition; }
    const std::string& ToString() const { return _condition; }

  private:
    std::string _condition;
    bool _isNone = false;
    mutable std::shared_ptr<const std::function<bool()>> _compiledCondition;
};

void WriteJson(frame::JsonWriter& writer, const ConditionWrapper& condition);
/// Reads a text, or an object with the member "Condition". Anything else, null too, gives no condition.
void ReadJson(const frame::Json& json, ConditionWrapper& condition);
inline void ReadNull(ConditionWrapper& condition) {
    condition = ConditionWrapper::None();
}

/// The first preset whose condition holds for the player; null when none does.
template <class Presets>
auto FirstThatHolds(const Presets& presets) -> decltype(&*presets.begin()) {
    for (const auto& preset : presets)
        if (preset.Condition.IsTrue()) return &preset;
    return nullptr;
}

}  // namespace config
