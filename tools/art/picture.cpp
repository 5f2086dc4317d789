/*
 * Turns image files into premultiplied float pictures, reshapes and blends them, and writes them
 * out again as PNG or packed bytes. Sample reads between pixels: Resize averages its results, and
 * Draw uses it to lay a turned, scaled picture over another. A second group works on the
 * silhouette, where a pixel counts as solid from half cover: a two-pass distance transform
 * measures from it, Grown chains two such transforms to widen and smooth it, and Hull wraps it in
 * a few corners.
 */
#include "picture.h"

#include <SDL_image.h>
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>
#include <stdexcept>

namespace art {

namespace {

/// Squared distance to the nearest zero of one row or column (lower envelope of parabolas).
void Transform(float* values, int count, int stride, std::vector<float>& f, std::vector<int>& v,
               std::vector<float>& z) {
    for (int i = 0; i < count; i++) f[i] = values[size_t(i) * stride];
    int k = 0;
    v[0] = 0;
    // The sentinels end both searches: no crossing lies at or below -1e20, so k never drops under
    // 0, and the last parabola reaches on to 1e20. This is why z needs one entry more than there
    // are values.
    z[0] = -1e20f;
    z[1] = 1e20f;
    auto meet = [&](int a, int b) {
        return ((f[a] + float(a) * a) - (f[b] + float(b) * b)) / (2.0f * (a - b));
    };
    for (int q = 1; q < count; q++) {
        // The new parabola hides each earlier one whose stretch would begin at or after the
        // crossing, so those are popped before it is added.
        float s = meet(q, v[k]);
        while (s <= z[k]) s = meet(q, v[--k]);
        v[++k] = q;
        z[k] = s;
        z[k + 1] = 1e20f;
    }
    for (int q = 0, i = 0; q < count; q++) {
        while (z[i + 1] < q) i++;
        values[size_t(q) * stride] = float(q - v[i]) * (q - v[i]) + f[v[i]];
    }
}

// Squared distances add up across the axes, so a pass over the columns and then one over their
// results is enough. The root has to wait until both are done.
std::vector<float> Distance(int width, int height, std::vector<float> start) {
    int longest = std::max(width, height);
    std::vector<float> f(longest), z(longest + 1);
    std::vector<int> v(longest);
    for (int x = 0; x < width; x++) Transform(&start[x], height, width, f, v, z);
    for (int y = 0; y < height; y++) Transform(&start[size_t(y) * width], width, 1, f, v, z);
    for (float& d : start) d = std::sqrt(d);
    return start;
}

// Without a single goal every entry ends near 31623, the root of 1e9. A picture's border is no
// goal, so DistanceInside gives this for a fully solid picture.
std::vector<float> DistanceTo(int width, int height, auto isGoal) {
    std::vector<float> start(size_t(width) * height);
    for (size_t i = 0; i < start.size(); i++) start[i] = isGoal(i) ? 0 : 1e9f;
    return Distance(width, height, std::move(start));
}

}  // namespace

vec4 Picture::Sample(vec2 p) const {
    // After the shift, pixel centres are whole numbers: p.x = 1 gives x = 0 and fx = 0.5, an even
    // mix of the first two pixels.
    p -= vec2(0.5f);
    int x = int(std::floor(p.x)), y = int(std::floor(p.y));
    float fx = p.x - x, fy = p.y - y;
    auto at = [&](int px, int py) {
        return px < 0 || py < 0 || px >= width || py >= height ? vec4(0) : At(px, py);
    };
    return glm::mix(glm::mix(at(x, y), at(x + 1, y), fx), glm::mix(at(x, y + 1), at(x + 1, y + 1), fx), fy);
}

Bounds VisibleBounds(const Picture& picture) {
    // Starts inside out, so a clear picture keeps x1 = 0 and counts as empty.
    Bounds b{picture.width, picture.height, 0, 0};
    for (int y = 0; y < picture.height; y++)
        for (int x = 0; x < picture.width; x++)
            if (picture.At(x, y).a > 0.02f) {
                b.x0 = std::min(b.x0, x), b.x1 = std::max(b.x1, x + 1);
                b.y0 = std::min(b.y0, y), b.y1 = std::max(b.y1, y + 1);
            }
    return b;
}

Picture Load(const std::string& path) {
    SDL_Surface* file = IMG_Load(path.c_str());
    if (!file) throw std::runtime_error(fmt::format("{}: {}", path, IMG_GetError()));
    SDL_Surface* surface = SDL_ConvertSurfaceFormat(file, SDL_PIXELFORMAT_RGBA32, 0);
    SDL_FreeSurface(file);
    if (!surface) throw std::runtime_error(fmt::format("{}: {}", path, SDL_GetError()));
    Picture picture(surface->w, surface->h);
    for (int y = 0; y < surface->h; y++) {
        auto row = static_cast<const uint8_t*>(surface->pixels) + size_t(y) * surface->pitch;
        for (int x = 0; x < surface->w; x++) {
            vec4 c = vec4(row[x * 4], row[x * 4 + 1], row[x * 4 + 2], row[x * 4 + 3]) / 255.0f;
            picture.At(x, y) = vec4(c.r * c.a, c.g * c.a, c.b * c.a, c.a);
        }
    }
    SDL_FreeSurface(surface);
    return picture;
}

void SavePng(const Picture& picture, const std::string& path) {
    SDL_Surface* surface =
        SDL_CreateRGBSurfaceWithFormat(0, picture.width, picture.height, 32, SDL_PIXELFORMAT_RGBA32);
    if (!surface) throw std::runtime_error(fmt::format("{}: {}", path, SDL_GetError()));
    for (int y = 0; y < picture.height; y++) {
        auto row = static_cast<uint8_t*>(surface->pixels) + size_t(y) * surface->pitch;
        for (int x = 0; x < picture.width; x++) {
            vec4 c = picture.At(x, y);
            // Files hold plain colours, so alpha is divided back out; the floor keeps clear pixels
            // from dividing by zero.
            float a = std::max(c.a, 0.001f);
            for (int i = 0; i < 4; i++)
                row[x * 4 + i] = uint8_t(std::clamp(i < 3 ? c[i] / a : c.a, 0.0f, 1.0f) * 255 + 0.5f);
        }
    }
    bool saved = IMG_SavePNG(surface, path.c_str()) == 0;
    SDL_FreeSurface(surface);
    if (!saved) throw std::runtime_error(fmt::format("{}: {}", path, IMG_GetError()));
}

Picture Trim(const Picture& picture, int margin) {
    Bounds b = VisibleBounds(picture);
    if (b.x1 <= b.x0) return Picture(1, 1);
    Picture result(b.x1 - b.x0 + 2 * margin, b.y1 - b.y0 + 2 * margin);
    for (int y = b.y0; y < b.y1; y++)
        std::copy_n(&picture.At(b.x0, y), b.x1 - b.x0, &result.At(margin, y - b.y0 + margin));
    return result;
}

Picture Resize(const Picture& picture, int width, int height) {
    Picture result(width, height);
    // Old pixels per new one. From 100 to 30 wide this is 3.33, so 4 samples a side; when
    // enlarging, one blended sample is enough.
    vec2 step(float(picture.width) / width, float(picture.height) / height);
    // Each new pixel is the mean of a few samples spread over the area it stands for.
    int nx = std::max(1, int(std::ceil(step.x))), ny = std::max(1, int(std::ceil(step.y)));
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            vec4 sum(0);
            for (int j = 0; j < ny; j++)
                for (int i = 0; i < nx; i++)
                    sum += picture.Sample(vec2(x + (i + 0.5f) / nx, y + (j + 0.5f) / ny) * step);
            result.At(x, y) = sum / float(nx * ny);
        }
    return result;
}

