#pragma once

#include <vector>

#include "engine/node.h"
#include "engine/stage.h"

namespace debug {

/// All components of this type, also inactive ones.
template <class T>
std::vector<T*> InScene() {
    std::vector<T*> found;
    engine::Stage::Root().CollectInChildren(found);
    return found;
}

/// Calls the function with the first component of this type, if there is one.
template <class T, class Use>
void WithFirst(Use use) {
    if (T* found = engine::Stage::Root().GetInChildren<T>()) use(*found);
}

}  // namespace debug
