#pragma once

#include <memory>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/visuals.h"

namespace engine {

/// One cut of the typeface. A letter is made when it is first needed, as distances to its outline, so that
/// one picture is crisp at every size. Letters that the typeface lacks come from other fonts. All measures
/// are in units of the type size.
class Font {
  public:
    struct Glyph {
        Box box, uv;
        float advance = 0;
    };
    static Font& Get(bool heavy);
    /// Whether any of the fonts can draw the letter.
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
        Sprite sprite;   ///< Drawn instead of a letter.
        float size = 1;  ///< A factor while reading, in the finished layout in units.
        bool heavy = true, colored = false;
        Color color;
        Vec2 position{0};  ///< Left end of the base line.
        float width = 0;   ///< The letter's width on its line.
        float turn = 0;    ///< Radians, on an arc.
        int line = 0;
    };
    std::vector<Letter> letters;
    Vec2 size{0};
};

/// A size of 0 means any width or height.
TextLayout LayOutText(std::string_view text, const TextStyle& style, Vec2 room);

}  // namespace engine