Picture Scale(const Picture& picture, float factor) {
    return Resize(picture, std::max(1, int(std::lround(picture.width * factor))),
                  std::max(1, int(std::lround(picture.height * factor))));
}

Picture Flip(const Picture& picture) {
    Picture result = picture;
    for (int y = 0; y < picture.height; y++) std::reverse(&result.At(0, y), &result.At(0, y) + picture.width);
    return result;
}

void Draw(Picture& below, const Picture& top, vec2 center, float scale, float degrees, float alpha) {
    if (scale < 0.7f) {
        // Shrink properly first: sampling alone would skip pixels.
        Picture small = Scale(top, scale);
        // Scale rounds to whole pixels, and the leftover factor makes up for it: a picture 100
        // wide at 0.333 shrinks to 33 and is then drawn at 33.3 / 33 = 1.009.
        return Draw(below, small, center, top.width * scale / small.width, degrees, alpha);
    }
    // The loop goes from target pixel back to source, hence the division by scale. That way
    // enlarging leaves no holes.
    float angle = glm::radians(degrees), c = std::cos(angle) / scale, s = std::sin(angle) / scale;
    float reach = glm::length(vec2(top.width, top.height)) * scale / 2 + 1;
    for (int y = std::max(0, int(center.y - reach)); y < std::min<float>(below.height, center.y + reach); y++)
        for (int x = std::max(0, int(center.x - reach)); x < std::min<float>(below.width, center.x + reach);
             x++) {
            vec2 d = vec2(x + 0.5f, y + 0.5f) - center;
            vec4 color =
                top.Sample(vec2(c * d.x - s * d.y, s * d.x + c * d.y) + vec2(top.width, top.height) * 0.5f) *
                alpha;
            vec4& pixel = below.At(x, y);
            pixel = color + pixel * (1 - color.a);
        }
}

