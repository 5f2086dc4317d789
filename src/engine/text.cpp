/*
 * Turns text with marks into placed letters and draws them. Reader gives each letter a size
 * factor, PlaceLetters breaks and aligns the lines for one type size, and LayOutText repeats that
 * with smaller sizes until the text fits, then turns the factors into units and bends the lines if
 * asked. Label keeps the finished layout until its text, its style or the size of its node's rect
 * changes. Draw reads that layout in several passes, from the shadow at the back to the sprites in
 * front.
 */
#include "engine/text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>
#include <string>

#include "engine/batch.h"
#include "engine/utf8.h"

namespace engine {

namespace {

constexpr float LineHeight = 1.22f;
constexpr float CapHeight = 0.62f;  // The eye takes the middle of capitals and digits for the text's middle.

struct NamedStyle {
    Color color;
    float sizeFactor;
};
std::unordered_map<std::string, NamedStyle>& NamedStyles() {
    static std::unordered_map<std::string, NamedStyle> styles;
    return styles;
}

/// Reads marks and letters. At this stage a letter's size is a factor of the style's size.
class Reader {
  public:
    Reader(std::string_view text, const TextStyle& style) : _text(text), _style(style) {
        // The bottom entry has no name and holds the style's own weight. It stays for the whole
        // reading, so _open.back() is always there.
        _open.push_back({.look = {.heavy = style.heavy}});
    }

    std::vector<TextLayout::Letter> Read() {
        while (!_text.empty()) {
            // A '<' that starts no understood mark falls through and is read as an ordinary
            // letter, as in "1 < 2".
            if (_style.marks && _text[0] == '<' && ReadMark()) continue;
            Letter letter = _open.back().look;
            letter.code = Utf8::Next(_text);
            if (letter.code != '\r') _letters.push_back(std::move(letter));
        }
        return std::move(_letters);
    }

  private:
    using Letter = TextLayout::Letter;
    struct Mark {
        std::string_view name;
        Letter look;
    };

    bool ReadMark() {
        const size_t end = _text.find('>');
        if (end == std::string_view::npos) return false;
        const std::string_view inside = _text.substr(1, end - 1);
        const bool understood = inside.starts_with('/') ? Close(inside.substr(1)) : Open(inside);
        if (understood) _text.remove_prefix(end + 1);
        return understood;
    }

    bool Close(std::string_view name) {
        // Just the innermost open mark can be closed; a closing b while size is still open stays
        // as text. The size test keeps a closing mark with an empty name from matching the
        // nameless bottom entry.
        if (_open.size() < 2 || _open.back().name != name) return false;
        _open.pop_back();
        return true;
    }

    bool Open(std::string_view mark) {
        const size_t equals = std::min(mark.find('='), mark.size());
        const std::string_view name = mark.substr(0, equals);
        std::string_view value = mark.substr(std::min(equals + 1, mark.size()));
        if (value.size() > 1 && value.front() == '"' && value.back() == '"')
            value = value.substr(1, value.size() - 2);
        Letter look = _open.back().look;
        if (name == "b" && value.empty()) {
            look.heavy = true;
        } else if (name == "color") {
            uint32_t rgb = 0;
            if (value.size() != 7 || value[0] != '#') return false;
            if (std::from_chars(value.data() + 1, value.data() + 7, rgb, 16).ptr != value.data() + 7)
                return false;
            look.color = Color::Hex(rgb);
            look.colored = true;
        } else if (name == "size") {
            float size = 0;
            const auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), size);
            const std::string_view rest(end, size_t(value.data() + value.size() - end));
            // The range is tested in the positive, so that NaN, which from_chars accepts, is
            // refused too.
            if (error != std::errc() || !(size > 0 && size < 10000) || (!rest.empty() && rest != "%"))
                return false;
            // A percentage multiplies the surrounding size, so 50% inside 50% gives 0.25. A plain
            // number becomes a factor of the style's size: 20 in a style of 40 gives 0.5, and it
            // shrinks along when LayOutText tries smaller sizes.
            look.size = rest == "%" ? look.size * size / 100 : size / _style.size;
        } else if (name == "style") {
            const auto style = NamedStyles().find(std::string(value));
            if (style == NamedStyles().end()) return false;
            look.color = style->second.color;
            look.colored = true;
            look.size *= style->second.sizeFactor;
        } else if (name == "sprite") {
            look.sprite = Sprites::Get(value);
            _letters.push_back(std::move(look));
            return true;
        } else {
            return false;
        }
        _open.push_back({name, look});
        return true;
    }

