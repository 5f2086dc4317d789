/*
 * Holds what the window shows and converts between world, canvas and screen units. The setters
 * only store values, and the rest is worked out on each call, so a change counts from the next
 * call on.
 */
#include "engine/view.h"

#include <algorithm>

namespace engine::View {

namespace {

Vec2 pixels{540, 960};
Vec2 seen{5.625f, LongerSide};  // of the world
float match = 0;
float insetTop = 0, insetBottom = 0;

// Screen units a world unit: the screen is 1080 wide whatever the canvas does.
float ScreenScale() {
    return DesignSize.x / seen.x;
}

}  // namespace

Box World() {
    return Box::Around({}, seen);
}
void SetShape(float widthToHeight) {
    // A 3:4 tablet sees 7.5 x 10 units, and turned on its side 10 x 7.5.
    const float shape = std::clamp(widthToHeight, 0.3f, 2.0f);
    seen = LongerSide * (shape > 1 ? Vec2(1, 1 / shape) : Vec2(shape, 1));
}

float CanvasScale() {
    const Vec2 scale = seen / DesignSize;
    // For that upright tablet, match 0 gives a canvas of 1080 x 1440 and match 1 one of 1440 x
    // 1920.
    return Lerp(scale.x, scale.y, match);
}
Vec2 CanvasSize() {
    return seen / CanvasScale();
}
void SetCanvasMatch(float value) {
    match = std::clamp(value, 0.0f, 1.0f);
}

Vec2 WorldToScreen(Vec2 world) {
    return (world - World().min) * ScreenScale();
}
Vec2 ScreenToWorld(Vec2 screen) {
    return screen / ScreenScale() + World().min;
}

int PixelWidth() {
    return int(pixels.x);
}
int PixelHeight() {
    return int(pixels.y);
}
void SetPixelSize(int newWidth, int newHeight) {
    // Leaves the visible world alone, which changes only through SetShape.
    pixels = {std::max(1, newWidth), std::max(1, newHeight)};
}

Box SafeArea() {
    const Vec2 screen = World().Size() * ScreenScale();
    return {{0, insetBottom}, {screen.x, screen.y - insetTop}};
}
void SetSafeInsets(float top, float bottom) {
    insetTop = top;
    insetBottom = bottom;
}

}  // namespace engine::View
