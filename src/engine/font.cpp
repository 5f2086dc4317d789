#include <SDL2/SDL_ttf.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/game_loop.h"
#include "engine/text.h"
#include "engine/texture.h"

namespace engine {

namespace {

constexpr int Size = 48;   // texels an em
constexpr int Finer = 2;   // outlines are measured on a picture this many times finer
constexpr int Spread = 8;  // texels around a letter, and how far distances reach
constexpr int PageSize = 2048;
constexpr float Far = 1e6f;

// All letters of all fonts share one picture, filled row by row.
struct Page {
    std::shared_ptr<Texture> texture;
    int x = 0, y = 0, rowHeight = 0;
} page;

std::unique_ptr<Font> fonts[2];

/// Fonts for letters that the game's own lacks, in this order: Cyrillic and Greek, East Asian, signs and
/// emoji.
constexpr const char* StandIns[] = {"Comfortaa-Bold.ttf", "DroidSansFallbackFull.ttf", "Symbola_hint.ttf"};
std::vector<TTF_Font*> standIns;

TTF_Font* Open(const std::string& name) {
    if (!TTF_WasInit()) TTF_Init();
    const auto file = GameLoop::ContentFolder() / "fonts" / name;
    TTF_Font* font = TTF_OpenFont(file.c_str(), Size * Finer);
    if (!font) throw std::runtime_error("cannot open " + file.string() + ": " + TTF_GetError());
    TTF_SetFontHinting(font, TTF_HINTING_NONE);
    return font;
}

/// The first font that has the letter, or `own` when none has.
TTF_Font* FindFontWith(uint32_t letter, TTF_Font* own) {
    if (TTF_GlyphIsProvided32(own, letter)) return own;
    if (standIns.empty())
        for (const char* name : StandIns) standIns.push_back(Open(name));
    for (TTF_Font* font : standIns)
        if (TTF_GlyphIsProvided32(font, letter)) return font;
    return own;
}

/// Squared distance to the nearest zero along one line (Felzenszwalb and Huttenlocher).
void Spread1D(float* values, int count, int step, std::vector<float>& copy, std::vector<int>& at,
              std::vector<float>& from) {
    for (int i = 0; i < count; ++i) copy[i] = values[i * step];
    int last = 0;
    at[0] = 0;
    from[0] = -Far;
    from[1] = Far;
    for (int i = 1; i < count; ++i) {
        float meet;
        do {
            const int other = at[last];
            meet = (copy[i] + float(i * i) - copy[other] - float(other * other)) / float(2 * (i - other));
        } while (meet <= from[last] && --last >= 0);
        at[++last] = i;
        from[last] = meet;
        from[last + 1] = Far;
    }
    for (int i = 0, nearest = 0; i < count; ++i) {
        while (from[nearest + 1] < float(i)) ++nearest;
        const int other = at[nearest];
        values[i * step] = float((i - other) * (i - other)) + copy[other];
    }
}

void SpreadDistances(std::vector<float>& grid, int width, int height) {
    const size_t most = size_t(std::max(width, height)) + 1;
    std::vector<float> copy(most), from(most + 1);
    std::vector<int> at(most);
    for (int x = 0; x < width; ++x) Spread1D(&grid[x], height, width, copy, at, from);
    for (int y = 0; y < height; ++y) Spread1D(&grid[size_t(y) * width], width, 1, copy, at, from);
}

}  // namespace

Font& Font::Get(bool heavy) {
    if (!fonts[heavy]) fonts[heavy].reset(new Font(heavy));
    return *fonts[heavy];
}

void Font::CloseAll() {
    for (auto& font : fonts) font.reset();
    for (TTF_Font* font : standIns) TTF_CloseFont(font);
    standIns.clear();
    page = {};
    if (TTF_WasInit()) TTF_Quit();
}

const std::shared_ptr<Texture>& Font::Picture() {
    if (!page.texture) page.texture = std::make_shared<Texture>(PageSize, PageSize, Texture::Format::Alpha);
    return page.texture;
}

Font::Font(bool heavy) : _font(Open(heavy ? "Baloo2_800ExtraBold.ttf" : "Baloo2_600SemiBold.ttf")) {}

bool Font::Has(uint32_t letter) {
    auto* own = static_cast<TTF_Font*>(Get(true)._font);
    return TTF_GlyphIsProvided32(FindFontWith(letter, own), letter);
}

Font::~Font() {
    TTF_CloseFont(static_cast<TTF_Font*>(_font));
}

const Font::Glyph& Font::Find(uint32_t letter) {
    const auto found = _glyphs.find(letter);
    return found != _glyphs.end() ? found->second : _glyphs.emplace(letter, Make(letter)).first->second;
}

float Font::Kerning(uint32_t left, uint32_t right) {
    const auto [entry, isNew] = _kerning.try_emplace(uint64_t(left) << 32 | right, 0.0f);
    if (isNew) {
        const int kerning = TTF_GetFontKerningSizeGlyphs32(static_cast<TTF_Font*>(_font), left, right);
        entry->second = float(kerning) / (Size * Finer);
    }
    return entry->second;
}

Font::Glyph Font::Make(uint32_t letter) {
    auto* font = FindFontWith(letter, static_cast<TTF_Font*>(_font));
    int left = 0, right = 0, bottom = 0, top = 0, advance = 0;
    if (TTF_GlyphMetrics32(font, letter, &left, &right, &bottom, &top, &advance) != 0) return {};
    Glyph glyph;
    glyph.advance = float(advance) / (Size * Finer);
    SDL_Surface* drawn = TTF_RenderGlyph32_Blended(font, letter, {255, 255, 255, 255});
    if (!drawn) return glyph;

    // The surface holds the whole line's height and some empty columns: the letter is where the ink is.
    auto ink = [&](int x, int y) {
        return uint8_t(
            *reinterpret_cast<uint32_t*>(static_cast<uint8_t*>(drawn->pixels) + y * drawn->pitch + x * 4) >>
            24);
    };
    int x0 = drawn->w, x1 = -1, y0 = drawn->h, y1 = -1;
    for (int y = 0; y < drawn->h; ++y)
        for (int x = 0; x < drawn->w; ++x)
            if (ink(x, y)) {
                x0 = std::min(x0, x), x1 = std::max(x1, x);
                y0 = std::min(y0, y), y1 = std::max(y1, y);
            }
    if (x1 < 0) {
        SDL_FreeSurface(drawn);
        return glyph;
    }

    const int width = (x1 - x0) / Finer + 1 + 2 * Spread, height = (y1 - y0) / Finer + 1 + 2 * Spread;
    const int fineWidth = width * Finer, fineHeight = height * Finer;
    std::vector<float> outside(size_t(fineWidth) * fineHeight, Far), inside(outside.size(), 0);
    for (int y = y0; y <= y1; ++y)
        for (int x = x0; x <= x1; ++x) {
            const size_t at = size_t(y - y0 + Spread * Finer) * fineWidth + (x - x0 + Spread * Finer);
            const float cover = float(ink(x, y)) / 255;
            if (cover > 0) outside[at] = std::pow(std::max(0.0f, 0.5f - cover), 2.0f);
            inside[at] = cover >= 1 ? Far : std::pow(std::max(0.0f, cover - 0.5f), 2.0f);
        }
    SDL_FreeSurface(drawn);
    SpreadDistances(outside, fineWidth, fineHeight);
    SpreadDistances(inside, fineWidth, fineHeight);

    std::vector<uint8_t> texels(size_t(width) * height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            float sum = 0;
            for (int fy = 0; fy < Finer; ++fy)
                for (int fx = 0; fx < Finer; ++fx) {
                    const size_t at = size_t(y * Finer + fy) * fineWidth + x * Finer + fx;
                    sum += std::sqrt(inside[at]) - std::sqrt(outside[at]);
                }
            const float distance = sum / (Finer * Finer * Finer * Spread);
            texels[size_t(y) * width + x] = uint8_t(std::clamp(127.5f + 127.5f * distance, 0.0f, 255.0f));
        }

    if (page.x + width > PageSize) {
        page.x = 0;
        page.y += page.rowHeight;
        page.rowHeight = 0;
    }
    if (page.y + height > PageSize) {
        log::Error("No room for the letter {:#x}", letter);
        return glyph;
    }
    Picture()->Upload(0, page.x, page.y, width, height, texels.data());
    const Vec2 corner(page.x, page.y);
    glyph.uv = {(corner + Vec2(0, height)) / float(PageSize), (corner + Vec2(width, 0)) / float(PageSize)};
    page.x += width;
    page.rowHeight = std::max(page.rowHeight, height);

    const Vec2 lowerLeft(float(left), float(top - (height - 2 * Spread) * Finer));
    glyph.box.min = (lowerLeft / float(Finer) - float(Spread)) / float(Size);
    glyph.box.max = glyph.box.min + Vec2(width, height) / float(Size);
    return glyph;
}

}  // namespace engine