    std::string_view _text;
    const TextStyle& _style;
    std::vector<Mark> _open;
    std::vector<Letter> _letters;
};

float SpriteWidth(const Sprite& sprite) {
    return sprite->Size().x / std::max(0.001f, sprite->Size().y) * 1.1f;
}

/// Puts every letter on its line for one type size. Returns the size of the text.
Vec2 PlaceLetters(std::vector<TextLayout::Letter>& letters, const TextStyle& style, float size, float width) {
    struct Line {
        // The last index is the space or break that ends the line, or the letter count where the
        // text ends.
        size_t first, last;
        float width, height;
    };
    std::vector<Line> lines;
    const size_t count = letters.size();
    size_t first = 0;
    do {
        float x = 0, height = 0;
        size_t i = first;
        // Where the line may end: the letter, and the line's width up to there.
        std::optional<std::pair<size_t, float>> end;
        uint32_t before = 0;
        for (; i < count && letters[i].code != '\n'; ++i) {
            auto& letter = letters[i];
            const float units = letter.size * size;
            if (letter.code == ' ') end = {i, x};
            float advance;
            if (letter.sprite) {
                advance = SpriteWidth(letter.sprite) * units;
                before = 0;
            } else {
                Font& font = Font::Get(letter.heavy);
                if (before) x += font.Kerning(before, letter.code) * units;
                advance = font.Find(letter.code).advance * units;
                before = letter.code;
            }
            // A line ends at its last space, so a word wider than the line runs over rather than
            // being cut. With a width of 100, words of 40 and spaces of 10, the third word starts
            // at 100 and overruns; the line ends at the second space with a width of 90.
            if (style.wrap && width > 0 && end && letter.code != ' ' && x + advance > width) break;
            letter.position.x = x;
            letter.width = advance;
            x += advance;
            height = std::max(height, units);
        }
        // Short of a break or the text's end, the loop stops only by the width test, which
        // requires a space, so end has a value when this is true.
        const bool wrapped = i < count && letters[i].code != '\n';
        const size_t last = wrapped ? end->first : i;
        if (wrapped) x = end->second;
        lines.push_back({first, last, x, (height > 0 ? height : size) * LineHeight * style.lineSpacing});
        // A break at the very end adds an empty line: for one letter and a break, first becomes 2,
        // equal to count, and the loop runs once more. For the letter alone it passes count and
        // stops.
        first = last + 1;
    } while (first <= count && !(first == count && letters[count - 1].code != '\n'));

    Vec2 whole{0};
    for (const Line& line : lines) whole = {std::max(whole.x, line.width), whole.y + line.height};
    float top = whole.y / 2;
    for (size_t number = 0; number < lines.size(); ++number) {
        const Line& line = lines[number];
        const float left = style.align == Align::Left     ? -whole.x / 2
                           : style.align == Align::Center ? -line.width / 2
                                                          : whole.x / 2 - line.width;
        // Dividing by the line factors gives back the largest letter size of the line. At size 10
        // the base line lies 3.1 below the line's middle, which puts the middle of the capitals
        // there.
        const float base =
            top - line.height / 2 - CapHeight / 2 * line.height / (LineHeight * style.lineSpacing);
        // Includes the space or the break that ends the line.
        for (size_t i = line.first; i < std::min(line.last + 1, count); ++i) {
            letters[i].position = {letters[i].position.x + left, base};
            letters[i].line = int(number);
        }
        top -= line.height;
    }
    return whole;
}

/// A box around a point that it is turned about.
void AddTurned(Batch& batch, const Box& box, Vec2 at, float turn, const Box& uv, uint32_t color) {
    if (turn == 0) return batch.Quad({at + box.min, at + box.max}, uv, color);
    const Vec2 x(std::cos(turn), std::sin(turn)), y(-x.y, x.x);
    auto corner = [&](float across, float up, float u, float v) {
        return Batch::Corner{at + x * across + y * up, {u, v}, color};
    };
    batch.Quad(
        {corner(box.min.x, box.min.y, uv.min.x, uv.min.y), corner(box.max.x, box.min.y, uv.max.x, uv.min.y),
         corner(box.max.x, box.max.y, uv.max.x, uv.max.y), corner(box.min.x, box.max.y, uv.min.x, uv.max.y)});
}

