#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace profile {

/// Keeps a name within the rules while it is typed: short, without marks that would enlarge it, and only with
/// letters that can be drawn.
class NicknameValidator {
  public:
    /// The greatest length, in 16-bit units.
    static constexpr int MaxNicknameLength = 20;
    explicit NicknameValidator(std::function<bool(uint32_t letter)> canDraw) : _canDraw(std::move(canDraw)) {}

    struct Answer {
        std::string text;
        bool isTooLong = false;
    };
    /// Returns the text that the field should show: the value without size marks, or the last valid name.
    Answer ValidateNickname(const std::string& value);
    void SetLastValidValue(std::string value) { _lastValidValue = std::move(value); }

    /// Variation selectors say how an emoji looks. They are never drawn themselves.
    static bool IsVariationSelector(uint32_t letter);

  private:
    std::function<bool(uint32_t)> _canDraw;
    std::string _lastValidValue;
};

}  // namespace profile
