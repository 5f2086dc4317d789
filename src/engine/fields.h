#pragma once

#include <type_traits>

/// A record names its fields once, in the order in which they are stored, the base class's first:
///
///     struct EnergyConfig {
///         int MaxCount = 100;
///         float _period = 60;
///         RECORD(MaxCount, _period)
///     };
///
/// Code that reads or writes records visits that list and gets each field's name and value.
#define RECORD(...)                         \
    template <class FieldVisitor>           \
    void VisitFields(FieldVisitor& visit) { \
        FOR_EACH(RECORD_FIELD, __VA_ARGS__) \
    }
/// The same for a record with a base record.
#define RECORD_OF(Base, ...)                \
    template <class FieldVisitor>           \
    void VisitFields(FieldVisitor& visit) { \
        Base::VisitFields(visit);           \
        FOR_EACH(RECORD_FIELD, __VA_ARGS__) \
    }
#define RECORD_FIELD(field) visit(#field, field);

/// What a record can work with, one rule after another:
///
///     USABLE(AsCount(MaxCount), AsPrice(_price), !Names.empty())
///
/// One wrong number in the remote settings reaches every player at once, so counts that something loops over,
/// durations, sizes and amounts have limits. A number beyond them moves to the nearest one, and costs nothing
/// else. A text that breaks another rule counts as unreadable.
#define USABLE(...)                        \
    const char* MakeUsable() {             \
        using namespace engine::usable;    \
        FOR_EACH(RECORD_RULE, __VA_ARGS__) \
        return nullptr;                    \
    }
#define RECORD_RULE(rule) \
    if (!engine::usable::Holds(rule, #rule)) return #rule;

namespace engine {

/// Whether the value lies between the limits, both included. NaN never does.
constexpr bool Within(const auto& value, auto least, auto most) {
    return value >= least && value <= most;
}

}  // namespace engine

/// The functions for these rules. In a list each number has the limits.
namespace engine::usable {

enum class Number { Kept, Moved };

constexpr bool Holds(bool isHeld, const char*) {
    return isHeld;
}
/// A moved number is told to the log, for whoever writes the settings.
bool Holds(Number number, const char* rule);

/// A number below the least becomes `tooSmall`.
constexpr Number Cut(auto& value, auto least, auto most, auto tooSmall) {
    auto result = Number::Kept;
    if constexpr (requires { value.begin(); }) {
        for (auto& item : value)
            if (Cut(item, least, most, tooSmall) == Number::Moved) result = Number::Moved;
    } else if (!Within(value, least, most)) {
        value = std::remove_reference_t<decltype(value)>(value > most ? most : tooSmall);
        result = Number::Moved;
    }
    return result;
}
constexpr Number Cut(auto& value, auto least, auto most) {
    return Cut(value, least, most, least);
}

inline constexpr int MostCount = 1000, MostAmount = 10'000'000, MostSeconds = 315'360'000;

/// For numbers that something loops over, or shows one by one.
constexpr Number AsCount(auto& value) {
    return Cut(value, 0, MostCount);
}
/// For rewards and scores.
constexpr Number AsAmount(auto& value) {
    return Cut(value, 0, MostAmount);
}
/// For what the player has to pay or to reach: below 0 it is out of reach, and not free.
constexpr Number AsPrice(auto& value, int most = MostAmount) {
    return Cut(value, 0, most, most);
}
/// For seconds, up to ten years. Some settings write -1 for none.
constexpr Number AsDuration(auto& value) {
    return Cut(value, -1, MostSeconds);
}
/// For a position or a size on a page.
constexpr Number AsPlace(auto& vector) {
    const Number x = Cut(vector.x, -10'000, 10'000), y = Cut(vector.y, -10'000, 10'000);
    return x == Number::Moved ? x : y;
}

}  // namespace engine::usable

/// FOR_EACH(macro, a, b, …) expands to macro(a) macro(b) … for up to 342 arguments.
#define FOR_EACH(macro, ...) __VA_OPT__(FOR_EACH_EXPAND(FOR_EACH_STEP(macro, __VA_ARGS__)))
#define FOR_EACH_STEP(macro, first, ...) \
    macro(first) __VA_OPT__(FOR_EACH_AGAIN FOR_EACH_PARENS(macro, __VA_ARGS__))
#define FOR_EACH_AGAIN() FOR_EACH_STEP
#define FOR_EACH_PARENS ()
#define FOR_EACH_EXPAND(...) \
    FOR_EACH_EXPAND4(FOR_EACH_EXPAND4(FOR_EACH_EXPAND4(FOR_EACH_EXPAND4(__VA_ARGS__))))
#define FOR_EACH_EXPAND4(...) \
    FOR_EACH_EXPAND3(FOR_EACH_EXPAND3(FOR_EACH_EXPAND3(FOR_EACH_EXPAND3(__VA_ARGS__))))
#define FOR_EACH_EXPAND3(...) \
    FOR_EACH_EXPAND2(FOR_EACH_EXPAND2(FOR_EACH_EXPAND2(FOR_EACH_EXPAND2(__VA_ARGS__))))
#define FOR_EACH_EXPAND2(...) \
    FOR_EACH_EXPAND1(FOR_EACH_EXPAND1(FOR_EACH_EXPAND1(FOR_EACH_EXPAND1(__VA_ARGS__))))
#define FOR_EACH_EXPAND1(...) __VA_ARGS__
