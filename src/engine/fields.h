#pragma once

/// A record names its fields once, in the order in which they are stored, the base class's first:
///
///     struct EnergyConfig {
///         int MaxCount = 100;
///         float _period = 60;
///         RECORD(MaxCount, _period)
///     };
///
/// Whoever reads or writes records visits that list with each field's name and value.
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
