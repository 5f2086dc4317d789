/*
 * Turns a JSON description into a picture and gives pictures their looks: a sticker, a pencil
 * drawing, pale colours or an empty slot. MakeObject gets the bare picture from MakeRaw, trims it
 * and then changes it; MakeRaw may go through Combine back to MakeObject, so parts can have parts
 * of their own. MakeScene and Strew lay such objects on a canvas of fixed size. Pixels hold colour
 * already multiplied by alpha, so the code divides by alpha to judge a colour and multiplies by it
 * again at the end.
 */
#include "object.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <glm/common.hpp>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "shapes.h"

namespace art {

namespace {

using nlohmann::json;

const vec4 Paper(1.0f, 0.975f, 0.93f, 1);
const vec4 Pencil(0.45f, 0.39f, 0.5f, 1);

/// The package names its files by code points: 🐖 is 1f416.webp.
Picture LoadSymbol(const std::string& symbol, const std::string& artFolder) {
    std::string name, plainName;
    for (size_t i = 0; i < symbol.size();) {
        unsigned char lead = symbol[i];
        int length = lead < 0x80 ? 1 : lead < 0xe0 ? 2 : lead < 0xf0 ? 3 : 4;
        // The lead byte of UTF-8 tells the length and keeps its low bits. For the pig, f0 9f 90
        // 96, it leaves 0, and the next three bytes append six bits each: 1f, 7d0, 1f416.
        unsigned code = length == 1 ? lead : lead & (0xff >> (length + 1));
        // The second condition keeps a symbol that is cut short from being read past its end.
        for (int k = 1; k < length && i + k < symbol.size(); k++) code = code << 6 | (symbol[i + k] & 0x3f);
        i += length;
        std::string part = fmt::format("{:04x}", code);
        name += (name.empty() ? "" : "-") + part;
        // Whether the file name carries the 'show as picture' mark differs from one to the next.
        if (part != "fe0f") plainName += (plainName.empty() ? "" : "-") + part;
    }
    // The exact name goes first, then the one without marks, then that with a single mark at the
    // end. Plain 2764 is thus also found as 2764-fe0f.
    for (const std::string& candidate : {name, plainName, plainName + "-fe0f"}) {
        std::string path = fmt::format("{}/{}.webp", artFolder, candidate);
        if (std::filesystem::exists(path)) return Load(path);
    }
    throw std::runtime_error(fmt::format(
        "the art package has no object '{}' ({}); if it should, remove node_modules and start again", symbol,
        name));
}

Picture Combine(const json& parts, const std::string& artFolder) {
    constexpr int Size = 256;
    // Twice the unit square each way, so that parts may stick out by half a unit; MakeObject trims
    // what stays empty. The place (0.5, 0.5) becomes (0.5 + 0.5) * 256 = 256, the middle.
    Picture result(Size * 2, Size * 2);
    for (const json& part : parts) {
        Picture object = MakeObject(part, artFolder);
        vec2 at(0.5f);
        float size = 1;
        if (part.is_object()) {
            if (part.contains("at")) at = vec2(part["at"].at(0).get<float>(), part["at"].at(1).get<float>());
            size = part.value("size", 1.0f);
        }
        // The size is a height in units: 0.5 makes a part 128 pixels high, whatever its own
        // resolution.
        Draw(result, object, (at + 0.5f) * float(Size), size * Size / object.height);
    }
    return result;
}

// The first key that fits wins: beside 'of', any 'parts' or 'shapes' are ignored.
Picture MakeRaw(const json& description, const std::string& artFolder) {
    if (description.is_string()) return LoadSymbol(description.get<std::string>(), artFolder);
    if (description.contains("of")) return LoadSymbol(description["of"].get<std::string>(), artFolder);
    if (description.contains("parts")) return Combine(description["parts"], artFolder);
    if (description.contains("shapes")) {
        Picture picture(description.at("canvas").at(0).get<int>(), description.at("canvas").at(1).get<int>());
        DrawShapes(picture, description["shapes"], 1);
        return picture;
    }
    throw std::runtime_error(fmt::format("{}: needs 'of', 'parts' or 'shapes'", description.dump()));
}

float Grey(const vec4& p) {
    // The lower bound keeps an empty pixel from dividing by zero; it comes out as 0.
    return (p.r * 0.3f + p.g * 0.59f + p.b * 0.11f) / std::max(p.a, 0.01f);
}

/// How strongly a pencil would draw here: where brightness or colour changes, and along the edge.
std::vector<float> Lines(const Picture& picture) {
    std::vector<float> lines(picture.pixels.size());
    std::vector<float> inside = DistanceInside(picture);
    for (int y = 0; y < picture.height; y++)
        for (int x = 0; x < picture.width; x++) {
            size_t i = size_t(y) * picture.width + x;
            int x0 = std::max(0, x - 1), x1 = std::min(picture.width - 1, x + 1);
            int y0 = std::max(0, y - 1), y1 = std::min(picture.height - 1, y + 1);
            vec4 dx = picture.At(x1, y) - picture.At(x0, y), dy = picture.At(x, y1) - picture.At(x, y0);
            float change =
                std::sqrt(dx.r * dx.r + dx.g * dx.g + dx.b * dx.b + dy.r * dy.r + dy.g * dy.g + dy.b * dy.b);
            // Close to the edge colour fades along with alpha and would pass for detail, so it
            // counts only deeper than 3 pixels. Changes up to 0.07 are ignored, and from 0.32 on
            // the line has its full 0.8.
            float detail = inside[i] > 3 ? std::clamp((change - 0.07f) * 3.2f, 0.0f, 0.8f) : 0;
            // Full from about 0.1 to 2.9 pixels inside the edge and gone at 3.5.
            float rim = std::clamp(3.2f - std::abs(inside[i] - 1.5f) * 1.6f, 0.0f, 1.0f) * 0.85f;
            lines[i] = std::max(detail, inside[i] > 0 ? rim : 0);
        }
    return lines;
}

}  // namespace

Picture MakeObject(const json& description, const std::string& artFolder) {
    Picture picture = Trim(MakeRaw(description, artFolder));
    if (!description.is_object()) return picture;
    if (description.contains("hue") || description.contains("color") || description.contains("light"))
        Recolor(picture, description.value("hue", 0.0f), description.value("color", 1.0f),
                description.value("light", 1.0f));
    // Alpha in all four channels is white of that opacity, so the colours set above no longer
    // matter.
    if (description.value("silhouette", false))
        for (vec4& pixel : picture.pixels) pixel = vec4(pixel.a);
    // Done before the turn, for flipping afterwards would mirror the tilt as well.
    if (description.value("flip", false)) picture = Flip(picture);
    if (float turn = description.value("turn", 0.0f)) {
        // The diagonal has room for any angle, so no corner is cut off: 30 by 40 needs 50 and gets
        // 52.
        int size = int(std::hypot(picture.width, picture.height)) + 2;
        Picture turned(size, size);
        Draw(turned, picture, vec2(size / 2.0f), 1, turn);
        picture = Trim(turned);
    }
    return picture;
}

/// Each is tilted its own way, and every second one stands a little lower.
void Strew(Picture& scene, const json& description, const std::string& artFolder) {
    constexpr float Turns[] = {15, -12, 8, -18, -10, 12, -16, 10};
    constexpr int Columns = 4;
    // The list is gone through in a circle to fill 16 places: with five objects, the second row
    // begins with the third.
    const json& objects = description.at("of");
    for (int row = 0, i = 0; row < Columns; ++row)
        for (int column = 0; column < Columns; ++column, ++i) {
            // Moved on in each row, so that the same ones don't stand below each other.
            const json& object = objects.at(size_t(column + row * 2) % objects.size());
            // Each object is wrapped as 'of', so it must be a plain symbol. The tilt is made here
            // and not by Draw, so that the height below is that of the tilted figure.
            const Picture silhouette =
                MakeObject({{"of", object}, {"silhouette", true}, {"turn", Turns[(i + row) % 8]}}, artFolder);
            const vec2 at((float(column) + 0.5f) / Columns,
                          (float(row) + 0.4f + float(column % 2) * 0.2f) / Columns);
            Draw(scene, silhouette, at * vec2(scene.width, scene.height),
                 description.at("height").get<float>() / float(silhouette.height), 0,
                 description.at("alpha").get<float>());
        }
}

// Paints from back to front: shapes, strewn figures, parts. Unlike in Combine, 'at' is a share of
// the canvas and 'height' is in pixels; a part without either throws.
Picture MakeScene(const json& description, const std::string& artFolder) {
    const json& canvas = description.at("canvas");
    Picture scene(canvas.at(0).get<int>(), canvas.at(1).get<int>());
    if (description.contains("shapes")) DrawShapes(scene, description["shapes"], 1);
    if (description.contains("strewn")) Strew(scene, description["strewn"], artFolder);
    for (const json& part : description.value("parts", json::array())) {
        const Picture object = MakeObject(part, artFolder);
        const vec2 at(part.at("at").at(0).get<float>(), part.at("at").at(1).get<float>());
        Draw(scene, object, at * vec2(scene.width, scene.height),
             part.at("height").get<float>() / float(object.height), 0, part.value("alpha", 1.0f));
    }
    return scene;
}

Picture DieCut(const Picture& picture, float border, int margin) {
    Picture wide(picture.width + 2 * margin, picture.height + 2 * margin);
    for (int y = 0; y < picture.height; y++)
        std::copy_n(&picture.At(0, y), picture.width, &wide.At(margin, y + margin));
    std::vector<float> paper = Grown(wide, border, border);

    Picture cut(wide.width, wide.height);
    // The paper alone, so that the shadow is measured from its edge and not from the picture's.
    for (size_t i = 0; i < paper.size(); i++) cut.pixels[i] = vec4(paper[i]);
    std::vector<float> away = DistanceOutside(cut);

    Picture result(wide.width, wide.height);
    // The margin must exceed the border, for this is divided by below. The shadow moves down by
    // 0.35 of it and fades over the other 0.65, so it ends within the margin: with 5 and 11, 2
    // rows and 3.9 pixels out of 6.
    float reach = margin - border;
    for (int y = 0; y < wide.height; y++)
        for (int x = 0; x < wide.width; x++) {
            size_t i = size_t(y) * wide.width + x;
            // The light comes from above: the shadow is looked up a little higher.
            int above = std::max(0, y - int(reach * 0.35f));
            float fade = std::clamp(1 - away[size_t(above) * wide.width + x] / (reach * 0.65f), 0.0f, 1.0f);
            vec4 shadow = vec4(0.25f, 0.15f, 0.3f, 1) * (0.32f * fade * fade);
            // Paper over shadow; the next line lays the picture over both.
            vec4 white = vec4(paper[i]) + shadow * (1 - paper[i]);
            result.pixels[i] = wide.pixels[i] + white * (1 - wide.pixels[i].a);
        }
    return result;
}

Picture PencilDrawing(const Picture& picture) {
    Picture result = picture;
    std::vector<float> lines = Lines(picture);
    for (size_t i = 0; i < lines.size(); i++) {
        vec4 paper = Paper * (0.93f + 0.07f * Grey(picture.pixels[i]));
        // The factor has dimmed alpha too, so it is set back before the picture's own alpha is
        // applied.
        paper.a = 1;
        result.pixels[i] = glm::mix(paper, Pencil, lines[i] * 0.75f) * picture.pixels[i].a;
    }
    return result;
}

Picture PaleColor(const Picture& picture) {
    // Flat: every pixel takes the mean of its surroundings, so that gloss and small shades vanish.
    constexpr int Radius = 5;
    // Rows first, then columns: 22 samples for a pixel instead of 121. A pass reads flat and
    // writes row, and they swap only afterwards, so smoothed neighbours don't leak into the same
    // pass.
    Picture flat = picture, row = picture;
    for (int pass = 0; pass < 2; pass++) {
        for (int y = 0; y < flat.height; y++)
            for (int x = 0; x < flat.width; x++) {
                vec4 sum(0);
                float weights = 0;
                for (int k = -Radius; k <= Radius; k++) {
                    int px = pass ? x : std::clamp(x + k, 0, flat.width - 1);
                    int py = pass ? std::clamp(y + k, 0, flat.height - 1) : y;
                    const vec4& other = flat.At(px, py);
                    vec4 d = other - flat.At(x, y);
                    // Unlike pixels hardly count, so edges stay sharp: a difference of 0.1 in one
                    // channel weighs 0.31, one of 0.5 only 0.02. The pixel itself weighs 1, so the
                    // sum can't be zero.
                    float weight = 1 / (1 + 220 * (d.r * d.r + d.g * d.g + d.b * d.b + d.a * d.a));
                    sum += other * weight, weights += weight;
                }
                row.At(x, y) = sum / weights;
            }
        std::swap(flat, row);
    }
    Picture result = picture;
    // Taken from the picture and not from flat, where the small shades that make lines have been
    // smoothed away.
    std::vector<float> lines = Lines(picture);
    for (size_t i = 0; i < lines.size(); i++) {
        float a = picture.pixels[i].a;
        // Alpha is divided out before the mixing, or half-transparent pixels would come out too
        // dark.
        vec4 color = flat.pixels[i] / std::max(flat.pixels[i].a, 0.01f);
        color = glm::mix(color, vec4(vec3(Grey(color)), 1), 0.15f);
        color = glm::mix(color, Paper, 0.62f);
        color.a = 1;
        result.pixels[i] = glm::mix(color, Pencil, lines[i] * 0.3f) * a;
    }
    return result;
}

Picture EmptySlot(const Picture& picture, float border, float line, int margin) {
    Picture wide(picture.width + 2 * margin, picture.height + 2 * margin);
    for (int y = 0; y < picture.height; y++)
        std::copy_n(&picture.At(0, y), picture.width, &wide.At(margin, y + margin));
    // The inner shape is smaller by the line, so outer minus inner is the outline. These and the
    // details are worked out before the loop writes over wide.
    std::vector<float> outer = Grown(wide, border, border), inner = Grown(wide, border, border, line);
    std::vector<float> details = Lines(wide);
    const vec4 ink(0.42f, 0.36f, 0.47f, 1);
    for (size_t i = 0; i < outer.size(); i++) {
        // A trace of the drawing inside helps where the outline alone says little.
        float drawn = std::max(outer[i] - inner[i], wide.pixels[i].a * details[i] * 0.13f);
        // Ink over white of 0.78 opacity, so that the ground shows through the slot a little.
        wide.pixels[i] = ink * drawn + vec4(0.78f * inner[i]) * (1 - drawn);
    }
    return wide;
}

}  // namespace art
