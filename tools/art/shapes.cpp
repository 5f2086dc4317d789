/*
 * Paints shapes described in JSON by turning each into a signed distance function and that into a
 * cover per pixel. DrawAll checks each list entry and hands it to DrawCopies, which calls DrawOne
 * per copy; DrawOne either paints the shape or, for a group, goes back to DrawAll. A Place travels
 * down this path and gathers shifts and sizes, so ParseFigure yields distances and boxes already
 * in pixels. Paint blends straight onto the picture, which makes list order the stacking order.
 * Errors climb the same path and gain a prefix at each level.
 */
#include "shapes.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>
#include <nlohmann/json.hpp>
#include <random>
#include <set>
#include <stdexcept>

namespace art {

namespace {

using nlohmann::json;
using Points = std::vector<vec2>;

/// From shape coordinates to pixels: scaled and moved, never sheared.
struct Place {
    vec2 origin{0};
    float scale = 1;
    // Only points go through here; radii, widths and corner sizes have to be multiplied by scale
    // on their own.
    vec2 operator()(vec2 p) const { return origin + p * scale; }
};

/// Signed distance in pixels, negative inside.
using Shape = std::function<float(vec2)>;

// A shape with the box that encloses it. Paint also takes the box as pivot for turning and as span
// of the colour blend, so a loose box would shift both.
struct Figure {
    Shape distance;
    vec2 min{0}, max{0};
};

vec4 ParseColor(const json& value) {
    std::string text = value.get<std::string>();
    unsigned rgb = 0;
    int used = 0;
    // %n tells how far the number reached: '#12z456' stops after '12', leaves used at 3 and is
    // refused.
    if (text.size() != 7 || std::sscanf(text.c_str(), "#%6x%n", &rgb, &used) != 1 || used != 7)
        throw std::runtime_error(fmt::format("'{}' is no colour like #88cc44", text));
    return vec4(rgb >> 16 & 255, rgb >> 8 & 255, rgb & 255, 255) / 255.0f;
}

vec2 ParsePoint(const json& value) {
    return vec2(value.at(0).get<float>(), value.at(1).get<float>());
}

Points ParsePoints(const json& value, const Place& place, size_t least) {
    Points points;
    for (const json& point : value) points.push_back(place(ParsePoint(point)));
    if (points.size() < least) throw std::runtime_error(fmt::format("needs at least {} points", least));
    return points;
}

/// A soft line through all points (Catmull-Rom).
Points Bend(const Points& points, bool closed) {
    Points result;
    int count = int(points.size());
    auto at = [&](int i) {
        return closed ? points[(i + count) % count] : points[std::clamp(i, 0, count - 1)];
    };
    for (int i = 0; i < (closed ? count : count - 1); i++) {
        vec2 a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
        // Ten steps per segment leave out its end, which is the next segment's start. An open line
        // of 4 points gives 3 * 10 + 1 = 31.
        for (int step = 0; step < 10; step++) {
            float t = step / 10.0f;
            result.push_back(0.5f * (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * t * t +
                                     (3.0f * b - a - 3.0f * c + d) * t * t * t));
        }
    }
    if (!closed) result.push_back(points.back());
    return result;
}

float SegmentDistance(vec2 p, vec2 a, vec2 b) {
    vec2 ab = b - a;
    // The clamp keeps the nearest point on the segment, which rounds the ends of lines; the floor
    // lets two equal points pass without dividing by zero.
    float t = std::clamp(glm::dot(p - a, ab) / std::max(glm::dot(ab, ab), 1e-6f), 0.0f, 1.0f);
    return glm::distance(p, a + ab * t);
}

Figure Around(Shape shape, const Points& points, float margin) {
    Figure figure{std::move(shape), points[0], points[0]};
    for (vec2 p : points) figure.min = glm::min(figure.min, p), figure.max = glm::max(figure.max, p);
    figure.min -= margin;
    figure.max += margin;
    return figure;
}

Figure Polygon(Points points) {
    auto distance = [points](vec2 p) {
        float nearest = 1e9f;
        bool inside = false;
        for (size_t i = 0, j = points.size() - 1; i < points.size(); j = i++) {
            vec2 a = points[i], b = points[j];
            nearest = std::min(nearest, SegmentDistance(p, a, b));
            // Even-odd rule: each edge crossed on the way right flips the state, so an outline
            // that overlaps itself leaves holes. Level edges fail the first test, which also keeps
            // the divisor from zero.
            if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x)
                inside = !inside;
        }
        return inside ? -nearest : nearest;
    };
    return Around(distance, points, 0);
}

Figure Line(Points points, float width) {
    auto distance = [points, width](vec2 p) {
        float nearest = 1e9f;
        for (size_t i = 1; i < points.size(); i++)
            nearest = std::min(nearest, SegmentDistance(p, points[i - 1], points[i]));
        return nearest - width / 2;
    };
    return Around(distance, points, width / 2);
}

Figure Rectangle(vec2 corner, vec2 size, float round) {
    vec2 half = size * 0.5f, middle = corner + half;
    // A 40 by 20 rectangle asked for a radius of 15 gets 10, which makes its ends half circles.
    round = std::min({round, half.x, half.y});
    auto distance = [=](vec2 p) {
        vec2 q = glm::abs(p - middle) - half + round;
        return glm::length(glm::max(q, vec2(0))) + std::min(std::max(q.x, q.y), 0.0f) - round;
    };
    return {distance, corner, corner + size};
}

Figure Ellipse(vec2 middle, vec2 radius) {
    auto distance = [=](vec2 p) {
        vec2 d = p - middle;
        // An estimate that is exact for circles: radius 10 at distance 15 has k = 1.5 and slope =
        // 0.15, which gives 5. The very middle would be 0 / 0, hence its separate answer.
        float k = glm::length(d / radius), slope = glm::length(d / (radius * radius));
        return slope < 1e-6f ? -std::min(radius.x, radius.y) : k * (k - 1) / slope;
    };
    return {distance, middle - radius, middle + radius};
}

Figure Star(vec2 middle, float outer, float inner, int points) {
    Points corners;
    for (int i = 0; i < points * 2; i++) {
        float angle = float(M_PI) * i / points, radius = i % 2 ? inner : outer;
        corners.push_back(middle + vec2(std::sin(angle), -std::cos(angle)) * radius);
    }
    return Polygon(corners);
}

/// Wedges from the middle outwards, each as wide as the gap beside it.
Figure Rays(vec2 middle, float radius, int count) {
    auto distance = [=](vec2 p) {
        vec2 d = p - middle;
        float length = glm::length(d), step = 2 * float(M_PI) / count;
        // Folds all wedges onto one around angle 0. With 12 rays a step is 30 degrees and the
        // wedge takes up 7.5 on either side; times length, the angle becomes pixels along the arc.
        float angle = std::abs(std::remainder(std::atan2(d.y, d.x), step));
        return std::max((angle - step / 4) * length, length - radius);
    };
    return {distance, middle - radius, middle + radius};
}

Figure ParseFigure(const json& shape, const Place& place, const Picture& picture) {
    auto numbers = [&](const char* name, size_t count) {
        auto values = shape[name].get<std::vector<float>>();
        if (values.size() != count) throw std::runtime_error(fmt::format("{} needs {} numbers", name, count));
        return values;
    };
    bool curved = shape.value("curved", false);
    if (shape.contains("fill"))
        return {[](vec2) { return -1e6f; }, vec2(0), vec2(picture.width, picture.height)};
    if (shape.contains("rect")) {
        auto r = numbers("rect", 4);
        return Rectangle(place({r[0], r[1]}), vec2(r[2], r[3]) * place.scale,
                         shape.value("round", 0.0f) * place.scale);
    }
    if (shape.contains("ellipse")) {
        auto e = numbers("ellipse", 4);
        return Ellipse(place({e[0], e[1]}), vec2(e[2], e[3]) * place.scale);
    }
    if (shape.contains("star")) {
        auto s = numbers("star", 5);
        return Star(place({s[0], s[1]}), s[2] * place.scale, s[3] * place.scale, int(s[4]));
    }
    if (shape.contains("rays")) {
        auto r = numbers("rays", 4);
        return Rays(place({r[0], r[1]}), r[2] * place.scale, int(r[3]));
    }
    if (shape.contains("hill")) {
        Points line = Bend(ParsePoints(shape["hill"], place, 2), false);
        // The closing edge lies 10 pixels below the picture to stay out of sight; a vertical
        // colour blend runs down to there as well.
        float bottom = picture.height + 10.0f;
        line.push_back({line.back().x, bottom});
        line.push_back({line.front().x, bottom});
        return Polygon(line);
    }
    if (shape.contains("area")) {
        Points points = ParsePoints(shape["area"], place, 3);
        return Polygon(curved ? Bend(points, true) : points);
    }
    if (shape.contains("line")) {
        Points points = ParsePoints(shape["line"], place, 2);
        return Line(curved ? Bend(points, false) : points, shape.value("width", 10.0f) * place.scale);
    }
    throw std::runtime_error("no such shape");
}

void Paint(Picture& picture, const json& shape, const Place& place) {
    Figure figure = ParseFigure(shape, place, picture);
    if (float rim = shape.value("rim", 0.0f) * place.scale) {
        // Measures from the outline itself, so the rim lies half inside and half outside. The old
        // function is copied into the new one, which otherwise would call itself.
        figure.distance = [solid = figure.distance, rim](vec2 p) { return std::abs(solid(p)) - rim / 2; };
        figure.min -= rim / 2;
        figure.max += rim / 2;
    }
    vec2 middle = (figure.min + figure.max) * 0.5f, half = (figure.max - figure.min) * 0.5f;

    const json color = shape.value("color", json("#ffffff"));
    vec4 first = ParseColor(color.is_array() ? color.at(0) : color);
    vec4 second = ParseColor(color.is_array() ? color.at(1) : color);
    bool fade = shape.value("fade", false), radial = fade || shape.value("radial", false);
    float alpha = shape.value("alpha", 1.0f), soft = std::max(1.0f, shape.value("soft", 0.0f) * place.scale);
    float angle = glm::radians(shape.value("turn", 0.0f)), c = std::cos(angle), s = std::sin(angle);
    auto turned = [&](vec2 p) {
        vec2 d = p - middle;
        return middle + vec2(c * d.x - s * d.y, s * d.x + c * d.y);
    };

    // Once turned, the box may reach as far as half its diagonal in any direction.
    vec2 reach = (angle != 0 ? vec2(glm::length(half)) : half) + soft;
    int x0 = std::max(0.0f, middle.x - reach.x), x1 = std::min(picture.width + 0.0f, middle.x + reach.x + 1);
    int y0 = std::max(0.0f, middle.y - reach.y), y1 = std::min(picture.height + 0.0f, middle.y + reach.y + 1);
    constexpr int Block = 16;
    for (int by = y0; by < y1; by += Block)
        for (int bx = x0; bx < x1; bx += Block) {
            // Distances grow no faster than a step: a block far from the edge is all in or all out.
            float around = figure.distance(turned(vec2(bx, by) + Block / 2.0f));
            // Pixels lie at most 8 * sqrt(2), about 11.3, from the block's middle, so 16 leaves
            // some slack for distances that are estimates. A new shape whose distance climbs much
            // faster than a step would lose whole blocks here.
            if (around > Block + soft) continue;
            bool whole = around < -Block - soft;
            for (int y = by; y < std::min(by + Block, y1); y++)
                for (int x = bx; x < std::min(bx + Block, x1); x++) {
                    vec2 p = turned(vec2(x + 0.5f, y + 0.5f));
                    // Half cover on the edge itself. With soft = 8 a pixel 2 outside gets 0.25,
                    // which the easing below lowers to about 0.16.
                    float cover = whole ? 1 : std::clamp(0.5f - figure.distance(p) / soft, 0.0f, 1.0f);
                    if (soft > 2) cover = cover * cover * (3 - 2 * cover);
                    if (cover <= 0) continue;
                    float t = radial ? glm::length((p - middle) / glm::max(half, vec2(1)))
                                     : (p.y - figure.min.y) / std::max(1.0f, figure.max.y - figure.min.y);
                    vec4& pixel = picture.At(x, y);
                    // The parsed colours have full alpha, so multiplying them by this gives the
                    // premultiplied form that the picture holds.
                    float a = cover * alpha * (fade ? std::clamp(1 - t, 0.0f, 1.0f) : 1);
                    pixel = glm::mix(first, second, std::clamp(t, 0.0f, 1.0f)) * a + pixel * (1 - a);
                }
        }
}

void CheckMembers(const json& shape) {
    // A misspelt member is an error instead of being ignored, so a newly read member has to be
    // listed here too.
    static const std::set<std::string> known{"fill",   "rect",   "ellipse", "hill",   "area",    "line",
                                             "star",   "shapes", "at",      "size",   "round",   "width",
                                             "curved", "color",  "radial",  "fade",   "rays",    "rim",
                                             "alpha",  "soft",   "turn",    "repeat", "scatter", "note"};
    for (auto& [name, value] : shape.items())
        if (!known.count(name)) throw std::runtime_error(fmt::format("unknown member '{}'", name));
}

void DrawAll(Picture& picture, const json& shapes, const Place& place);

void DrawOne(Picture& picture, const json& shape, const Place& place) {
    if (shape.contains("shapes")) {
        // The shift counts in units of the surrounding group. At scale 2, "at" [10, 0] with size
        // 0.5 moves the origin by 20 pixels and draws inside at scale 1.
        vec2 at = shape.contains("at") ? ParsePoint(shape["at"]) : vec2(0);
        DrawAll(picture, shape["shapes"], {place(at), place.scale * shape.value("size", 1.0f)});
    } else {
        Paint(picture, shape, place);
    }
}

void DrawCopies(Picture& picture, const json& shape, const Place& place) {
    if (shape.contains("repeat")) {
        auto r = shape["repeat"].get<std::vector<float>>();
        // Missing rows and dy become 0, and the loop then still draws one row: [5, 20] gives five
        // copies side by side.
        r.resize(4);
        for (int row = 0; row < std::max(1, int(r[2])); row++)
            for (int column = 0; column < int(r[0]); column++)
                DrawOne(picture, shape, {place(vec2(column * r[1], row * r[3])), place.scale});
    } else if (shape.contains("scatter")) {
        auto s = shape["scatter"].get<std::vector<float>>();
        if (s.size() != 6) throw std::runtime_error("scatter needs 6 numbers");
        // Seeded from the recipe's own numbers, so the same recipe is strewn alike run after run.
        std::minstd_rand random(unsigned(s[0] * 7 + s[1] + s[2] * 3 + s[3]));
        auto next = [&] { return (random() % 10007) / 10007.0f; };
        for (int i = 0; i < int(s[0]); i++) {
            // One copy per cell of a loose raster: strewn, yet never in heaps.
            int columns = std::max(1, int(std::lround(std::sqrt(s[0] * s[3] / std::max(1.0f, s[4])))));
            // Twelve copies over 300 by 100 give sqrt(12 * 300 / 100) = 6 columns and 2 rows, so
            // cells of 50 by 50. The 0.9 below keeps each copy's origin inside its own cell.
            int rows = (int(s[0]) + columns - 1) / columns;
            vec2 cell(s[3] / columns, s[4] / rows);
            vec2 at =
                vec2(s[1], s[2]) + cell * vec2(i % columns + next() * 0.9f, i / columns + next() * 0.9f);
            // Shrinking works towards the shape's own (0, 0), so a shape drawn around that point
            // stays where it was strewn.
            DrawOne(picture, shape, {place(at), place.scale * glm::mix(s[5], 1.0f, next())});
        }
    } else {
        DrawOne(picture, shape, place);
    }
}

void DrawAll(Picture& picture, const json& shapes, const Place& place) {
    for (size_t i = 0; i < shapes.size(); i++) {
        try {
            CheckMembers(shapes[i]);
            DrawCopies(picture, shapes[i], place);
        } catch (const std::exception& e) {
            // An error inside groups reads like a path from the outer shape inwards. Shapes before
            // the faulty one are already painted by then.
            throw std::runtime_error(
                fmt::format("shape {} ({}): {}", i + 1, shapes[i].dump().substr(0, 60), e.what()));
        }
    }
}

}  // namespace

void DrawShapes(Picture& picture, const json& shapes, float scale) {
    DrawAll(picture, shapes, {vec2(0), scale});
}

}  // namespace art
