#pragma once

#include "engine/math.h"

/// One space for everything. The camera never moves: it shows 10 units of the world along the screen's longer
/// side, with (0, 0) in the middle, so that a tablet has room for as much either way up. Canvases lie in that
/// same view, 1080 logical units wide on a phone, so an interface element has a true world position. Screen
/// points are logical, too, from (0, 0) at the bottom left; the game never sees the window's pixels. A scene
/// that pans or zooms (a book's map) moves its own root node.
namespace engine::View {

constexpr float LongerSide = 10;
constexpr Vec2 DesignSize{1080, 1920};

/// The whole visible world.
Box World();
/// The device's shape, as width divided by height. A phone keeps its shape in a resized window, which then
/// shows bars at the sides; a tablet turns with the window.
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

/// The part of the screen without notch and rounded corners, in logical screen units.
Box SafeArea();
void SetSafeInsets(float top, float bottom);

}  // namespace engine::View
