/*
 * Covers the node's whole rectangle with one untextured quad of the Backdrop material.
 */
#include "engine/backdrop.h"

#include "engine/batch.h"

namespace engine {

Box Backdrop::Bounds() const {
    return GetNode().Rect();
}

void Backdrop::Draw(Batch& batch) {
    batch.Begin(Material::Backdrop);
    batch.Quad(Bounds(), {});
}

}  // namespace engine
