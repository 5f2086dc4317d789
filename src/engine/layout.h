#pragma once

#include "engine/input.h"
#include "engine/node.h"

namespace engine {

/// Only a Scroll goes along both.
enum class Axis { Horizontal, Vertical, Both };

/// Places its active children one after another, or in a grid. When a child comes, goes or changes its size,
/// all are placed anew before the frame is drawn; Rebuild does it at once.
class Layout : public Component {
  public:
    struct Options {
        Axis axis = Axis::Vertical;
        float spacing = 0;
        float padding = 0;
        /// Where children stand across the axis, and all together along it when room is left: 0 start, 0.5
        /// middle, 1 end.
        float align = 0.5f;
        /// The node takes the size of its content.
        bool fitContent = false;
        /// More than 1: a grid with this many cells in a row. Without a cell size, the first child's size
        /// counts.
        int columns = 1;
        Vec2 cell{0};
        bool operator==(const Options&) const = default;
    };
    explicit Layout(const Options& options) : _options(options) {}
    void SetOptions(const Options& options);
    const Options& GetOptions() const { return _options; }
    /// Rebuilds the layouts below first, so that their sizes are right. Layouts above follow when this one's
    /// size changes.
    void Rebuild();

  protected:
    void OnLateFrame() override;
    void OnEnabled() override { Rebuild(); }

  private:
    void Arrange();
    void FitTo(Vec2 content);
    /// A hash of everything that the places depend on.
    uint64_t Signature() const;
    Options _options;
    uint64_t _arranged = 0;
};

/// A window onto larger content, which the player drags and throws and which stops softly at its ends. Put
/// what scrolls under Content(). The caller sets the content's size along the axis, or a Layout that fits its
/// content does. The content may also be scaled, for pictures that are looked at closely.
class Scroll : public DragArea {
  public:
    explicit Scroll(Axis axis) : _axis(axis) {}
    Node& Content();
    Signal<> Changed;
    /// 0 the beginning, 1 the end.
    float NormalizedPosition() const;
    void SetNormalizedPosition(float position);
    Vec2 Velocity() const { return _velocity; }
    void StopMoving() { _velocity = Vec2(0); }
    /// Brings the content back inside the window at once. Call it after code has moved or scaled the content.
    void Clamp();
    /// Call it when the content has grown by `delta` at its beginning: what the player sees stays in place,
    /// even under a finger that holds it.
    void Shift(float delta);
    void SetLocked(bool locked) { _locked = locked; }
    bool IsLocked() const { return _locked; }

  protected:
    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnPressed(const Pointer& pointer) override;
    bool TakesOver(const Pointer& pointer) override;
    bool OnWheel(float delta) override;

  private:
    bool Moves(int axis) const { return _axis == Axis::Both || axis == int(_axis); }
    /// The axis that NormalizedPosition and other single numbers refer to.
    int MainAxis() const { return _axis == Axis::Horizontal ? 0 : 1; }
    /// How far the content can move, and how far it has moved from its left and upper edge.
    Vec2 Range() const;
    Vec2 Offset() const;
    void SetOffset(Vec2 offset);
    Vec2 Along(Vec2 screen) const;
    static float Glide(float offset, float range, float& velocity, float time);

    Axis _axis;
    Ref<Node> _content;
    Vec2 _velocity{0};
    int _pointer = 0;
    Vec2 _grabbed{0};  ///< Where on the content the finger holds it.
    bool _dragging = false, _locked = false;
};

}  // namespace engine
