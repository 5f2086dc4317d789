#pragma once

#include <string>

#include "engine/node.h"
#include "engine/sprite.h"

namespace engine {

class Batch;
struct TextLayout;

/// A component that is drawn. Everything visible is one of the few kinds below. A visual keeps its quads and
/// makes them anew only when something about it has changed.
class Visual : public Component {
  public:
    Visual();
    ~Visual() override;
    void SetColor(Color color) { _color = color; }
    Color GetColor() const { return _color; }
    /// Shows only this part of the picture, 0 to 1, from the side given by SetFillFrom.
    virtual void SetFill(float) {}
    virtual float Fill() const { return 1; }
    /// False: fingers pass through the visual.
    void SetCatchesInput(bool catches) { _catchesInput = catches; }
    bool CatchesInput() const { return _catchesInput; }
    /// The part of the node's space that is drawn and can be touched.
    virtual Box Bounds() const = 0;
    virtual bool Hit(Vec2 local) const { return Bounds().Contains(local); }

  protected:
    friend class Renderer;
    virtual void Draw(Batch& batch) = 0;
    void Changed() { _changed = true; }
    void OnResized() override { Changed(); }
    Color _color;
    bool _changed = true;
    bool _catchesInput = true;

  private:
    std::unique_ptr<Batch> _batch;
};

enum class FillFrom { Left, Right, Bottom, Top, Clockwise };

/// How a picture is changed while it is drawn.
struct Effect {
    enum class Kind {
        None,
        Grey,     ///< amount: how much colour goes.
        Tint,     ///< towards the colour, by the amount.
        Glow,     ///< a soft rim in the colour, as wide as the amount in world units or canvas units.
        Outline,  ///< a hard rim, else like Glow.
        ColorIn,  ///< grey where not yet filled: the amount rises from the bottom.
        Peel      ///< a sticker peeled off its paper by the amount, 0 flat to 1 rolled up; below 0 from the
                  ///< left corner instead of the right one.
    };
    Kind kind = Kind::None;
    Color color;
    float amount = 1;
    bool operator==(const Effect&) const = default;
};

/// Draws a sprite. On a node with a rectangle the picture fills it, or fits into it keeping its shape. On
/// other nodes it has its own size in world units around its pivot.
class Picture : public Visual {
  public:
    explicit Picture(Sprite sprite = {}, Color color = White);
    explicit Picture(std::string_view interfaceSprite, Color color = White);
    void SetSprite(Sprite sprite);
    const Sprite& GetSprite() const { return _sprite; }
    Picture& SetKeepShape(bool keep = true);
    void SetFill(float fill) override;
    float Fill() const override { return _fill; }
    void SetFillFrom(FillFrom from);
    void SetEffect(const Effect& effect);
    const Effect& GetEffect() const { return _effect; }
    /// Repeats the picture in its own size over the rectangle, moved by the offset (in pictures).
    void SetTiled(Vec2 tileSize, Vec2 offset = Vec2(0));
    Box Bounds() const override;

  protected:
    void Draw(Batch& batch) override;

  private:
    Sprite _sprite;
    Effect _effect;
    float _fill = 1;
    FillFrom _fillFrom = FillFrom::Left;
    Vec2 _tileSize{0}, _tileOffset{0};
    bool _keepShape = true;
};

/// How a rounded rectangle looks: gradient, rim, hard lower edge, shadow. Sizes in the node's own units.
struct PanelStyle {
    Color top = White, bottom = White;
    float radius = 32;
    float rim = 0;
    Color rimColor = White;
    float edge = 0;  ///< The hard lower edge that makes a button thick.
    Color edgeColor = Color::Hex(0x6b9c9a, 0.6f);
    float shadow = 0;
    Vec2 shadowOffset{0, -6};
    Color shadowColor = Color::Hex(0x3a2a55, 0.25f);
    float inner = 0;  ///< A soft shadow along the inside of the rim.
    bool operator==(const PanelStyle&) const = default;
};

/// A rounded rectangle, crisp at any size: panels, buttons, bars, pills.
class Panel : public Visual {
  public:
    explicit Panel(const PanelStyle& style);
    void SetStyle(const PanelStyle& style);
    const PanelStyle& Style() const { return _style; }
    /// Fills from the left as a progress bar does; both ends stay round.
    void SetFill(float fill) override;
    float Fill() const override { return _fill; }
    Box Bounds() const override;

