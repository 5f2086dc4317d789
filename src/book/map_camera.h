#pragma once

#include "engine/math.h"

namespace book {

/// What is seen of a book's picture, and how far it can be moved and zoomed: plain arithmetic. Lengths are
/// those of the picture; a size is half the height of what is seen. Places on the screen count from its
/// middle, in heights of the screen.
class MapCamera {
  public:
    struct Options {
        engine::Box picture;
        float aspect = 9.0f / 16;  ///< The screen's width to its height.
        float covered = 0;         ///< The part of the screen's height that lies under palette and banner.
        /// Beside, above and below the picture, as parts of its size or of the screen's.
        float horizontalBorders = 0.1f, topBorder = 0.2f, bottomBorder = 0.1f;
        float minSize = 3, zoomStep = 1.2f;
        /// Not zero: even the largest empty place fits between palette and top.
        engine::Vec2 largestSlot{0};
    };

    /// Sees the whole picture.
    explicit MapCamera(const Options& options);

    engine::Vec2 Position() const { return _position; }
    float Size() const { return _size; }
    /// The largest: the whole picture with its borders.
    float FullSize() const { return _fullSize; }
    /// Where a visit begins that does not show the whole picture: the picture is as high as what is free
    /// above palette and banner.
    float StartSize() const;
    float Aspect() const { return _options.aspect; }
    engine::Vec2 Center() const { return _options.picture.Center(); }
    /// Shows the picture's middle in the middle of what is free.
    engine::Vec2 Home() const;

    // All but SetView keep within the limits.
    void SetSize(float size);
    void SetPosition(engine::Vec2 position);
    void SetView(engine::Vec2 position, float size);
    void SetCovered(float covered);
    void SetAspect(float aspect);
    /// The picture follows the finger.
    void Move(engine::Vec2 from, engine::Vec2 to);
    /// What was seen at the one place is seen at the other afterwards.
    void Zoom(float multiplier, engine::Vec2 from, engine::Vec2 to);
    void ZoomIn() { Zoom(1 / _options.zoomStep, {}, {}); }
    void ZoomOut() { Zoom(_options.zoomStep, {}, {}); }

    struct Target {
        engine::Vec2 position;
        float size;
    };
    /// A view that shows a part of the picture large, in the middle of what is free.
    Target FocusOn(const engine::Box& part) const;
    /// The nearest position from which the part is seen whole, or its middle when it is too large.
    engine::Vec2 Reveal(const engine::Box& part) const;

    engine::Vec2 ToPicture(engine::Vec2 screen) const { return _position + screen * 2.0f * _size; }

  private:
    float Clamp(float size) const;
    void CalculateFullSize();

    Options _options;
    engine::Vec2 _position{0};
    float _size = 1, _fullSize = 1;
};

}  // namespace book
