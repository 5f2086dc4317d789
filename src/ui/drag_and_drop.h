#pragma once

#include <concepts>
#include <utility>
#include <vector>

#include "engine/input.h"
#include "engine/physics.h"
#include "engine/view.h"

namespace ui {

/// A component that fingers can drag.
template <class T>
concept DragAndDrop = std::derived_from<T, engine::Component> && requires(const T& object) {
    { object.IsCanDragAndDrop() } -> std::convertible_to<bool>;
};

/// Lets one finger at a time pick up the topmost body, drag it and let it go. Derived classes decide what
/// that means. When an object is destroyed while it is held, DropLogic is not called.
template <DragAndDrop T>
class DragAndDropInput : public engine::Component {
  public:
    explicit DragAndDropInput(uint16_t pickGroups) : _pickGroups(pickGroups) {}

    engine::Signal<> OnPick, OnDrop;
    engine::Signal<T&> OnPickGeneric;
    /// Null while nothing is held.
    T* Picked() const { return _picked.Get(); }

  protected:
    virtual void PickLogic(T&) {}
    /// `offset` leads from the finger to the object, as they were when it was picked up.
    virtual void DragLogic(T& picked, engine::Vec2 pointer, engine::Vec2 offset) {
        picked.GetNode().SetWorldPosition(pointer + offset);
    }
    /// `isCancelled`: something else took the finger, so its place must not decide anything.
    virtual void DropLogic(T&, bool /*isCancelled*/) {}

    void OnFrame() override {
        if (!_isHolding) TryPick();
        if (!_isHolding) return;
        const engine::Pointer* pointer = engine::Input::Find(_pointer);
        const bool isCancelled = !pointer || pointer->phase == engine::PointerPhase::Cancelled;
        if (_picked && !isCancelled) DragLogic(*_picked, pointer->World(), _offset);
        if (isCancelled || pointer->phase == engine::PointerPhase::Ended) Drop(isCancelled);
    }
    void OnDisabled() override {
        if (_isHolding) Drop(true);
    }
    void Drop(bool isCancelled) {
        _isHolding = false;
        if (auto picked = std::exchange(_picked, nullptr)) DropLogic(*picked, isCancelled);
        OnDrop.Raise();
    }

  private:
    void TryPick() {
        for (const engine::Pointer& pointer : engine::Input::Pointers())
            if (pointer.phase == engine::PointerPhase::Began && !pointer.overInterface) return Pick(pointer);
    }
    void Pick(const engine::Pointer& pointer) {
        // A quick finger is elsewhere by the time its first frame comes.
        const engine::Vec2 place = engine::View::ScreenToWorld(pointer.began);
        std::vector<engine::Body*> found;
        engine::Physics::OverlapPoint(place, _pickGroups, found);
        T* object = found.empty() ? nullptr : found.front()->GetNode().template Get<T>();
        if (!object || !object->IsCanDragAndDrop()) return;
        _isHolding = true;
        _picked = object;
        _pointer = pointer.id;
        _offset = object->GetNode().WorldPosition() - place;
        PickLogic(*object);
        OnPick.Raise();
        if (_picked) OnPickGeneric.Raise(*_picked);
    }

    engine::Ref<T> _picked;
    engine::Vec2 _offset{0};
    int _pointer = 0;
    uint16_t _pickGroups;
    bool _isHolding = false;
};

}  // namespace ui