/// Bends the lines onto a circle around a point below the middle of the text.
void Bend(std::vector<TextLayout::Letter>& letters, float radius) {
    for (auto& letter : letters) {
        // Distance along the line becomes arc length, measured at the letter's middle: at radius
        // 100 a middle at 157 gives 1.57, about a quarter turn clockwise. A negative radius bends
        // the other way.
        const float angle = (letter.position.x + letter.width / 2) / radius;
        const Vec2 up(std::sin(angle), std::cos(angle)), along(up.y, -up.x);
        letter.position = up * (radius + letter.position.y) - Vec2(0, radius) - along * (letter.width / 2);
        letter.turn = -angle;
    }
}

void AddLetters(Batch& batch, const TextLayout& layout, Vec2 move, float threshold, const Color* oneColor,
                const TextStyle& style, const std::vector<float>& alphas) {
    for (size_t i = 0; i < layout.letters.size(); ++i) {
        const auto& letter = layout.letters[i];
        // Skips sprites too, whose code is 0; Draw adds them itself.
        if (letter.code <= ' ') continue;
        const auto& glyph = Font::Get(letter.heavy).Find(letter.code);
        if (glyph.uv.max.x <= 0) continue;
        // How much the distance in the texture changes over one unit on the screen.
        const float slope = 0.5f / (Font::Reach * letter.size);
        // The glyph's edge lies at 0.5, and a threshold in units moves it outward. At size 48
        // Reach covers 8 units, so slope is 0.0625 and an outline of 2 gives 0.375. The floor of
        // 0.04 limits wide outlines.
        batch.Begin(Material::Text, Font::Picture(),
                    {threshold > 0 ? std::max(0.04f, 0.5f - threshold * slope) : 0.5f, slope});
        Color color = oneColor ? *oneColor : letter.colored ? letter.color : style.color;
        if (i < alphas.size()) color.a *= alphas[i];
        AddTurned(batch, {glyph.box.min * letter.size, glyph.box.max * letter.size}, letter.position + move,
                  letter.turn, glyph.uv, PackColor(color));
    }
}

}  // namespace

TextLayout LayOutText(std::string_view text, const TextStyle& style, Vec2 room) {
    TextLayout layout{Reader(text, style).Read()};
    auto& letters = layout.letters;
    if (letters.empty()) return layout;
    float size = style.size;
    layout.size = PlaceLetters(letters, style, size, room.x);
    auto fits = [&] {
        // A thousandth of slack in the width absorbs rounding; the height may run over by a fifth
        // before the text shrinks.
        return (room.x <= 0 || layout.size.x <= room.x * 1.001f) &&
               (room.y <= 0 || layout.size.y <= room.y * 1.2f);
    };
    // Each try breaks the lines anew: 40, 38, 36.1 and so on, down to smallest, where the text may
    // still overrun. A smallest of 0 turns shrinking off.
    while (style.smallest > 0 && size > style.smallest && !fits()) {
        size = std::max(style.smallest, size * 0.95f);
        layout.size = PlaceLetters(letters, style, size, room.x);
    }
    // PlaceLetters multiplies the factors by the type size itself, so this must come after the
    // last try. The bending below leaves layout.size as that of the straight text.
    for (auto& letter : letters) letter.size *= size;
    if (style.arcRadius != 0) Bend(letters, style.arcRadius);
    return layout;
}

void DefineTextStyle(std::string_view name, Color color, float sizeFactor) {
    // Looked up while a text is read, so layouts already made keep their look.
    NamedStyles()[std::string(name)] = {color, sizeFactor};
}

Label::Label(std::string_view text, const TextStyle& style) : _text(text), _style(style) {}
Label::~Label() = default;

void Label::SetText(std::string_view text) {
    if (_text == text) return;
    _text = text;
    _letterAlphas.clear();
    _layout.reset();
    Changed();
}

void Label::SetStyle(const TextStyle& style) {
    if (_style == style) return;
    _style = style;
    _layout.reset();
    Changed();
}

