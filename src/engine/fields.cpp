#include "engine/fields.h"

#include "engine/log.h"

bool engine::usable::Holds(Number number, const char* rule) {
    if (number == Number::Moved) log::Warning("Out of range, so the nearest limit counts: {}", rule);
    return true;
}
