#include "engine/view.h"

#include <algorithm>

namespace engine::View {

namespace {

Vec2 pixels{540, 960};
float width = 5.625f;  // of the visible world
float match = 0;
float insetTop = 0, insetBottom = 0;

// Screen units a world unit: the screen is 1080 wide whatever the canvas does.
float ScreenScale() {
    return DesignSize.x / width;
}

}  // namespace

Box World() {
    return Box::Around({}, {width, WorldHeight});
}
void SetShape(float widthToHeight) {
    width = WorldHeight * std::clamp(widthToHeight, 0.3f, 2.0f);
}

float CanvasScale() {
    const float byWidth = width / DesignSize.x, byHeight = WorldHeight / DesignSize.y;
    return Lerp(byWidth, byHeight, match);
}
Vec2 CanvasSize() {
    return Vec2(width, WorldHeight) / CanvasScale();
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
