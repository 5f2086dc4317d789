#pragma once

#include "engine/math.h"

/// One space for everything. The world is seen by a camera that never moves: 10 units high, its middle at (0,
/// 0). Canvases lie in that same view, 1080 logical units wide on a phone, so an interface element has a true
/// world position. Screen points are logical as well, from (0, 0) at the bottom left; the window's pixels
/// never reach the game. What pans or zooms (a book's map) moves its own root node.
namespace engine::View {

constexpr float WorldHeight = 10;
constexpr Vec2 DesignSize{1080, 1920};

/// The whole visible world.
Box World();
/// The device's shape, width to height. A phone keeps it when the window is resized, which shows bars at its
/// sides instead; a tablet turns with the window.
void SetShape(float widthToHeight);
/// The canvas in logical units: 1080 x 1920 on a phone of the design's shape.
Vec2 CanvasSize();
/// Canvas units to world units.
float CanvasScale();
/// 0 keeps the canvas 1080 wide, 1 keeps it 1920 high.
void SetCanvasMatch(float match);

Vec2 WorldToScreen(Vec2 world);
Vec2 ScreenToWorld(Vec2 screen);

/// The window's size in pixels.
int PixelWidth();
int PixelHeight();
void SetPixelSize(int width, int height);

/// What notch and rounded corners leave, in logical screen units.
Box SafeArea();
void SetSafeInsets(float top, float bottom);

}  // namespace engine::View
