/*
 * Draws pictures and panels into a Batch and renders a node into a sprite of its own. Setters
 * store a value and call Changed, many of them only if it differs. Draw then works out the place
 * from Bounds and picks a material with Begin before it adds quads, since the quads belong to the
 * material begun last. Panels go through AddRoundedRectangle, which leaves a large plain middle to
 * a cheaper material. DrawToSprite finds the area to show, draws it offscreen and wraps the
 * texture as a sprite.
 */
#include "engine/visuals.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/common.hpp>

#include "engine/batch.h"
#include "engine/renderer.h"
#include "engine/texture.h"
#include "engine/view.h"

namespace engine {

namespace {

Vec2 Mix(const Box& box, Vec2 fraction) {
    return box.min + box.Size() * fraction;
}

/// Part of a picture: fractions of it, counted from its lower left corner.
void AddPart(Batch& batch, const Box& place, const Box& uv, const std::array<Vec2, 4>& corners) {
    // The same fractions cut both the place and the texture, so a partly filled picture is cropped
    // and not squeezed.
    Batch::Corner placed[4];
    for (int i = 0; i < 4; ++i) placed[i] = {Mix(place, corners[i]), Mix(uv, corners[i]), 0xffffffff};
    batch.Quad(placed);
}

/// A pie that opens clockwise from the top.
void AddPie(Batch& batch, const Box& place, const Box& uv, float fill) {
    constexpr Vec2 Rim[] = {{0.5f, 1}, {1, 1}, {1, 0}, {0, 0}, {0, 1}, {0.5f, 1}};
    // The share of a full turn at which each rim point is reached. Fill 0.25 draws the whole
    // triangle up to the upper right corner at 0.125, then a second one cut off at the middle of
    // the right side.
    constexpr float Until[] = {0, 0.125f, 0.375f, 0.625f, 0.875f, 1};
    for (int i = 0; i < 5 && fill > Until[i]; ++i) {
        Vec2 end = Rim[i + 1];
        if (fill < Until[i + 1]) {
            const float angle = fill * 6.2831853f;
            const Vec2 ray{std::sin(angle), std::cos(angle)};
            // Dividing by the larger component pushes the ray out to the edge of the unit square.
            end = Vec2(0.5f) + ray * (0.5f / std::max(std::abs(ray.x), std::abs(ray.y)));
        }
        // A triangle is sent as a quad with its last corner doubled.
        AddPart(batch, place, uv, {Vec2(0.5f), Rim[i], end, end});
    }
}

}  // namespace

Visual::Visual() {
    _role = Role::Visual;
}
Visual::~Visual() = default;

Picture::Picture(Sprite sprite, Color color) : _sprite(std::move(sprite)) {
    _color = color;
}
Picture::Picture(std::string_view interfaceSprite, Color color)
    : Picture(Sprites::Get(interfaceSprite), color) {}

void Picture::SetSprite(Sprite sprite) {
    if (_sprite == sprite) return;
    _sprite = std::move(sprite);
    Changed();
}

Picture& Picture::SetKeepShape(bool keep) {
    _keepShape = keep;
    Changed();
    return *this;
}

void Picture::SetFill(float fill) {
    // Clamped before the comparison, so 1.2 on a full picture changes nothing.
    fill = std::clamp(fill, 0.0f, 1.0f);
    if (_fill == fill) return;
    _fill = fill;
    Changed();
}

void Picture::SetFillFrom(FillFrom from) {
    _fillFrom = from;
    Changed();
}

void Picture::SetEffect(const Effect& effect) {
    if (_effect == effect) return;
    _effect = effect;
    Changed();
}

// Draw tiles only if both sides of the tile size are above 0. The offset counts in tiles, not in
// units.
void Picture::SetTiled(Vec2 tileSize, Vec2 offset) {
    if (_tileSize == tileSize && _tileOffset == offset) return;
    _tileSize = tileSize;
    _tileOffset = offset;
    Changed();
}

Box Picture::Bounds() const {
    const Node& node = GetNode();
    const Vec2 own = _sprite ? _sprite->Size() : Vec2(1);
    if (!node.HasRect()) {
        const Vec2 pivot = _sprite ? _sprite->pivot : Vec2(0.5f);
        // The pivot lies at the node's origin: a 2 x 1 sprite with pivot (0.5, 0) spans (-1, 0) to
        // (1, 1).
        return {-own * pivot, own * (Vec2(1) - pivot)};
    }
    const Box rect = node.Rect();
    if (!_keepShape || _tileSize.x > 0 || !_sprite || own.x <= 0 || own.y <= 0) return rect;
    // The smaller ratio makes the whole picture fit: 50 x 50 in a 200 x 100 rectangle becomes 100
    // x 100, centered.
    return Box::Around(rect.Center(), own * std::min(rect.Size().x / own.x, rect.Size().y / own.y));
}

void Picture::Draw(Batch& batch) {
    if (!_sprite || !_sprite->texture || _fill <= 0) return;
    Box place = Bounds(), uv = _sprite->uv;
    const Vec2 size = place.Size();
    if (size.x <= 0 || size.y <= 0) return;

    if (_tileSize.x > 0 && _tileSize.y > 0) {
        batch.Begin(Material::Sprite, _sprite->texture);
        // Counted in tiles from the lower left corner. A width of 250 with tiles of 100 and offset
        // 0.25 gives 2.5 tiles and starts at x = -1, of which only the last quarter shows.
        const Vec2 tiles = size / _tileSize, first = glm::floor(-_tileOffset);
        for (float y = first.y; y < tiles.y - _tileOffset.y; ++y)
            for (float x = first.x; x < tiles.x - _tileOffset.x; ++x) {
                const Vec2 corner = Vec2(x, y) + _tileOffset;
                // Tiles that stick out are clipped to the place, and the texture is cut by the
                // same share below.
                const Vec2 from = glm::max(corner, Vec2(0)), to = glm::min(corner + 1.0f, tiles);
                if (from.x >= to.x || from.y >= to.y) continue;
                batch.Quad({place.min + from * _tileSize, place.min + to * _tileSize},
                           {Mix(uv, from - corner), Mix(uv, to - corner)});
            }
        // Tiled pictures end here, so effects and a partial fill do not apply to them.
        return;
    }

    const bool rim = _effect.kind == Effect::Kind::Glow || _effect.kind == Effect::Kind::Outline;
    if (_effect.kind == Effect::Kind::None) {
        batch.Begin(Material::Sprite, _sprite->texture);
    } else {
        // The effect's amount in texture units: 5 on a width of 100 with a uv width of 0.4 is
        // 0.02.
        const Vec2 reach = Vec2(_effect.amount) / size * uv.Size();
        batch.Begin(Material::Effect, _sprite->texture,
                    {uv.min.x, uv.min.y, uv.max.x, uv.max.y, float(int(_effect.kind)), _effect.amount,
                     reach.x, reach.y, PackColor(_effect.color)});
        if (rim) {
            // Glow and outline show outside the picture, so place and uv grow together; otherwise
            // the picture would be stretched over the larger quad.
            place = {place.min - _effect.amount, place.max + _effect.amount};
            uv = {uv.min - reach, uv.max + reach};
        }
    }
    // A full pie falls through to the single quad below.
    if (_fillFrom == FillFrom::Clockwise && _fill < 1) return AddPie(batch, place, uv, _fill);
    Vec2 from{0}, to{1};
    if (_fillFrom == FillFrom::Left) to.x = _fill;
    if (_fillFrom == FillFrom::Right) from.x = 1 - _fill;
    if (_fillFrom == FillFrom::Bottom) to.y = _fill;
    if (_fillFrom == FillFrom::Top) from.y = 1 - _fill;
    AddPart(batch, place, uv, {from, Vec2(to.x, from.y), to, Vec2(from.x, to.y)});
}

Panel::Panel(const PanelStyle& style) : _style(style) {}

void Panel::SetStyle(const PanelStyle& style) {
    if (_style == style) return;
    _style = style;
    Changed();
}

void Panel::SetFill(float fill) {
    fill = std::clamp(fill, 0.0f, 1.0f);
    if (_fill == fill) return;
    _fill = fill;
    Changed();
}

Box Panel::Bounds() const {
    return GetNode().Rect();
}
void Panel::Draw(Batch& batch) {
    const Vec2 size = GetNode().WorldRect().Size(), screen = View::World().Size();
    // Above 8 % of the visible world, splitting off the plain middle is considered.
    const bool large = size.x * size.y > 0.08f * screen.x * screen.y;
    AddRoundedRectangle(batch, Bounds(), _style, _fill, large);
}

namespace {

/// The part of a panel that shows only the gradient; empty when it is too small to save time.
Box PlainPart(Vec2 half, float radius, const PanelStyle& style) {
    // Only one axis has to clear the rounded corners. Taking the long one costs less area: with
    // half 100 x 300, radius 40 and rim 4, the insets are 6 and 40, which leaves 94 x 260.
    const float thin = style.rim + style.inner + std::min(half.x, half.y) * 0.02f,
                thick = std::max(thin, radius);
    const Vec2 inside = half - (half.x < half.y ? Vec2(thin, thick) : Vec2(thick, thin));
    const bool worthIt = inside.x > 0 && inside.y > 0 && inside.x * inside.y > half.x * half.y * 0.3f;
    return worthIt ? Box{-inside, inside} : Box{};
}

void AddGradient(Batch& batch, Vec2 center, const Box& part, float halfHeight, const PanelStyle& style) {
    auto color = [&](float y) {
        // Measured against the whole panel's half height, so a part gets the colors the full
        // gradient has at its place.
        return PackColor(Lerp(style.bottom, style.top, 0.5f + 0.5f * y / halfHeight));
    };
    const uint32_t below = color(part.min.y), above = color(part.max.y);
    const Box place{center + part.min, center + part.max};
    batch.Begin(Material::Flat);
    batch.Quad({{place.min, {}, below},
                {{place.max.x, place.min.y}, {}, below},
                {place.max, {}, above},
                {{place.min.x, place.max.y}, {}, above}});
}

}  // namespace

void AddRoundedRectangle(Batch& batch, const Box& rect, const PanelStyle& style, float fill, bool large) {
    const Vec2 half = rect.Size() * 0.5f, center = rect.Center();
    if (half.x <= 0 || half.y <= 0 || fill <= 0) return;
    const float radius = std::clamp(style.radius, 0.0f, std::min(half.x, half.y));
    // With no corners or decoration the gradient is enough. Fill 0.25 on half width 100 ends at
    // -50, a quarter of the way across.
    if (radius + style.rim + style.edge + style.shadow + style.inner == 0)
        return AddGradient(batch, center, {-half, {half.x * (2 * fill - 1), half.y}}, half.y, style);

    batch.Begin(Material::Panel, {},
                {half.x, half.y, radius, style.rim, style.edge, style.shadow, style.shadowOffset.x,
                 style.shadowOffset.y, style.inner, (1 - fill) * half.x * 2, PackColor(style.top),
                 PackColor(style.bottom), PackColor(style.rimColor), PackColor(style.edgeColor),
                 PackColor(style.shadowColor)});
    // The shadow and the lower edge reach beyond the rectangle, the soft outermost pixels a little further.
    Vec2 below{0, style.edge}, above{0};
    if (style.shadow > 0) {
        // Shadow 10 with offset (3, -4) needs 7 and 14 below, 13 and 6 above. The maximum keeps an
        // offset larger than the shadow from shrinking the quad.
        below = glm::max(below, style.shadow - style.shadowOffset);
        above = glm::max(above, style.shadow + style.shadowOffset);
    }
    const float border = std::min(half.x, half.y) * 0.05f;
    const Box whole{-half - below - border, half + above + border};
    // A partial fill would cut through the plain middle, so it stays with the panel material.
    const Box plain = large && fill == 1 ? PlainPart(half, radius, style) : Box{};
    // The second box gives each corner's position relative to the center, in the same units as the
    // half size passed above.
    if (plain.max.x <= 0) return batch.Quad({center + whole.min, center + whole.max}, whole);

    // The costly shader works on the border only, in eight pieces that share their corners.
    const Vec2 lines[] = {whole.min, plain.min, plain.max, whole.max};
    for (int x = 0; x < 3; ++x)
        for (int y = 0; y < 3; ++y) {
            const Box piece{{lines[x].x, lines[y].y}, {lines[x + 1].x, lines[y + 1].y}};
            if (x != 1 || y != 1) batch.Quad({center + piece.min, center + piece.max}, piece);
        }
    // Comes last because it begins the flat material, which the eight pieces must not use.
    AddGradient(batch, center, plain, half.y, style);
}

Sprite DrawToSprite(Node& node, int pixelWidth, int pixelHeight) {
    Box area = node.Rect();
    if (area.Size().x <= 0 || area.Size().y <= 0) {
        // A node without a rectangle, such as a board's, is as large as its visuals.
        std::vector<Visual*> visuals;
        node.CollectInChildren(visuals);
        const Affine inverse = node.Matrix().Inverse();
        // Starts inside out, so the first corner sets both ends.
        area = {Vec2(1e9f), Vec2(-1e9f)};
        for (const Visual* visual : visuals) {
            const Affine toNode = inverse * visual->GetNode().Matrix();
            const Box box = visual->Bounds();
            // All four corners count, since under a rotation any of them can be the outermost.
            for (Vec2 corner : {box.min, box.max, Vec2(box.min.x, box.max.y), Vec2(box.max.x, box.min.y)}) {
                area.min = glm::min(area.min, toNode.Apply(corner));
                area.max = glm::max(area.max, toNode.Apply(corner));
            }
        }
        if (visuals.empty()) area = Box::Around({}, Vec2(1));
    }
    return DrawToSprite(node, area, pixelWidth, pixelHeight);
}

Sprite DrawToSprite(Node& node, const Box& area, int pixelWidth, int pixelHeight) {
    OffscreenTarget target(pixelWidth, pixelHeight);
    // The node's own matrix is undone, so its place, turn and scale in the world do not show in
    // the sprite.
    const Affine view = ViewOf(area) * node.Matrix().Inverse();
    const float scale = std::sqrt(std::abs(view.a * view.d - view.b * view.c));
    // The last number before Clear is a length per pixel: if the view maps an unscaled 100 x 100
    // area to a range of 2, the scale is 0.02, and 200 x 200 pixels give 0.5.
    Renderer::Get().Draw(node, {target.Framebuffer(), 0, 0, pixelWidth, pixelHeight, view,
                                2 / (scale * std::sqrt(float(pixelWidth) * pixelHeight)), Clear});
    auto sprite = std::make_shared<SpriteData>();
    sprite->name = node.Name();
    sprite->texture = target.Picture();
    sprite->uv = {Vec2(0), Vec2(1)};
    sprite->pixels = {pixelWidth, pixelHeight};
    // Taken from the width alone, so area and pixels need the same proportions to keep the
    // picture's shape.
    sprite->pixelsPerUnit = pixelWidth / area.Size().x;
    return sprite;
}

}  // namespace engine
