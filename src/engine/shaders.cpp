/*
 * Keeps the GLSL text of all materials in one table and builds programs from it. BuildProgram
 * joins a shared head, the common text and the material's own pieces, compiles the vertex and
 * fragment sides and links them. LayoutOf hands out the grouping of the corner constants from the
 * same table entry, so that it stands next to the attributes that read them. Failures to compile
 * or link are thrown as std::runtime_error. BuildProgram needs a current OpenGL context.
 */
#include "engine/shaders.h"

#include <epoxy/gl.h>

#include <stdexcept>
#include <string>

namespace engine {

namespace {

// Every corner carries its place, its picture coordinates, its colour and the size of one screen pixel in the
// node's own units; the constants follow.
constexpr const char* CommonVertex = R"(
layout(location = 0) in vec2 aPosition;
layout(location = 1) in vec2 aUv;
layout(location = 2) in vec4 aColor;
layout(location = 3) in float aPixel;
out vec2 uv;
out vec4 tint;
flat out float pixel;
)";

// Shade is only declared here; the material's text is appended after this one and defines it.
// Colours are premultiplied by alpha, so the shaders fade them by scaling the whole vec4. In a
// mask, a pixel with alpha 0.49 is dropped and one with 0.5 stays.
constexpr const char* CommonFragment = R"(
in vec2 uv;
in vec4 tint;
flat in float pixel;
layout(location = 0) out vec4 result;
uniform sampler2D picture;
vec4 Shade();
void main() {
    result = Shade();
#ifdef MASK
    if (result.a < 0.5) discard;
#endif
}
)";

struct Source {
    // The constants are the sum of the groups' counts, where a packed colour counts as one: the
    // rounded rectangle has 4 + 4 + 2 + 5 = 15. The groups follow the attributes from location 4
    // on in order, so all of these must change together.
    MaterialLayout layout;
    const char* attributes;  // declarations and copies, vertex side
    // Runs at the end of main, after the common copies, so it may replace them, as the blurred
    // background does with uv.
    const char* copy;
    const char* fragment;
};

