#pragma once

#include "engine/input.h"
#include "engine/node.h"

namespace engine {

enum class Axis { Horizontal, Vertical };

/// Places its active children one after another, or in a grid. It works when a child comes, goes or changes its size,
/// at the latest before the frame is drawn; Rebuild does it at once.
class Layout : public Component {
  public:
    struct Options {
        Axis axis = Axis::Vertical;
        float spacing = 0;
        float padding = 0;
        /// Across the axis and for what is left over along it: 0 start, 0.5 middle, 1 end.
        float align = 0.5f;
        /// The node takes the size of its content.
        bool fitContent = false;
        /// More than 1: a grid with so many cells in a row, each of this size.
        int columns = 1;
        Vec2 cell{0};
        bool operator==(const Options&) const = default;
    };
    explicit Layout(const Options& options) : _options(options) {}
    void SetOptions(const Options& options);
    const Options& GetOptions() const { return _options; }
    void Rebuild();

  protected:
    void OnLateFrame() override;
    void OnEnabled() override { Rebuild(); }

  private:
    Options _options;
    Vec2 _lastExtent{-1};
    size_t _lastCount = 0;
};

/// A window onto content larger than itself: dragged, thrown, with a soft end. Its node is masked; what scrolls is put
/// under Content().
class Scroll : public Component {
  public:
    explicit Scroll(Axis axis) : _axis(axis) {}
    Node& Content();
    Signal<> Changed;
    /// 0 the beginning, 1 the end.
    float NormalizedPosition() const;
    void SetNormalizedPosition(float position);
    float Velocity() const { return _velocity; }
    void StopMoving() { _velocity = 0; }
    void SetLocked(bool locked) { _locked = locked; }

  protected:
    void OnCreated() override;
    void OnFrame() override;

  private:
    float Range() const;
    Axis _axis;
    Ref<Node> _content;
    float _velocity = 0;
    int _pointer = -1;
    bool _dragging = false, _locked = false;
};

}  // namespace engine
