#pragma once

#include <cstdint>
#include <memory>
#include <source_location>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math.h"
#include "engine/ref.h"
#include "engine/routine.h"
#include "engine/signal.h"

namespace engine {

class Node;
namespace detail {
struct Motion;
}

/// What a node does. The hooks come in this order: created, enabled, first frame, frame, after-frame,
/// disabled, destroyed. `Created` runs once, inside the call that first makes the node active in the tree,
/// and before all other hooks. `Destroyed` only comes to components that were created. An exception that
/// leaves a hook is logged with its place, and the game goes on.
class Component : public Object {
  public:
    Node& GetNode() const { return *_node; }
    /// A component can be switched off by itself; IsEnabled asks for its own switch, IsRunning for both it
    /// and the node being active in the tree.
    void SetEnabled(bool enabled);
    bool IsEnabled() const { return _enabled; }
    bool IsRunning() const { return _running; }

    /// Runs a routine that ends when this component is disabled. While disabled, it runs nothing and logs
    /// that. It may be called from the created hook on.
    RoutineHandle Run(Routine routine, std::source_location place = std::source_location::current());
    /// The same, but while the component is disabled the routine waits and begins when it is enabled.
    RoutineHandle RunWhenEnabled(Routine routine,
                                 std::source_location place = std::source_location::current());
    /// Keeps a subscription for as long as this component exists.
    void Keep(Connection connection) { _connections.push_back(std::move(connection)); }

  protected:
    /// Called inside Add, also while the node is inactive. Components that are added here stand before this
    /// one, so their hooks run first.
    virtual void OnAttached() {}
    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnStart() {}
    virtual void OnFrame() { _wantsFrames = false; }
    virtual void OnLateFrame() { _wantsLateFrames = false; }
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}
    /// The node's rectangle has another size or pivot. A component that was disabled at that time hears of it
    /// right after it is enabled.
    virtual void OnResized() {}

    /// The renderer finds visuals and masks by this. Testing each component's type every frame would cost
    /// more than drawing.
    enum class Role : char { Other, Visual, Mask };
    Role _role = Role::Other;

  private:
    friend class Node;
    friend class Stage;
    friend class Renderer;
    friend struct detail::RoutineState;
    using Hook = void (Component::*)();
    void Call(Hook hook, const char* name);
    void WakeUp();
    void FallAsleep();
    void End();
    bool MayRun() const;

    Node* _node = nullptr;
    std::vector<Connection> _connections;
    detail::RoutineState* _routines = nullptr;
    /// The component's places in the stage's lists for first frames, frames and after-frames.
    int _turns[3] = {-1, -1, -1};
    bool _enabled = true, _running = false, _created = false, _started = false, _ending = false;
    bool _missedResize = false;
    // The base class's hooks clear these: a component without a frame hook of its own is called once and
    // never again.
    bool _wantsFrames = true, _wantsLateFrames = true;
};

/// The turns in which the picture is drawn, from back to front. A node with a layer of its own takes its
/// subtree along; all others are drawn with their parent.
enum class Layer { Inherit, Background, Board, Interface, PopUps, Rewards, Hints, Loading, Overlay };

/// An interface element's place inside its parent. Anchors are fractions of the parent, the pivot is a
/// fraction of the element itself. With equal anchors `size` is the element's size; with different ones it is
/// added to the part of the parent between them.
struct Placement {
    Vec2 anchorMin{0.5f}, anchorMax{0.5f}, pivot{0.5f};
    Vec2 position{0}, size{100};
    bool operator==(const Placement&) const = default;
};

/// Placements that recur.
namespace Place {
Placement Center(Vec2 position, Vec2 size);
/// Fills the parent, less the margins left, bottom, right, top.
Placement Fill(float left = 0, float bottom = 0, float right = 0, float top = 0);
/// Puts a point of the element onto the same point of its parent. `anchor` gives that point as a fraction.
Placement At(Vec2 anchor, Vec2 position, Vec2 size);
Placement TopStrip(float height, float offset = 0);
Placement BottomStrip(float height, float offset = 0);
}  // namespace Place

/// A node's children. Taking one out moves only the children on its shorter side, so that thousands can be
/// removed one by one from either end.
class Siblings {
  public:
    size_t size() const { return _all.size() - _gap; }
    bool empty() const { return size() == 0; }
    Node* operator[](size_t index) const { return _all[_gap + index]; }
    Node** begin() { return _all.data() + _gap; }
    Node** end() { return _all.data() + _all.size(); }
    Node* const* begin() const { return _all.data() + _gap; }
    Node* const* end() const { return _all.data() + _all.size(); }
    void Add(Node* node);
    void Remove(const Node* node);

  private:
    std::vector<Node*> _all;
    size_t _gap = 0;  ///< Unused places at the beginning.
};

/// A place in the tree of the scene, with components that give it looks and behaviour. The parent owns its
/// children; all other code keeps a Ref to a node. A destroyed node leaves the tree and every Ref reads null
/// at once, while the memory waits until the outermost call has returned: a node may be destroyed by its own
/// code.
class Node final : public Object {
  public:
    /// Children are drawn in the order in which they stand, the last one on top.
    Node& AddChild(std::string_view name, bool active = true);
    /// A child with a rectangle.
    Node& AddChild(std::string_view name, const Placement& placement, bool active = true);

