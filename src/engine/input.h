#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/node.h"

namespace engine {

enum class PointerPhase { Began, Moved, Held, Ended, Cancelled };

/// A finger on the glass, or the mouse, which feeds the same list.
struct Pointer {
    int id = 0;
    PointerPhase phase = PointerPhase::Began;
    Vec2 screen{0};  ///< Logical units, see View.
    Vec2 previous{0};
    Vec2 began{0};
    double beganAt = 0;          ///< Real seconds since start.
    bool overInterface = false;  ///< It began on something that catches input.
    Vec2 World() const;
};

/// M and D are for testers, and letters like all others while somebody types.
enum class Key { Back, M, D, Enter, Erase, EraseNext, Left, Right, Home, End, Copy, Paste };

namespace Input {
/// This frame's pointers; an ended one is there for one frame.
const std::vector<Pointer>& Pointers();
const Pointer* Find(int id);
float WheelDelta();
/// Where the mouse is, pressed or not.
Vec2 Mouse();
Signal<Key>& KeyPressed();
/// Whatever was typed, also several letters at once.
Signal<const std::string&>& TextEntered();
/// While somebody writes into a field; a phone shows its keyboard for as long.
void SetTyping(bool isTyping);
bool IsTyping();
/// Several callers may ask for silence; input returns when all have let go. Fingers that are down when it
/// begins are cancelled, and what goes down meanwhile is never heard of.
void Block();
void Unblock();
bool IsBlocked();

// The window and the tests feed these; screen points are logical. They take effect in the next frame, a press
// and its release never in the same one. A mouse reports its moves without a button as well, for the wheel's
// sake.
void PointerDown(int id, Vec2 screen);
void PointerMove(int id, Vec2 screen);
void PointerUp(int id, bool cancelled = false);
void Wheel(float delta);
void Press(Key key);
void Type(std::string text);
/// Routes pointers to the topmost Touch under them; the engine's loop calls it before the frame hooks.
void RunFrame();
void Reset();
}  // namespace Input

/// Makes its node answer fingers. The visuals of the node and its children are what can be hit; the topmost
/// drawn one wins, and groups that are not interactable or don't block input are respected.
class Touch : public Component {
  public:
    /// Pressed and released on it, without having become a drag of a scroll view above it. Two fingers click
    /// once.
    Signal<> Clicked;
    /// Every Down is followed by an Up: a cancelled one when a scroll view took the finger or this was
    /// switched off.
    Signal<const Pointer&> Down, Up;
    /// A finger that is on the glass came onto it or left it.
    Signal<> Entered, Exited;
    /// Every frame in which the pointer that went down here moved, wherever it is.
    Signal<const Pointer&> Dragged;
    bool IsPressed() const { return _pressed; }
    /// Acts as a finger that taps once.
    void Click() { Clicked.Raise(); }

  protected:
    void OnDisabled() override;

  private:
    friend class InputRouter;
    bool _pressed = false;
};

/// What lies in this node's rectangle can be pressed as ever, until a press becomes a drag that this area
/// wants: then the finger is taken from what it pressed. Scroll views are such areas.
class DragArea : public Component {
  protected:
    friend class InputRouter;
    virtual void OnPressed(const Pointer& pointer) = 0;
    /// Asked while the finger moves, the innermost area first, until one says yes.
    virtual bool TakesOver(const Pointer& pointer) = 0;
    virtual void OnWheel(float delta) = 0;
};

/// The topmost node that would catch a finger there, or null. Visuals with a rectangle or with a Touch above
/// them catch fingers; bare pictures of the world, such as stickers, don't.
Node* InterfaceAt(Vec2 screen);

}  // namespace engine
