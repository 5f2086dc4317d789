#pragma once

#include "engine/node.h"

namespace engine {

/// The layer a node is drawn in: its own, or that of the nearest ancestor with one.
Layer DrawnLayer(const Node& node);

/// Whether `node` is drawn after `other` and so covers it: by layer, then by place in the tree.
bool IsDrawnAbove(const Node& node, const Node& other);

}  // namespace engine