    template <class T, class... Args>
    T& Add(Args&&... args) {
        auto component = std::make_unique<T>(std::forward<Args>(args)...);
        T& added = *component;
        Attach(std::move(component));
        return added;
    }
    template <class T>
    T* Get() const {
        for (const auto& component : _components)
            if (auto* found = dynamic_cast<T*>(component.get())) return found;
        return nullptr;
    }
    template <class T>
    T* GetInParents() const {
        for (const Node* node = this; node; node = node->_parent)
            if (T* found = node->Get<T>()) return found;
        return nullptr;
    }
    /// Depth first, this node included, inactive ones too.
    template <class T>
    T* GetInChildren() const {
        if (T* found = Get<T>()) return found;
        for (const Node* child : _children)
            if (T* found = child->GetInChildren<T>()) return found;
        return nullptr;
    }
    template <class T>
    void CollectInChildren(std::vector<T*>& found) const {
        if (T* own = Get<T>()) found.push_back(own);
        for (const Node* child : _children) child->CollectInChildren(found);
    }
    void Remove(Component& component);

    const std::string& Name() const { return _name; }
    void SetName(std::string_view name) { _name = name; }
    Node* Parent() const { return _parent; }
    /// Moves the node under another parent. With keepPlace it stays where it is on the screen.
    void SetParent(Node& parent, bool keepPlace = false);
    size_t ChildCount() const { return _children.size(); }
    Node& Child(size_t index) const { return *_children[index]; }
    /// The node at a path such as "Window/Title", or null.
    Node* Find(std::string_view path) const;
    size_t SiblingIndex() const;
    void SetSiblingIndex(size_t index);
    void MoveToTop();
    bool IsUnder(const Node& ancestor) const;

    void SetActive(bool active);
    bool IsActiveSelf() const { return _activeSelf; }
    bool IsActive() const { return _active; }
    void Destroy();
    void DestroyChildren();

    // Place. Local values are relative to the parent's pivot point; degrees turn counter-clockwise.
    Vec2 Position() const;
    void SetPosition(Vec2 local);
    float Rotation() const { return _rotation; }
    void SetRotation(float degrees);
    Vec2 Scale() const { return _scale; }
    void SetScale(Vec2 scale);
    void SetScale(float scale) { SetScale(Vec2(scale)); }
    const Affine& Matrix() const {
        if (!_matrixValid) UpdateMatrix();
        return _matrix;
    }
    /// Changes each time the world matrix was made anew: a cheap test whether the node has moved.
    uint32_t MatrixVersion() const { return Matrix(), _matrixVersion; }
    Vec2 WorldPosition() const;
    void SetWorldPosition(Vec2 world);
    float WorldRotation() const;
    Vec2 WorldScale() const;
    Vec2 ToWorld(Vec2 local) const { return Matrix().Apply(local); }
    Vec2 ToLocal(Vec2 world) const { return Matrix().Inverse().Apply(world); }

    // Rectangle. GetPlacement gives a node without a rectangle one.
    bool HasRect() const { return _placement != nullptr; }
    const Placement& GetPlacement() const;
    void SetPlacement(const Placement& placement);
    void SetAnchoredPosition(Vec2 position);
    Vec2 AnchoredPosition() const { return GetPlacement().position; }
    /// The placement's size. With different anchors the rectangle's true size is that of Rect().
    Vec2 Size() const { return GetPlacement().size; }
    void SetSize(Vec2 size);
    Vec2 Pivot() const { return GetPlacement().pivot; }
    void SetPivot(Vec2 pivot);
    void SetAnchors(Vec2 min, Vec2 max);
    /// The rectangle in the node's own space, its pivot at (0, 0); empty without one.
    Box Rect() const;
    /// The corners' bounds in the world.
    Box WorldRect() const;

    // Group: applies to the whole subtree.
    void SetAlpha(float alpha);
    float Alpha() const { return _alpha; }
    void SetInteractable(bool interactable) { _interactable = interactable; }
    bool IsInteractable() const { return _interactable; }
    /// False: fingers pass through the whole subtree.
    void SetBlocksInput(bool blocks) { _blocksInput = blocks; }
    bool BlocksInput() const { return _blocksInput; }

    void SetLayer(Layer layer);
    Layer GetLayer() const { return _layer; }
    /// Among siblings, higher ones are drawn later; equal ones in the order in which they stand.
    void SetOrder(int order);
    int Order() const { return _order; }

  private:
    friend class Component;
    friend class Stage;
    friend class Renderer;
    friend struct detail::Motion;

    explicit Node(std::string_view name) : _name(name) {}
    ~Node() override;
    void Attach(std::unique_ptr<Component> component);
    void Insert(Node& child, bool active);
    void Detach();
    void Activate();
    void Deactivate();
    void End();
    /// Calls the function for every child, whatever it does to the list of children.
    template <class Call>
    void EachChild(Call call) const;

    void Fit();
    void Resized() const;
    Vec2 AnchorPoint() const;
    void Moved();
    void Spoil();
    void UpdateMatrix() const;
    Placement& Rectangle() const;

    /// The children as they are drawn, from back to front.
    const Siblings& InDrawOrder() const;

    std::string _name;
    Node* _parent = nullptr;
    Siblings _children;
    mutable Siblings _drawOrder;
    std::vector<std::unique_ptr<Component>> _components;
    mutable std::unique_ptr<Placement> _placement;
    Vec2 _position{0}, _scale{1};
    float _rotation = 0, _alpha = 1;
    mutable Affine _matrix;
    mutable uint32_t _matrixVersion = 0;
    mutable Vec2 _rectSize{0};
    int _order = 0;
    Layer _layer = Layer::Inherit;
    bool _activeSelf = true, _active = false, _ending = false;
    bool _interactable = true, _blocksInput = true;
    mutable bool _matrixValid = false;
    /// Some child has an order of its own; the list for drawing is out of date.
    bool _childrenOrdered = false;
    mutable bool _drawOrderValid = false;
    /// Some tweens end with this node.
    bool _tweened = false;
};

}  // namespace engine
