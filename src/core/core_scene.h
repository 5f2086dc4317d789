/*
 * Declares the function that puts the main board under a root.
 */
#pragma once

namespace engine {
class Node;
}

namespace core {

void BuildCoreScene(engine::Node& root);

}  // namespace core
