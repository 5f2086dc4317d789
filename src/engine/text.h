#pragma once

#include <memory>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/visuals.h"

namespace engine {

/// One cut of the typeface. Letters are made when first needed, as distances to their outline, so that one
/// picture of each is crisp at every size. Other alphabets, signs and emoji come from fonts that stand in for
/// it. All measures are in units of the type size.
class Font {
  public:
    struct Glyph {
        Box box, uv;
        float advance = 0;
    };
    static Font& Get(bool heavy);
    /// Whether any of the fonts can draw it.
    static bool Has(uint32_t letter);
    /// Forgets all fonts, before the window closes.
    static void CloseAll();

    ~Font();
    const Glyph& Find(uint32_t letter);
    float Kerning(uint32_t left, uint32_t right);
    static const std::shared_ptr<Texture>& Picture();
    /// How far the distances of the picture reach, and so the widest outline.
    static constexpr float Reach = 8.0f / 48;

  private:
    explicit Font(bool heavy);
    Glyph Make(uint32_t letter);
    void* _font = nullptr;
    std::unordered_map<uint32_t, Glyph> _glyphs;
    std::unordered_map<uint64_t, float> _kerning;
};

/// Text with its marks understood and every letter in its place, the whole inside a box around (0, 0) whose
/// height and width are `size`.
struct TextLayout {
    struct Letter {
        uint32_t code = 0;
        Sprite sprite;   ///< In place of a letter.
        float size = 1;  ///< First as a factor, in the end in units.
        bool heavy = true, colored = false;
        Color color;
        Vec2 position{0};  ///< Left end of the base line.
        float width = 0;   ///< What it takes of its line.
        float turn = 0;    ///< Radians, on an arc.
        int line = 0;
    };
    std::vector<Letter> letters;
    Vec2 size{0};
};

/// Sizes of 0 don't bound the text.
TextLayout LayOutText(std::string_view text, const TextStyle& style, Vec2 room);

}  // namespace engine