// The material's value is the index, so the entries must stand in the order of these values. The
// table is static, so references to its layouts stay valid until the program ends.
const Source& SourceOf(Material material) {
    // Rounded gives the distance to the outline, negative inside, and Cover turns it into a share
    // of the pixel: 1 from half a pixel inside, 0.5 on the outline, 0 from half a pixel outside.
    // Letters do much the same with the distance from the texture. For a glow, turn takes 16 steps
    // of 0.3927 round the circle, hence the division by 16; an outline takes the largest sample
    // instead. The background weighs neighbours 1, 2, 1 in both directions, which adds up to 16.
    static const Source sources[MaterialCount] = {
        {{0, {}}, "", "", R"(
vec4 Shade() { return texture(picture, uv) * tint; }
)"},
        // Nothing but colour, running from corner to corner: by far the cheapest to fill.
        {{0, {}}, "", "", R"(
vec4 Shade() { return tint; }
)"},
        // Letters: the texture holds distances to the outline, so that one picture is crisp at every size.
        {{2, {{2, false}}}, "layout(location = 4) in vec2 aEdge; flat out vec2 edge;", "edge = aEdge;", R"(
flat in vec2 edge;
vec4 Shade() {
    float distance = texture(picture, uv).r;
    return tint * clamp((distance - edge.x) / (edge.y * pixel) + 0.5, 0.0, 1.0);
}
)"},
        // A rounded rectangle from back to front: soft shadow, hard lower edge, rim, filling.
        {{15, {{4, false}, {4, false}, {2, false}, {1, true}, {1, true}, {1, true}, {1, true}, {1, true}}},
         R"(
layout(location = 4) in vec4 aShape;
layout(location = 5) in vec4 aDepth;
layout(location = 6) in vec2 aMore;
layout(location = 7) in vec4 aTop;
layout(location = 8) in vec4 aBottom;
layout(location = 9) in vec4 aRim;
layout(location = 10) in vec4 aEdge;
layout(location = 11) in vec4 aShadow;
flat out vec4 shape, depth, topColor, bottomColor, rimColor, edgeColor, shadowColor;
flat out vec2 more;
)",
         R"(
shape = aShape; depth = aDepth; more = aMore;
topColor = aTop; bottomColor = aBottom; rimColor = aRim; edgeColor = aEdge; shadowColor = aShadow;
)",
         R"(
flat in vec4 shape, depth, topColor, bottomColor, rimColor, edgeColor, shadowColor;
flat in vec2 more;
float Rounded(vec2 p, vec2 halfSize, float radius) {
    vec2 q = abs(p) - halfSize + radius;
    return length(max(q, 0.0)) + min(max(q.x, q.y), 0.0) - radius;
}
float Cover(float distance) { return clamp(0.5 - distance / pixel, 0.0, 1.0); }
vec4 Shade() {
    vec2 halfSize = shape.xy;
    float radius = shape.z, rim = shape.w, edge = depth.x, soft = depth.y, inner = more.x;
    // A partly filled bar is the overlap of the whole shape and a copy moved aside, so that both ends stay
    // round.
    float outer = max(Rounded(uv, halfSize, radius), Rounded(uv + vec2(more.y, 0.0), halfSize, radius));
    float body = Cover(outer);

    vec4 under = vec4(0.0);
    if (soft > 0.0) {
        float away = Rounded(uv - depth.zw, halfSize, radius);
        float fade = clamp(0.5 - 0.5 * away / soft, 0.0, 1.0);
        under = shadowColor * (fade * fade * (3.0 - 2.0 * fade));
    }
    float thick = Cover(Rounded(uv + vec2(0.0, edge * 0.5), halfSize + vec2(0.0, edge * 0.5), radius)) *
                  step(0.001, edge);
    under = mix(under, edgeColor + under * (1.0 - edgeColor.a), thick);

    float inside = Cover(outer + rim);
    vec4 filling = mix(bottomColor, topColor, clamp(0.5 + 0.5 * uv.y / halfSize.y, 0.0, 1.0));
    if (inner > 0.0) {
        float dark = clamp(1.0 + (outer + rim) / inner, 0.0, 1.0);
        // Multiplying the colour by itself gives a shade that stays as warm as the paper.
        filling = mix(filling, vec4(filling.rgb * filling.rgb, filling.a), dark * dark * 0.8);
    }
    return tint * (rimColor * (body - inside) + filling * inside + under * (1.0 - body));
}
)"},
        // kind: 1 grey, 2 tint, 3 glow, 4 outline, 5 colour in, 6 peel. part is the picture's rectangle in
        // the texture, reach how far a rim goes in it.
        {{9, {{4, false}, {4, false}, {1, true}}},
         R"(
layout(location = 4) in vec4 aPart;
layout(location = 5) in vec4 aHow;
layout(location = 6) in vec4 aEffect;
flat out vec4 part, how, effect;
)",
         "part = aPart; how = aHow; effect = aEffect;",
         R"(
