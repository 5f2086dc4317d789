/*
 * Shrinks a target's picture to half its size three times, each time blitting from the copy
 * before. The linear filter blends neighbouring pixels on each pass, so the last copy is blurred.
 */
#include "engine/unsharp.h"

#include <epoxy/gl.h>

#include <algorithm>

#include "engine/renderer.h"
#include "engine/texture.h"

namespace engine {

Unsharp::Unsharp() = default;
Unsharp::~Unsharp() = default;

unsigned Unsharp::Look(const DrawTarget& target) {
    unsigned from = target.framebuffer;
    int x = target.x, y = target.y, width = target.width, height = target.height;
    for (auto& half : _halves) {
        // 800 x 600 becomes 400 x 300, 200 x 150 and 100 x 75. A target is remade only when its
        // size changes.
        const int halfWidth = std::max(1, width / 2), halfHeight = std::max(1, height / 2);
        if (!half || half->Picture()->Width() != halfWidth || half->Picture()->Height() != halfHeight)
            half = std::make_unique<OffscreenTarget>(halfWidth, halfHeight);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, half->Framebuffer());
        glBlitFramebuffer(x, y, x + width, y + height, 0, 0, halfWidth, halfHeight, GL_COLOR_BUFFER_BIT,
                          GL_LINEAR);
        from = half->Framebuffer();
        // Only the caller's target can have an offset.
        x = y = 0;
        width = halfWidth;
        height = halfHeight;
    }
    glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer);
    return _halves[Halvings - 1]->Picture()->Id();
}

}  // namespace engine
