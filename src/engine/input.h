#pragma once

#include <functional>
#include <vector>

#include "engine/node.h"

namespace engine {

enum class PointerPhase { Began, Moved, Held, Ended, Cancelled };

/// A finger on the glass, or the mouse, which feeds the same list.
struct Pointer {
    int id = 0;
    PointerPhase phase = PointerPhase::Began;
    Vec2 screen{0};       ///< Logical units, see View.
    Vec2 previous{0};
    Vec2 began{0};
    double beganAt = 0;   ///< Real seconds since start.
    bool overInterface = false;  ///< It began on something that catches input.
    Vec2 World() const;
};

enum class Key { Back, M, D };

namespace Input {
/// This frame's pointers; an ended one is there for one frame.
const std::vector<Pointer>& Pointers();
const Pointer* Find(int id);
float WheelDelta();
Signal<Key>& KeyPressed();
/// Several callers may ask for silence; input returns when all have let go.
void Block();
void Unblock();
bool IsBlocked();

// The window and the tests feed these; screen points are logical.
void PointerDown(int id, Vec2 screen);
void PointerMove(int id, Vec2 screen);
void PointerUp(int id, bool cancelled = false);
void Wheel(float delta);
void Press(Key key);
/// Routes pointers to the topmost Touch under them; the engine's loop calls it before the frame hooks.
void RunFrame();
void Reset();
}  // namespace Input

/// Makes its node answer fingers. The visuals of the node and its children are what can be hit; the topmost drawn
/// one wins, and groups that are not interactable or don't block input are respected.
class Touch : public Component {
  public:
    /// Pressed and released on it, without having become a drag of a scroll view above it.
    Signal<> Clicked;
    Signal<const Pointer&> Down, Up;
    Signal<> Entered, Exited;
    /// Every frame in which the pointer that went down here moved, wherever it is.
    Signal<const Pointer&> Dragged;
    bool IsPressed() const { return _pressed; }
    /// Acts as a finger that taps once.
    void Click() { Clicked.Raise(); }

  private:
    friend class InputRouter;
    bool _pressed = false;
};

/// The topmost node that would catch a finger there, or null.
Node* InterfaceAt(Vec2 screen);

}  // namespace engine
