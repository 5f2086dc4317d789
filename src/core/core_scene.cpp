/*
 * Puts a main board, not yet initialized, under the root; CoreState initializes it.
 */
#include "core/core_scene.h"

#include "core/core_entry_point.h"

namespace core {

void BuildCoreScene(engine::Node& root) {
    root.AddChild("CoreEntryPoint").Add<CoreEntryPoint>();
}

}  // namespace core
