#pragma once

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

/// What values a record accepts, one rule after another:
///
///     USABLE(IsCount(MaxCount), _period > 0)
///
/// A text that breaks one counts as unreadable. Counts that something loops over, durations, sizes and
/// amounts need such a rule, because one wrong number in the remote settings reaches every player at once.
#define USABLE(...)                        \
    const char* BrokenRule() const {       \
        using namespace engine::usable;    \
        FOR_EACH(RECORD_RULE, __VA_ARGS__) \
        return nullptr;                    \
    }
#define RECORD_RULE(rule) \
    if (!(rule)) return #rule;

/// The functions for these rules.
namespace engine::usable {

/// Whether the value lies between the limits, both included. NaN never does. In a list every item must.
template <class Value, class Limit>
constexpr bool Within(const Value& value, Limit least, Limit most) {
    if constexpr (requires { value.begin(); }) {
        for (const auto& item : value)
            if (!Within(item, least, most)) return false;
        return true;
    } else {
        return value >= least && value <= most;
    }
}

/// For numbers that something loops over, or shows one by one.
constexpr bool IsCount(const auto& value) {
    return Within(value, 0, 1000);
}
/// For prices, rewards and scores.
constexpr bool IsAmount(const auto& value) {
    return Within(value, 0, 10'000'000);
}
/// For seconds, up to ten years. Some settings write -1 for none.
constexpr bool IsDuration(const auto& value) {
    return Within(value, -1, 315'360'000);
}
/// For a position or a size on a page.
constexpr bool IsPlace(const auto& vector) {
    return Within(vector.x, -10'000, 10'000) && Within(vector.y, -10'000, 10'000);
}

}  // namespace engine::usable

namespace engine {
using usable::Within;
}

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
