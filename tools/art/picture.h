#pragma once

#include <algorithm>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <string>
#include <vector>

#include "engine/pack.h"

namespace art {

using glm::vec2;
using glm::vec3;
using glm::vec4;

/// A picture in the making: premultiplied colours from 0 to 1, rows from the top.
struct Picture {
    int width = 0, height = 0;
    std::vector<vec4> pixels;

    Picture() = default;
    Picture(int w, int h) : width(w), height(h), pixels(size_t(w) * h, vec4(0)) {}

    vec4& At(int x, int y) { return pixels[size_t(y) * width + x]; }
    const vec4& At(int x, int y) const { return pixels[size_t(y) * width + x]; }
    /// Clear outside the picture, blended between pixels. (0.5, 0.5) is the middle of the first pixel.
    vec4 Sample(vec2 p) const;
};

/// The smallest rectangle that holds every visible pixel; empty (x1 <= x0) for a clear picture.
struct Bounds {
    int x0, y0, x1, y1;
};
Bounds VisibleBounds(const Picture& picture);

Picture Load(const std::string& path);
void SavePng(const Picture& picture, const std::string& path);

/// A copy without its clear margins, or with `margin` clear pixels around.
Picture Trim(const Picture& picture, int margin = 0);
Picture Resize(const Picture& picture, int width, int height);
Picture Scale(const Picture& picture, float factor);
Picture Flip(const Picture& picture);

/// Draws `top` over `below` with its middle at `center`, turned counter-clockwise.
void Draw(Picture& below, const Picture& top, vec2 center, float scale = 1, float degrees = 0,
          float alpha = 1);

/// Turns every hue by so many degrees and multiplies saturation and brightness.
void Recolor(Picture& picture, float hue, float saturation, float brightness);

/// Distance of each pixel to the nearest one with at least half cover, in pixels; 0 inside.
std::vector<float> DistanceOutside(const Picture& picture);
/// Distance of each pixel to the nearest one with less than half cover; 0 outside.
std::vector<float> DistanceInside(const Picture& picture);

/// How much of each pixel is covered when the picture's silhouette grows by `radius`. Notches and holes
/// narrower than `smooth` close, as scissors would leave them. `inset` then takes so much off all around.
std::vector<float> Grown(const Picture& picture, float radius, float smooth, float inset = 0);

/// The convex hull of what is drawn, at most `most` points, counter-clockwise with y upwards, in pixels from
/// the picture's middle.
std::vector<vec2> Hull(const Picture& picture, int most = 8);

engine::PackImage ToPack(const Picture& picture);

/// One PNG with the `picture` of every entry, to be looked at.
template <class Entry>
void SaveSheet(const std::vector<Entry>& entries, int cell, int columns, const std::string& path) {
    columns = std::min(columns, int(entries.size()));
    Picture sheet(columns * cell, (int(entries.size()) + columns - 1) / columns * cell);
    std::ranges::fill(sheet.pixels, vec4(0.55f, 0.75f, 0.8f, 1));
    for (int i = 0; i < int(entries.size()); ++i) {
        const Picture& picture = entries[size_t(i)].picture;
        const float scale =
            std::min(1.0f, 0.95f * float(cell) / float(std::max(picture.width, picture.height)));
        Draw(sheet, picture, (vec2(i % columns, i / columns) + 0.5f) * float(cell), scale);
    }
    SavePng(sheet, path);
}

}  // namespace art
