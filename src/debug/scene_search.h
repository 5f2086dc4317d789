#pragma once

#include <vector>

#include "engine/node.h"
#include "engine/stage.h"

namespace debug {

/// Everything of a kind that there is, inactive ones too.
template <class T>
std::vector<T*> InScene() {
    std::vector<T*> found;
    engine::Stage::Root().CollectInChildren(found);
    return found;
}

/// Calls with the first one; without any it does nothing.
template <class T, class Use>
void WithFirst(Use use) {
    if (T* found = engine::Stage::Root().GetInChildren<T>()) use(*found);
}

}  // namespace debug