const TextLayout& Label::Layout() const {
    Vec2 room = GetNode().HasRect() ? GetNode().Rect().Size() : Vec2(0);
    // NaN differs from itself, so the letters would be placed anew while they are being read.
    if (std::isnan(room.x) || std::isnan(room.y)) room = Vec2(0);
    // A new layout ends the life of the one returned before, so a caller must not hold that
    // reference across a change of text, style or room.
    if (!_layout || room != _layoutRoom)
        _layout = std::make_unique<TextLayout>(LayOutText(_text, _style, room));
    _layoutRoom = room;
    return *_layout;
}

int Label::LetterCount() const {
    return int(Layout().letters.size());
}

Box Label::LetterBox(int index) const {
    const auto& letters = Layout().letters;
    if (index < 0 || size_t(index) >= letters.size()) return {};
    const auto& letter = letters[size_t(index)];
    const Vec2 middle = letter.position + Center() + Vec2(letter.width / 2, CapHeight / 2 * letter.size);
    return Box::Around(middle, {letter.width, letter.size * LineHeight});
}

int Label::LetterLine(int index) const {
    const auto& letters = Layout().letters;
    return index < 0 || size_t(index) >= letters.size() ? 0 : letters[size_t(index)].line;
}

void Label::SetLetterAlpha(int index, float alpha) {
    const size_t count = Layout().letters.size();
    if (index < 0 || size_t(index) >= count) return;
    _letterAlphas.resize(count, 1);
    if (std::exchange(_letterAlphas[size_t(index)], alpha) != alpha) Changed();
}

Vec2 Label::PreferredSize(float width) const {
    TextStyle style = _style;
    // Turns shrinking off, so the answer is for the full type size.
    style.smallest = 0;
    return LayOutText(_text, style, {width, 0}).size;
}

Box Label::Bounds() const {
    return GetNode().HasRect() ? GetNode().Rect() : Box::Around({}, PreferredSize());
}

/// Where the middle of the text lies.
Vec2 Label::Center() const {
    if (!GetNode().HasRect()) return Vec2(0);
    const Box rect = GetNode().Rect();
    const Vec2 free = (rect.Size() - Layout().size) * 0.5f;
    Vec2 center = rect.Center();
    // Here free is half the room left over: a rect 100 wide and a text of 60 give 20, and Left
    // moves the middle by -20, so the text starts at the edge. A text too large gives a negative
    // value and still meets its edge.
    if (_style.align != Align::Center) center.x += _style.align == Align::Left ? -free.x : free.x;
    if (_style.vertical != VerticalAlign::Middle)
        center.y += _style.vertical == VerticalAlign::Top ? free.y : -free.y;
    return center;
}

void Label::Draw(Batch& batch) {
    const TextLayout& layout = Layout();
    const Vec2 center = Center();

    if (_style.shadow > 0)
        AddLetters(batch, layout, center - Vec2(0, _style.shadow), _style.outline, &_style.shadowColor,
                   _style, _letterAlphas);
    if (_style.outline > 0)
        AddLetters(batch, layout, center, _style.outline, &_style.outlineColor, _style, _letterAlphas);
    // The faces come in a pass of their own, so that no letter's outline covers its neighbor's
    // face.
    AddLetters(batch, layout, center, 0, nullptr, _style, _letterAlphas);
    for (size_t i = 0; i < layout.letters.size(); ++i) {
        const auto& letter = layout.letters[i];
        if (!letter.sprite || !letter.sprite->texture) continue;
        batch.Begin(Material::Sprite, letter.sprite->texture);
        const Vec2 size{SpriteWidth(letter.sprite) / 1.1f * letter.size, letter.size};
        // 0.55 is half of the 1.1 that SpriteWidth reserves: a picture 20 wide takes up 22 and has
        // its middle at 11, with 1 free on each side.
        const Vec2 middle = letter.position + center + Vec2(size.x * 0.55f, CapHeight / 2 * letter.size);
        const float alpha = i < _letterAlphas.size() ? _letterAlphas[i] : 1;
        batch.Quad(Box::Around(middle, size), letter.sprite->uv, PackColor(White.WithAlpha(alpha)));
    }
}

}  // namespace engine