flat in vec4 part, how, effect;
vec4 Inside(vec2 at) {
    vec2 place = (at - part.xy) / (part.zw - part.xy);
    vec2 within = step(vec2(0.0), place) * step(place, vec2(1.0));
    return textureLod(picture, at, 0.0) * within.x * within.y;
}
vec4 Grey(vec4 color) { return vec4(vec3(dot(color.rgb, vec3(0.3, 0.59, 0.11))), color.a); }
vec4 Shade() {
    int kind = int(how.x + 0.5);
    float amount = how.y;
    vec4 color = Inside(uv);
    vec2 place = (uv - part.xy) / (part.zw - part.xy);
    if (kind == 1) color = mix(color, Grey(color), amount);
    if (kind == 2) color = mix(color, vec4(effect.rgb, 1.0) * color.a, amount);
    if (kind == 5) color = mix(color, Grey(color) * 0.6 + vec4(0.4, 0.4, 0.4, 0.4) * color.a, step(amount, place.y));
    if (kind == 6) {
        // The lower right corner is lifted: the picture ends at the fold, and the corner's back lies on it.
        float side = sign(amount + 1e-6);
        vec2 away = normalize(vec2(-side, 1.0));
        float along = dot(place - vec2(0.5 + 0.5 * side, 0.0), away), fold = abs(amount) * 1.5;
        vec2 mirrored = place + 2.0 * (fold - along) * away;
        float back = Inside(part.xy + mirrored * (part.zw - part.xy)).a * step(along, fold * 1.6);
        float light = clamp((along - fold) / max(fold * 0.6, 0.001), 0.0, 1.0);
        vec3 paper = mix(vec3(0.80, 0.77, 0.82), vec3(1.0, 0.99, 0.97), light);
        color = along < fold ? vec4(0.0) : mix(color, vec4(paper, 1.0), back);
    }
    float rings = kind == 3 ? 2.0 : kind == 4 ? 1.0 : 0.0;
    float rim = 0.0;
    for (float ring = 1.0; ring <= rings; ring += 1.0) {
        float found = 0.0;
        for (float turn = 0.0; turn < 6.28; turn += 0.3927)
            found = kind == 4 ? max(found, Inside(uv + vec2(cos(turn), sin(turn)) * how.zw).a)
                              : found + Inside(uv + vec2(cos(turn), sin(turn)) * how.zw * ring / rings).a / 16.0;
        rim += found / rings;
    }
    return tint * (color + effect * rim * (1.0 - color.a));
}
)"},
        // The blurred background, drawn from a copy with few pixels, which are smoothed between neighbours.
        {{0, {}}, "", "uv = aPosition * 0.5 + 0.5;", R"(
vec4 Shade() {
    vec2 pixelSize = 1.0 / vec2(textureSize(picture, 0));
    vec3 sum = vec3(0.0);
    for (float x = -1.0; x <= 1.0; x += 1.0)
        for (float y = -1.0; y <= 1.0; y += 1.0)
            sum += texture(picture, uv + vec2(x, y) * pixelSize).rgb * (2.0 - abs(x)) * (2.0 - abs(y));
    return tint * vec4(sum / 16.0, 1.0);
}
)"},
    };
    return sources[int(material)];
}

unsigned Compile(unsigned kind, const std::string& text) {
    const unsigned shader = glCreateShader(kind);
    const char* source = text.c_str();
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    int good = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
    if (!good) {
        // Starts empty so that the message is valid even if the driver writes nothing; a longer
        // text is cut at 1023 characters.
        char why[1024] = "";
        glGetShaderInfoLog(shader, sizeof why, nullptr, why);
        throw std::runtime_error(std::string("shader: ") + why);
    }
    return shader;
}

}  // namespace

const MaterialLayout& LayoutOf(Material material) {
    return SourceOf(material).layout;
}

unsigned BuildProgram(Material material, bool asMask) {
    const Source& source = SourceOf(material);
    // The version has to be the very first line. Fragment shaders in GLSL ES have no default
    // precision for float, and MASK must be defined before the common text tests it.
    const std::string head =
        "#version 300 es\nprecision highp float;\n" + std::string(asMask ? "#define MASK\n" : "");
    const unsigned vertex =
        Compile(GL_VERTEX_SHADER,
                head + CommonVertex + source.attributes +
                    "void main() { gl_Position = vec4(aPosition, 0.0, 1.0); uv = aUv; tint = aColor;"
                    "pixel = aPixel;" +
                    source.copy + "}");
    // The material's text comes last, because it uses the inputs and the picture that the common
    // text declares.
    const unsigned fragment = Compile(GL_FRAGMENT_SHADER, head + CommonFragment + source.fragment);
    const unsigned program = glCreateProgram();
    glAttachShader(program, vertex);
    glAttachShader(program, fragment);
    glLinkProgram(program);
    // The program keeps attached shaders alive, so this only marks them to go along with it.
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    int good = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &good);
    // Linking fails, for example, when the fragment side reads an input that the vertex side
    // doesn't declare with the same type.
    if (!good) throw std::runtime_error("shaders of one material don't fit together");
    // The caller owns the program and has to delete it. The picture's sampler still has its
    // initial value, texture unit 0.
    return program;
}

}  // namespace engine
