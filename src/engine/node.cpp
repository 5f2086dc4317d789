/*
 * Runs the life of a tree of nodes and their components: hooks, place, rectangle size and draw
 * order. Adding, switching and destroying walk the tree downwards, a node's own components before
 * its children, and set their flags before a hook runs, because a hook may call straight back into
 * the same methods. World matrices and draw lists are only marked stale on a change and made again
 * when read, while rectangles are worked out at once and passed on to the children. Changes are
 * also counted in two shared stage counters, one for the tree's structure and one for place and
 * look.
 */
#include "engine/node.h"

#include <cxxabi.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <glm/common.hpp>

#include "engine/stage.h"
#include "engine/tween.h"

namespace engine {

namespace {

// The topmost node is left out, so a title in a window directly below it reads "Window/Title", a
// path that Find accepts when called on the topmost node.
std::string PathOf(const Node& node) {
    return node.Parent() && node.Parent()->Parent() ? PathOf(*node.Parent()) + "/" + node.Name()
                                                    : node.Name();
}

std::string TypeOf(const Component& component) {
    const char* raw = typeid(component).name();
    // With null buffers the function allocates the result, which has to be freed with free. It
    // returns null on failure; then the raw name is used, and freeing null does nothing.
    char* readable = abi::__cxa_demangle(raw, nullptr, nullptr, nullptr);
    std::string name = readable ? readable : raw;
    std::free(readable);
    return name;
}

float Radians(float degrees) {
    return degrees * 0.017453292519943295f;
}
// A parent scaled to 0 has no inverse, so SetParent then keeps the world value instead of getting
// an infinity.
float Divide(float value, float by) {
    return by == 0 ? value : value / by;
}

}  // namespace

// Components

void Component::Call(Hook hook, const char* name) {
    try {
        (this->*hook)();
    } catch (...) {
        log::Caught(fmt::format("{} of {} on '{}'", name, TypeOf(*this), PathOf(*_node)));
    }
}

bool Component::MayRun() const {
    // Asks for _created and not for _running: WakeUp sets _created before OnCreated but _running
    // only after it, and routines may already be started in that hook.
    return _created && _enabled && !_ending && _node->_active;
}

void Component::SetEnabled(bool enabled) {
    if (_enabled == enabled) return;
    _enabled = enabled;
    ++Stage::_treeVersion;
    // _node is still null before the component is attached, for instance in a constructor. Then
    // only the flag is kept, and Attach reads it through WakeUp.
    if (!enabled)
        FallAsleep();
    else if (_node && _node->_active)
        WakeUp();
}

// Hooks may switch off, move or destroy anything, so every step checks again whether it still applies.
void Component::WakeUp() {
    if (_ending) return;
    if (!_created) {
        _created = true;
        Call(&Component::OnCreated, "OnCreated");
    }
    if (_running || !MayRun()) return;
    // Set before OnEnabled, so that a nested WakeUp returns early and a FallAsleep from within the
    // hook finds something to undo, including the lists joined below.
    _running = true;
    if (!_started) Stage::Enlist(*this, Stage::Start);
    if (_wantsFrames) Stage::Enlist(*this, Stage::Frame);
    if (_wantsLateFrames) Stage::Enlist(*this, Stage::LateFrame);
    Call(&Component::OnEnabled, "OnEnabled");
    if (_running && _routines) Routines::StartPrepared(this);
    // The flag is only cleared when the component runs. If OnEnabled has switched it off again,
    // the missed resize waits for the next time.
    if (_running && std::exchange(_missedResize, false)) Call(&Component::OnResized, "OnResized");
}

void Component::FallAsleep() {
    // Comes before the test of _running, because OnCreated may have started a routine and then
    // disabled the component, which at that point does not run yet.
    Routines::StopAll(this);
    if (!_running) return;
    _running = false;
    Stage::Delist(*this);
    Call(&Component::OnDisabled, "OnDisabled");
}

void Component::End() {
    // From here on MayRun and WakeUp refuse, so no hook below can bring the component back to
    // life.
    _ending = true;
    // The component still runs when it is removed alone, or when a hook destroyed the node while the node was
    // being switched off.
    FallAsleep();
    if (_created) Call(&Component::OnDestroyed, "OnDestroyed");
    // Subscriptions are dropped only after OnDestroyed, so that hook still has them.
    _connections.clear();
    Expire();
}

RoutineHandle Component::Run(Routine routine, std::source_location place) {
    if (MayRun()) return Routines::Run(this, std::move(routine), place);
    log::Warning("{} on '{}' is disabled: the routine from {}:{} is not run", TypeOf(*this), PathOf(*_node),
                 place.file_name(), place.line());
    return {};
}

RoutineHandle Component::RunWhenEnabled(Routine routine, std::source_location place) {
    // An ending component will not be enabled again, so its routine goes to Run, which logs the
    // refusal and returns an empty handle, instead of being prepared for nothing.
    return MayRun() || _ending ? Run(std::move(routine), place)
                               : Routines::Prepare(this, std::move(routine), place);
}

// The tree

void Siblings::Add(Node* node) {
    // Closes the gap once it takes more than half of the vector. With 10 places and a gap of 6, 4
    // pointers move: always fewer than the removals that made the gap, so adding stays cheap on
    // average.
    if (_gap > _all.size() / 2) {
        _all.erase(_all.begin(), _all.begin() + ptrdiff_t(_gap));
        _gap = 0;
    }
    _all.push_back(node);
}

void Siblings::Remove(const Node* node) {
    if (!empty() && _all.back() == node) return _all.pop_back();
    Node** place = std::find(begin(), end(), node);
    if (place == end()) return;
    // Shifts the shorter side. Taking b out of a b c d e moves a one place up and widens the gap
    // by 1; taking out d moves only e down. A node that isn't in the list has already returned
    // above.
    if (place - begin() < end() - place) {
        std::move_backward(begin(), place, place + 1);
        ++_gap;
    } else {
        _all.erase(_all.begin() + (place - _all.data()));
    }
}

Node::~Node() {
    // A node that is destroyed by itself has left this list through Detach, so it isn't deleted a
    // second time here.
    for (Node* child : _children) delete child;
}

template <class Call>
void Node::EachChild(Call call) const {
    // If the call for b in a b c destroys a, c slides into b's place. The mismatch sends the loop
    // back to 0, and c is not skipped. The old pointer is only compared afterwards, not followed.
    for (size_t i = 0; i < _children.size();) {
        Node* child = _children[i];
        call(*child);
        // Begins again when the list has changed. That is safe, as a second call for the same child does
        // nothing.
        i = i < _children.size() && _children[i] == child ? i + 1 : 0;
    }
}

void Node::Insert(Node& child, bool active) {
    child._parent = this;
    child._activeSelf = active;
    _children.Add(&child);
    _drawOrderValid = false;
    if (child._order != 0) _childrenOrdered = true;
    ++Stage::_treeVersion;
    if (_ending) {
        // Code may still add children after its own node was destroyed; they never become active.
        child._ending = true;
        child.Expire();
        return;
    }
    // Comes before Activate, so that the hooks of the child already find its final place and size.
    child.Fit();
    if (active && _active) child.Activate();
}

void Node::Detach() {
    // _parent itself stays set, as hooks that run during Destroy still read it. The callers
    // replace or clear it.
    _parent->_children.Remove(this);
    _parent->_drawOrderValid = false;
    ++Stage::_treeVersion;
}

Node& Node::AddChild(std::string_view name, bool active) {
    auto* child = new Node(name);
    Insert(*child, active);
    return *child;
}

Node& Node::AddChild(std::string_view name, const Placement& placement, bool active) {
    auto* child = new Node(name);
    // Has to be there before Insert, whose Fit does nothing for a node without a placement.
    child->_placement = std::make_unique<Placement>(placement);
    Insert(*child, active);
    return *child;
}

void Node::Attach(std::unique_ptr<Component> component) {
    Component& added = *component;
    added._node = this;
    // OnAttached may destroy the node, which is why _ending is asked again below. A component
    // added to an ending node gets no hooks at all.
    if (!_ending) added.OnAttached();
    _components.push_back(std::move(component));
    ++Stage::_treeVersion;
    if (_ending)
        added.Expire();
    else if (_active)
        added.WakeUp();
}

void Node::Remove(Component& component) {
    auto isIt = [&](const auto& own) { return own.get() == &component; };
    auto found = std::find_if(_components.begin(), _components.end(), isIt);
    // An ending node keeps its components: End walks the list by index, and taking one out would
    // make it skip another.
    if (found == _components.end() || _ending) return;
    // Leaves the list before its hooks run, so a hook that removes the component again finds
    // nothing. Ownership then goes to the stage, since the call may come from the component's own
    // code.
    std::unique_ptr<Component> removed = std::move(*found);
    _components.erase(found);
    ++Stage::_treeVersion;
    component.End();
    Stage::Bury(std::move(removed));
}

void Node::SetParent(Node& parent, bool keepPlace) {
    if (_parent == &parent || _ending || !_parent) return;
    // IsUnder counts the node itself, so this also refuses making a node its own parent. Either
    // would close the tree into a loop.
    if (parent.IsUnder(*this)) {
        log::Error("'{}' can't become a child of its own child '{}'", _name, parent._name);
        return;
    }
    if (parent._ending) {
        Destroy();
        return;
    }
    // Read while the old parent is still in place; after Detach and the new _parent they would
    // give other values.
    Vec2 position = WorldPosition(), scale = WorldScale();
    float rotation = WorldRotation();
    Detach();
    _parent = &parent;
    parent._children.Add(this);
    parent._drawOrderValid = false;
    if (_order != 0) parent._childrenOrdered = true;
    // Needed even if the local values stay the same, since the matrix above has changed. Fit alone
    // would not mark this, and does nothing without a placement.
    Moved();
    Fit();
    if (keepPlace) {
        // Local values are what remains after the new parent's share: a world scale of 2 under a
        // parent of scale 4 becomes 0.5.
        Vec2 outer = parent.WorldScale();
        SetScale({Divide(scale.x, outer.x), Divide(scale.y, outer.y)});
        SetRotation(rotation - parent.WorldRotation());
        SetWorldPosition(position);
    }
    // Fit may have run resize hooks, and one of them may have moved the node on. That inner call
    // has then already settled whether it is active.
    if (_parent != &parent) return;
    if (_active && !parent._active)
        Deactivate();
    else if (!_active && _activeSelf && parent._active)
        Activate();
}

Node* Node::Find(std::string_view path) const {
    size_t slash = path.find('/');
    std::string_view name = path.substr(0, slash);
    for (Node* child : _children) {
        if (child->_name != name) continue;
        if (slash == path.npos) return child;
        // Names may repeat among siblings. When the rest of the path fails below one match, the
        // search goes on with the next child of that name.
        if (Node* found = child->Find(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

size_t Node::SiblingIndex() const {
    if (!_parent) return 0;
    const auto& siblings = _parent->_children;
    return size_t(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void Node::SetSiblingIndex(size_t index) {
    if (!_parent || _ending) return;
    auto& siblings = _parent->_children;
    size_t present = SiblingIndex();
    // MoveToTop relies on this limit, as it passes the number of children, one more than the last
    // index.
    index = std::min(index, siblings.size() - 1);
    if (index == present) return;
    // Only the stretch between the two places turns. In a b c d, moving b to 3 gives a c d b, and
    // moving d to 1 gives a d b c.
    auto at = [&](size_t i) { return siblings.begin() + ptrdiff_t(i); };
    if (present < index)
        std::rotate(at(present), at(present + 1), at(index + 1));
    else
        std::rotate(at(index), at(present), at(present + 1));
    _parent->_drawOrderValid = false;
    ++Stage::_treeVersion;
}

void Node::MoveToTop() {
    if (_parent) SetSiblingIndex(_parent->_children.size());
}

bool Node::IsUnder(const Node& ancestor) const {
    for (const Node* node = this; node; node = node->_parent)
        if (node == &ancestor) return true;
    return false;
}

void Node::SetActive(bool active) {
    if (_activeSelf == active || _ending || !_parent) return;
    // Remembered even below an inactive parent; the parent's Activate looks at it later.
    _activeSelf = active;
    if (!active)
        Deactivate();
    else if (_parent->_active)
        Activate();
}

void Node::Activate() {
    if (_active || _ending) return;
    _active = true;
    ++Stage::_treeVersion;
    // A hook may switch the node off again, which ends the loop. When the list has changed it
    // begins anew, which is harmless because WakeUp passes over components that already run.
    for (size_t i = 0; _active && i < _components.size();) {
        Component* component = _components[i].get();
        component->WakeUp();
        i = i < _components.size() && _components[i].get() == component ? i + 1 : 0;
    }
    EachChild([this](Node& child) {
        if (_active && child._activeSelf) child.Activate();
    });
}

void Node::Deactivate() {
    if (!_active) return;
    _active = false;
    ++Stage::_treeVersion;
    for (size_t i = 0; !_active && i < _components.size();) {
        Component* component = _components[i].get();
        component->FallAsleep();
        i = i < _components.size() && _components[i].get() == component ? i + 1 : 0;
    }
    EachChild([this](Node& child) {
        if (!_active) child.Deactivate();
    });
    // False says that the node was only switched off; End passes true.
    if (!_active && _tweened) Tweens::NodeEnded(*this, false);
}

void Node::Destroy() {
    if (_ending || !_parent) return;
    // Set first, so that hooks can't destroy, move or reactivate the node while it is being taken
    // down.
    _ending = true;
    Detach();
    // The hooks still need the parent, so they run first.
    Deactivate();
    End();
    _parent = nullptr;
    Stage::Bury(this);
}

void Node::End() {
    _active = false;
    // Components added by a hook land at the end and are reached too, but were never created and
    // so get no OnDestroyed.
    for (size_t i = 0; i < _components.size(); ++i) _components[i]->End();
    // Children are neither detached nor buried one by one. They stay in the list and are deleted
    // with this node.
    EachChild([](Node& child) {
        if (std::exchange(child._ending, true)) return;
        child.End();
    });
    if (_tweened) Tweens::NodeEnded(*this, true);
    Expire();
}

void Node::DestroyChildren() {
    // Start at the end, where taking one out moves no other. Components that the hooks add stay.
    for (size_t i = _children.size(); i-- > 0;)
        if (i < _children.size()) _children[i]->Destroy();
}

// Place

Vec2 Node::Position() const {
    return _position;
}

void Node::SetPosition(Vec2 local) {
    if (local == _position) return;
    // Shifts the placement by the same amount, or the next Fit would put the node back. Going from
    // 10 to 15 turns a placement position of 3 into 8.
    if (_placement) _placement->position += local - _position;
    _position = local;
    Moved();
}

void Node::SetRotation(float degrees) {
    if (degrees == _rotation) return;
    _rotation = degrees;
    Moved();
}

void Node::SetScale(Vec2 scale) {
    if (scale == _scale) return;
    _scale = scale;
    Moved();
}

void Node::Moved() {
    ++Stage::_placeVersion;
    Spoil();
}

// A valid matrix has only valid ones above it. So below an invalid one all are invalid already.
void Node::Spoil() {
    if (!_matrixValid) return;
    _matrixValid = false;
    for (Node* child : _children) child->Spoil();
}

void Node::UpdateMatrix() const {
    float cosine = 1, sine = 0;
    if (_rotation != 0) {
        cosine = std::cos(Radians(_rotation));
        sine = std::sin(Radians(_rotation));
    }
    Affine local{cosine * _scale.x, sine * _scale.x, -sine * _scale.y,
                 cosine * _scale.y, _position.x,     _position.y};
    // Asking the parent for its matrix first makes all those above valid, which is the rule that
    // lets Spoil stop early.
    _matrix = _parent ? _parent->Matrix() * local : local;
    _matrixValid = true;
    ++_matrixVersion;
}

Vec2 Node::WorldPosition() const {
    const Affine& matrix = Matrix();
    return {matrix.tx, matrix.ty};
}
void Node::SetWorldPosition(Vec2 world) {
    SetPosition(_parent ? _parent->ToLocal(world) : world);
}
float Node::WorldRotation() const {
    return _parent ? _parent->WorldRotation() + _rotation : _rotation;
}
Vec2 Node::WorldScale() const {
    // Multiplies the scales along the chain axis by axis; rotations don't enter.
    return _parent ? _parent->WorldScale() * _scale : _scale;
}

// Rectangle

/// Where the anchors put the pivot, seen from the parent's pivot.
Vec2 Node::AnchorPoint() const {
    if (!_parent || !_parent->_placement) return Vec2(0);
    // With both anchors at 1 and a parent 200 wide whose pivot is 0.5, this gives (1 - 0.5) * 200
    // = 100, the parent's right edge.
    Vec2 anchor = glm::mix(_placement->anchorMin, _placement->anchorMax, _placement->pivot);
    return (anchor - _parent->_placement->pivot) * _parent->_rectSize;
}

/// Works out place and size from the placement, and those of the children when this changed something for
/// them.
void Node::Fit() {
    if (!_placement) return;
    Vec2 position = AnchorPoint() + _placement->position;
    if (position != _position) {
        _position = position;
        Moved();
    }
    Vec2 outer = _parent ? _parent->_rectSize : Vec2(0);
    // Anchors 0 and 1 in a parent 200 wide with a size of -30 give 200 - 30 = 170.
    Vec2 size = (_placement->anchorMax - _placement->anchorMin) * outer + _placement->size;
    if (size != _rectSize) {
        _rectSize = size;
        Resized();
    }
}

void Node::Resized() const {
    ++Stage::_placeVersion;
    for (size_t i = 0; i < _components.size(); ++i) {
        Component& component = *_components[i];
        // One that was created but is not running is told later by WakeUp. One not yet created
        // needs no notice, as its first hooks already see the new size.
        if (component._running)
            component.Call(&Component::OnResized, "OnResized");
        else
            component._missedResize = component._created;
    }
    EachChild([](Node& child) { child.Fit(); });
}

Placement& Node::Rectangle() const {
    if (!_placement) {
        _placement = std::make_unique<Placement>();
        // Chosen so that the node stays where it is: Fit adds AnchorPoint again and arrives at the
        // same position. The placement must exist by now, because AnchorPoint reads it.
        _placement->position = _position - AnchorPoint();
        _rectSize = _placement->size;
        Resized();
    }
    return *_placement;
}

const Placement& Node::GetPlacement() const {
    return Rectangle();
}

void Node::SetPlacement(const Placement& placement) {
    Placement& own = Rectangle();
    if (own == placement) return;
    bool pivotMoved = own.pivot != placement.pivot;
    own = placement;
    Vec2 size = _rectSize;
    Fit();
    // Fit only reports a new size, yet children are placed from the pivot and must follow it as
    // well. If the size changed too, Resized has already run.
    if (pivotMoved && size == _rectSize) Resized();
}

void Node::SetAnchoredPosition(Vec2 position) {
    Rectangle().position = position;
    Fit();
}

void Node::SetSize(Vec2 size) {
    Rectangle().size = size;
    Fit();
}

void Node::SetPivot(Vec2 pivot) {
    // Works on a copy, because SetPlacement compares old and new to notice that the pivot moved.
    Placement placement = Rectangle();
    placement.pivot = pivot;
    SetPlacement(placement);
}

void Node::SetAnchors(Vec2 min, Vec2 max) {
    Placement placement = Rectangle();
    placement.anchorMin = min;
    placement.anchorMax = max;
    SetPlacement(placement);
}

Box Node::Rect() const {
    if (!_placement) return {};
    // A pivot of (0.5, 1) and a size of (200, 40) give a box from (-100, -40) to (100, 0).
    Vec2 min = -_placement->pivot * _rectSize;
    return {min, min + _rectSize};
}

Box Node::WorldRect() const {
    Box rect = Rect();
    Vec2 first = ToWorld(rect.min);
    Box bounds{first, first};
    // All four corners are needed, since under rotation any of them can be the outermost.
    for (Vec2 corner : {Vec2(rect.max.x, rect.min.y), Vec2(rect.min.x, rect.max.y), rect.max}) {
        Vec2 world = ToWorld(corner);
        bounds = {glm::min(bounds.min, world), glm::max(bounds.max, world)};
    }
    return bounds;
}

// Drawing

void Node::SetAlpha(float alpha) {
    if (alpha == _alpha) return;
    _alpha = alpha;
    ++Stage::_placeVersion;
}

void Node::SetLayer(Layer layer) {
    if (layer == _layer) return;
    _layer = layer;
    ++Stage::_treeVersion;
}

void Node::SetOrder(int order) {
    if (order == _order) return;
    _order = order;
    ++Stage::_treeVersion;
    if (!_parent) return;
    // Stays set when the order returns to 0; sorting equal orders then simply yields the standing
    // order.
    _parent->_childrenOrdered = true;
    _parent->_drawOrderValid = false;
}

const Siblings& Node::InDrawOrder() const {
    if (!_childrenOrdered) return _children;
    if (!_drawOrderValid) {
        // Insertion sort keeps the order of equal ones, needs no memory, and is fast on a list that is nearly
        // in order.
        _drawOrder = _children;
        auto lower = [](const Node* a, const Node* b) { return a->_order < b->_order; };
        // Everything before `it` is sorted. Each child moves in front of the first one with a
        // higher order: orders 0 2 0 1 become 0 0 2 1, then 0 0 1 2.
        for (auto it = _drawOrder.begin(); it != _drawOrder.end(); ++it)
            std::rotate(std::upper_bound(_drawOrder.begin(), it, *it, lower), it, it + 1);
        _drawOrderValid = true;
    }
    return _drawOrder;
}

namespace Place {

Placement Center(Vec2 position, Vec2 size) {
    return At(Vec2(0.5f), position, size);
}

Placement Fill(float left, float bottom, float right, float top) {
    // Margins of 10 left and 20 right give position -5 and size -30. In a parent 200 wide that is
    // 170 wide around -5, from -90 to 80, so 10 and 20 stay free.
    return {Vec2(0), Vec2(1), Vec2(0.5f), Vec2(left - right, bottom - top) * 0.5f,
            -Vec2(left + right, bottom + top)};
}

Placement At(Vec2 anchor, Vec2 position, Vec2 size) {
    return {anchor, anchor, anchor, position, size};
}

Placement TopStrip(float height, float offset) {
    // The width of 0 is added to the full span between the anchors. The pivot is on the upper edge
    // and y points up, so a positive offset lowers the strip.
    return {{0, 1}, {1, 1}, {0.5f, 1}, {0, -offset}, {0, height}};
}

Placement BottomStrip(float height, float offset) {
    return {{0, 0}, {1, 0}, {0.5f, 0}, {0, offset}, {0, height}};
}

}  // namespace Place

}  // namespace engine
