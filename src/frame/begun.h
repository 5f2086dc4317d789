#pragma once

#include "frame/saved.h"

namespace frame {

/// What the player has begun stays as it was begun, and new settings hold for the next time. Ask for its
/// settings here at each load, and once more when something else begins. Until it has begun these are the
/// present ones; from then on they are those of that moment, which are stored under the key.
template <class T>
T AsBegun(const std::string& key, bool hasBegun, const T& present) {
    const SavedStringWrapper stored(key);
    if (hasBegun)
        if (auto begun = TryFromJson<T>(stored.Value())) return std::move(*begun);
    stored = ToJson(present);
    return present;
}

}  // namespace frame
