#pragma once

#include "engine/math.h"

namespace book {

/// Works out which part of a book's picture is seen, and how far it can be moved and zoomed. Lengths are in
/// the picture's units; a size is half the height of the visible part. Places on the screen count from its
/// middle, in heights of the screen.
class MapCamera {
  public:
    struct Options {
        engine::Box picture;
        float aspect = 9.0f / 16;  ///< The screen's width to its height.
        float covered = 0;         ///< The part of the screen's height that palette and banner cover.
        /// The margins beside, above and below the picture, as parts of its size or of the screen's.
        float horizontalBorders = 0.1f, topBorder = 0.2f, bottomBorder = 0.1f;
        float minSize = 3, zoomStep = 1.2f;
        /// If set, even the largest empty place fits between palette and top.
        engine::Vec2 largestSlot{0};
    };

    /// Begins with the whole picture.
    explicit MapCamera(const Options& options);

    engine::Vec2 Position() const { return _position; }
    float Size() const { return _size; }
    /// The largest size, which shows the whole picture with its borders.
    float FullSize() const { return _fullSize; }
    /// The size at the start of a visit: the picture fills the height above palette and banner. On a screen
    /// that is wide enough it is seen whole, since coming closer would only hide its upper and lower edge.
    float StartSize() const;
    float Aspect() const { return _options.aspect; }
    engine::Vec2 Center() const { return _options.picture.Center(); }
    /// The position that shows the picture's middle in the middle of the free part of the screen.
    engine::Vec2 Home() const;

    // All of these but SetView respect the limits.
    void SetSize(float size);
    void SetPosition(engine::Vec2 position);
    void SetView(engine::Vec2 position, float size);
    void SetCovered(float covered);
    void SetAspect(float aspect);
    /// Moves the picture with a finger.
    void Move(engine::Vec2 from, engine::Vec2 to);
    /// Afterwards `to` shows the point of the picture that `from` showed.
    void Zoom(float multiplier, engine::Vec2 from, engine::Vec2 to);
    void ZoomIn() { Zoom(1 / _options.zoomStep, {}, {}); }
    void ZoomOut() { Zoom(_options.zoomStep, {}, {}); }

    struct Target {
        engine::Vec2 position;
        float size;
    };
    /// The view that shows a part of the picture large, in the middle of the free part of the screen.
    Target FocusOn(const engine::Box& part) const;
    /// The nearest position that shows the whole part, or its middle when it is too large. `buttons` is the
    /// part of the screen's height that buttons take above the palette.
    engine::Vec2 Reveal(const engine::Box& part, float buttons = 0) const;

    engine::Vec2 ToPicture(engine::Vec2 screen) const { return _position + screen * 2.0f * _size; }

  private:
    float Clamp(float size) const;
    void CalculateFullSize();

    Options _options;
    engine::Vec2 _position{0};
    float _size = 1, _fullSize = 1;
};

}  // namespace book
