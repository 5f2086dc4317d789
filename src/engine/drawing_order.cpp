/*
 * Tells which of two nodes covers the other, first by their effective layers, then by their paths
 * up the tree.
 */
#include "engine/drawing_order.h"

namespace engine {

namespace {

int Depth(const Node& node) {
    int depth = 0;
    for (const Node* parent = node.Parent(); parent; parent = parent->Parent()) ++depth;
    return depth;
}

}  // namespace

Layer DrawnLayer(const Node& node) {
    for (const Node* at = &node; at; at = at->Parent())
        if (at->GetLayer() != Layer::Inherit) return at->GetLayer();
    return Layer::Inherit;
}

bool IsDrawnAbove(const Node& node, const Node& other) {
    Layer layer = DrawnLayer(node), otherLayer = DrawnLayer(other);
    if (layer != otherLayer) return layer > otherLayer;

    // Climb to where both paths meet; there the order of siblings decides.
    const Node *a = &node, *b = &other;
    int depth = Depth(*a), otherDepth = Depth(*b);
    bool deeper = depth > otherDepth;
    for (; depth > otherDepth; --depth) a = a->Parent();
    for (; otherDepth > depth; --otherDepth) b = b->Parent();
    // One node is the other's ancestor, and the descendant lies above; a node compared with itself
    // gives false.
    if (a == b) return deeper;
    while (a->Parent() != b->Parent()) {
        a = a->Parent();
        b = b->Parent();
    }
    // Order outranks the position among siblings. Two separate roots of equal order have no
    // parent, so neither counts as above.
    if (a->Order() != b->Order()) return a->Order() > b->Order();
    return a->Parent() && a->SiblingIndex() > b->SiblingIndex();
}

}  // namespace engine
