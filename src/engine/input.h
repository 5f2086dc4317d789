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
    double beganAt = 0;          ///< In game seconds: in a frame that takes long, nobody sees much.
    bool overInterface = false;  ///< It began on something that catches input.
    Vec2 World() const;
};

/// M and D are testers' keys, but ordinary letters while somebody types.
enum class Key { Back, M, D, Enter, Erase, EraseNext, Left, Right, Home, End, Copy, Paste };

namespace Input {
/// This frame's pointers; an ended one is there for one frame.
const std::vector<Pointer>& Pointers();
const Pointer* Find(int id);
float WheelDelta();
/// The mouse's place, pressed or not.
Vec2 Mouse();
Signal<Key>& KeyPressed();
/// Raised with the typed text, which may be several letters at once.
Signal<const std::string&>& TextEntered();
/// True while somebody writes into a field: a phone then shows its keyboard.
void SetTyping(bool isTyping);
bool IsTyping();
/// Ignores all fingers until every caller of Block has called Unblock. Fingers that are down when it begins
/// are cancelled; those that go down meanwhile are ignored until they are lifted.
void Block();
void Unblock();
bool IsBlocked();

// The window and the tests call these, with logical screen points. They take effect in the next frame, a
// press and its release never in the same one. A mouse also reports moves without a button, since the wheel
// needs its place.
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

/// Makes its node answer fingers, wherever a visual of the node or of its children is hit. The topmost drawn
/// visual wins. Groups that are not interactable or don't block input are respected.
class Touch : public Component {
  public:
    /// Raised when a finger was pressed and released on the node. Two fingers click once. Inside a drag area
    /// only a finger that was lifted near its press clicks: one that came from afar wanted to swipe.
    Signal<> Clicked;
    /// Every Down is followed by an Up. The pointer is then cancelled if a scroll view took it or the node
    /// was switched off.
    Signal<const Pointer&> Down, Up;
    /// A finger on the glass came onto the node or left it.
    Signal<> Entered, Exited;
    /// Raised in every frame in which the pointer that went down here has moved, even outside the node.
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

/// An area that can take over a press as a drag, such as a scroll view. Nodes inside it can be pressed as
/// usual; when the press becomes a drag that the area wants, the pressed node loses the finger.
class DragArea : public Component {
  public:
    /// In screen units. A finger may waver this far while it taps.
    static constexpr float DragThreshold = 20;

  protected:
    friend class InputRouter;
    virtual void OnPressed(const Pointer&) {}
    /// Called while the finger moves, for the innermost area first, until one returns true.
    virtual bool TakesOver(const Pointer& pointer) = 0;
    /// Called for the innermost area first, until one returns true.
    virtual bool OnWheel(float) { return false; }
};

/// The topmost node that would catch a finger at this point, or null. Visuals with a rectangle or inside a
/// Touch catch fingers; plain pictures of the world, such as stickers, don't.
Node* InterfaceAt(Vec2 screen);

}  // namespace engine