void Recolor(Picture& picture, float hue, float saturation, float brightness) {
    // A turn about the grey axis keeps shades and gloss as they are.
    float angle = glm::radians(hue), c = std::cos(angle), s = std::sin(angle), third = (1 - c) / 3,
          root = std::sqrt(1 / 3.0f) * s;
    for (vec4& p : picture.pixels) {
        vec4 q = p;
        // At 120 degrees third and root are both 0.5, and the weights simply pass red into green,
        // green into blue and blue into red.
        q.r = p.r * (c + third) + p.g * (third - root) + p.b * (third + root);
        q.g = p.r * (third + root) + p.g * (c + third) + p.b * (third - root);
        q.b = p.r * (third - root) + p.g * (third + root) + p.b * (c + third);
        // Saturation moves each channel away from this grey or towards it. Colour is then held to
        // at most alpha, as premultiplied pixels require.
        float grey = q.r * 0.3f + q.g * 0.59f + q.b * 0.11f;
        for (int i = 0; i < 3; i++)
            p[i] = std::clamp((grey + (q[i] - grey) * saturation) * brightness, 0.0f, p.a);
    }
}

std::vector<float> DistanceOutside(const Picture& picture) {
    return DistanceTo(picture.width, picture.height, [&](size_t i) { return picture.pixels[i].a >= 0.5f; });
}

std::vector<float> DistanceInside(const Picture& picture) {
    return DistanceTo(picture.width, picture.height, [&](size_t i) { return picture.pixels[i].a < 0.5f; });
}

// Nothing grows past the picture's edge, so the input needs enough clear margin for the rim.
std::vector<float> Grown(const Picture& picture, float radius, float smooth, float inset) {
    // At twice the size, so that the rim comes out smooth.
    int width = picture.width * 2, height = picture.height * 2;
    Picture twice = Resize(picture, width, height);
    // Grows by radius plus smooth, then measures back from what still lies beyond and takes smooth
    // and inset off. With radius 6, smooth 4 and inset 1 that is 20 doubled pixels out and 10
    // back, a net 5 original pixels. Gaps that closed on the way out stay closed.
    std::vector<float> outside = DistanceOutside(twice);
    float grow = (radius + smooth) * 2;
    std::vector<float> back = DistanceTo(width, height, [&](size_t i) { return outside[i] > grow; });
    std::vector<float> cover(picture.pixels.size());
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            cover[size_t(y / 2) * picture.width + x / 2] +=
                std::clamp(back[size_t(y) * width + x] - (smooth + inset) * 2 + 0.5f, 0.0f, 1.0f) / 4;
    return cover;
}

std::vector<vec2> Hull(const Picture& picture, int most) {
    std::vector<vec2> points;
    vec2 middle(picture.width / 2.0f, picture.height / 2.0f);
    // Only the outermost solid pixels of a row can touch the hull. Their outer corners count, not
    // their centres: solid pixels 3 to 5 give x from 3 to 6.
    for (int y = 0; y < picture.height; y++) {
        int first = -1, last = -1;
        for (int x = 0; x < picture.width; x++)
            if (picture.At(x, y).a >= 0.5f) last = x, first = first < 0 ? x : first;
        if (first < 0) continue;
        for (int edge : {y, y + 1}) {
            points.push_back(vec2(first - middle.x, middle.y - edge));
            points.push_back(vec2(last + 1 - middle.x, middle.y - edge));
        }
    }
    if (points.empty()) return {};

    auto cross = [](vec2 a, vec2 b) { return a.x * b.y - a.y * b.x; };
    std::sort(points.begin(), points.end(),
              [](vec2 a, vec2 b) { return a.x != b.x ? a.x < b.x : a.y < b.y; });
    std::vector<vec2> hull;
    // Builds one half of the hull, dropping points that make no left turn, doubles included. The
    // base protects the half already built, and the last point goes because the other half starts
    // with it.
    auto walk = [&](auto begin, auto end) {
        size_t base = hull.size();
        for (auto p = begin; p != end; ++p) {
            while (hull.size() >= base + 2 &&
                   cross(hull.back() - hull[hull.size() - 2], *p - hull.back()) <= 0)
                hull.pop_back();
            hull.push_back(*p);
        }
        hull.pop_back();
    };
    walk(points.begin(), points.end());
    walk(points.rbegin(), points.rend());

    // Drop the corner that costs the least area until few enough are left.
    while (int(hull.size()) > most) {
        size_t least = 0;
        float smallest = 1e9f;
        for (size_t i = 0; i < hull.size(); i++) {
            vec2 before = hull[(i + hull.size() - 1) % hull.size()], after = hull[(i + 1) % hull.size()];
            // Twice the area lost with this corner. Removing corners only shrinks the shape, so
            // the reduced hull may leave out some of the drawing.
            float area = cross(hull[i] - before, after - hull[i]);
            if (area < smallest) smallest = area, least = i;
        }
        hull.erase(hull.begin() + least);
    }
    return hull;
}

// The bytes stay premultiplied, unlike those that SavePng writes.
engine::PackImage ToPack(const Picture& picture) {
    engine::PackImage image{picture.width, picture.height, {}};
    image.pixels.reserve(picture.pixels.size() * 4);
    for (const vec4& p : picture.pixels)
        for (int i = 0; i < 4; i++)
            image.pixels.push_back(uint8_t(std::clamp(p[i], 0.0f, i < 3 ? p.a : 1.0f) * 255 + 0.5f));
    return image;
}

}  // namespace art