  protected:
    void Draw(Batch& batch) override;

  private:
    PanelStyle _style;
    float _fill = 1;
};

enum class Align { Left, Center, Right };
enum class VerticalAlign { Top, Middle, Bottom };

struct TextStyle {
    float size = 44;
    Color color = Color::Hex(0x4a2f5e);
    bool heavy = true;
    Align align = Align::Center;
    VerticalAlign vertical = VerticalAlign::Middle;
    bool wrap = true;
    /// Shrinks down to this size to fit its rectangle; 0 never shrinks.
    float smallest = 18;
    float outline = 0;
    Color outlineColor = Color::Hex(0x4a2f5e);
    float shadow = 0;  ///< A hard shadow this far below the letters.
    Color shadowColor = Color::Hex(0x4a2f5e, 0.35f);
    float lineSpacing = 1;
    /// Bends the lines over a circle of this radius whose middle lies below. With a negative radius the lines
    /// sag.
    float arcRadius = 0;
    /// False: brackets are letters like all others, as texts written by players need it.
    bool marks = true;
    bool operator==(const TextStyle&) const = default;
};

/// Text in the game's one typeface. Understands <color=#rrggbb>…</color>, <size=N>…</size> (percent or
/// units), <b>…</b>, <sprite=NAME> and <style=NAME>…</style> with styles named by DefineTextStyle; any other
/// bracket is text.
class Label : public Visual {
  public:
    explicit Label(std::string_view text = "", const TextStyle& style = {});
    ~Label() override;
    void SetText(std::string_view text);
    const std::string& Text() const { return _text; }
    void SetStyle(const TextStyle& style);
    const TextStyle& Style() const { return _style; }
    /// The size the text takes in one line, or wrapped to the width.
    Vec2 PreferredSize(float width = 0) const;
    int LetterCount() const;
    /// Where one letter stands: its width and its line's height, in the node's space.
    Box LetterBox(int index) const;
    int LetterLine(int index) const;
    /// One letter's own alpha, on top of the text's. SetText sets all letters back to 1.
    void SetLetterAlpha(int index, float alpha);
    Box Bounds() const override;

  protected:
    void Draw(Batch& batch) override;

  private:
    /// Kept until text, style or room change.
    const TextLayout& Layout() const;
    Vec2 Center() const;
    std::string _text;
    TextStyle _style;
    mutable std::unique_ptr<TextLayout> _layout;
    mutable Vec2 _layoutRoom{0};
    std::vector<float> _letterAlphas;
};
void DefineTextStyle(std::string_view name, Color color, float sizeFactor = 1);

/// Shows the node's children only inside its rectangle with rounded corners, or inside the sprite's shape.
class Mask : public Component {
  public:
    explicit Mask(float radius = 0) : _radius(radius) { _role = Role::Mask; }
    explicit Mask(Sprite shape) : _shape(std::move(shape)) { _role = Role::Mask; }
    float Radius() const { return _radius; }
    const Sprite& Shape() const { return _shape; }

  private:
    float _radius = 0;
    Sprite _shape;
};

/// Draws a node and its children into a sprite of its own, once, now.
Sprite DrawToSprite(Node& node, int pixelWidth, int pixelHeight);
/// The same for a part of the node's space.
Sprite DrawToSprite(Node& node, const Box& area, int pixelWidth, int pixelHeight);

}  // namespace engine
