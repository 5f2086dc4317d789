#include "engine/input.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "engine/drawing_order.h"
#include "engine/glance.h"
#include "engine/layout.h"
#include "engine/log.h"
#include "engine/stage.h"
#include "engine/system.h"
#include "engine/time.h"
#include "engine/view.h"
#include "engine/visuals.h"

namespace engine {

namespace {

/// The seconds in which somebody sees what has come to lie under the finger.
constexpr double Glance = 0.5;

/// So soon people who tap twice tap again, and so soon after a tap the window that it closes is gone.
constexpr double Moment = 0.25;

/// A finger that is lifted further from its press, in screen units, wanted to swipe. A second tap that is
/// further from the first was meant for something else.
constexpr float Far = 3 * DragArea::DragThreshold;

/// The topmost node under a world point that catches fingers.
class HitTest {
  public:
    explicit HitTest(Vec2 world) : _world(world) { Visit(Stage::Root(), false); }
    Node* Found() const { return _found; }

  private:
    void Visit(Node& node, bool underTouch) {
        if (!node.IsActive() || !node.BlocksInput()) return;
        const Affine& matrix = node.Matrix();
        // A node scaled to nothing can't be hit, nor can anything in it.
        if (std::abs(matrix.a * matrix.d - matrix.b * matrix.c) < 1e-12f) return;
        Vec2 local = matrix.Inverse().Apply(_world);
        underTouch = underTouch || node.Get<Touch>();
        if (Catches(node, local, underTouch) && (!_found || IsDrawnAbove(node, *_found))) _found = &node;
        if (node.HasRect() && node.Get<Mask>() && !node.Rect().Contains(local)) return;
        for (size_t i = 0; i < node.ChildCount(); ++i) Visit(node.Child(i), underTouch);
    }

    static bool Catches(const Node& node, Vec2 local, bool underTouch) {
        if (!node.HasRect() && !underTouch) return false;
        if (auto* visual = node.Get<Visual>(); visual && visual->IsRunning() && visual->CatchesInput())
            if (visual->Hit(local)) return true;
        auto* area = node.Get<DragArea>();
        return area && area->IsRunning() && node.Rect().Contains(local);
    }

    Vec2 _world;
    Node* _found = nullptr;
};

template <class T>
T* NearestRunning(Node* node) {
    for (; node; node = node->Parent())
        if (T* found = node->Get<T>(); found && found->IsRunning()) return found;
    return nullptr;
}

/// The Touch that a hit belongs to, unless its group is not interactable.
Touch* TouchAt(Vec2 world) {
    Touch* touch = NearestRunning<Touch>(HitTest(world).Found());
    for (Node* node = touch ? &touch->GetNode() : nullptr; node; node = node->Parent())
        if (!node->IsInteractable()) return nullptr;
    return touch;
}

}  // namespace

/// Turns the reports of window and tests into pointers, which change their phase at most once a frame, and
/// tells the touched nodes. Handlers may do anything, blocking and resetting the input included, so nothing
/// here is held across a call.
class InputRouter {
  public:
    struct Event {
        enum Kind { Down, Move, Up, Cancel } kind;
        int id;
        Vec2 screen{0};
    };

    void Add(const Event& event) {
        if (event.kind == Event::Move) mouse = event.screen;
        // A finger that moves often reports its last place only.
        bool joins = event.kind == Event::Move && !_events.empty() && _events.back().kind == Event::Move &&
                     _events.back().id == event.id;
        if (joins) _events.pop_back();
        _events.push_back(event);
    }

    void RunFrame() {
        BeginFrame();
        if (blocks > 0) {
            _events.clear();
            keys.clear();
            for (Pointer& pointer : pointers) pointer.phase = PointerPhase::Cancelled;
        }
        Apply();
        const auto pressed = std::exchange(keys, {});
        for (const auto& [key, text] : pressed) {
            if (!text.empty())
                textEntered.Raise(text);
            else if (!isTyping || (key != Key::M && key != Key::D))
                keyPressed.Raise(key);
        }
        if (wheel != 0 && blocks == 0)
            AskAreas(InterfaceAt(mouse), [this](DragArea& area) { return area.OnWheel(wheel); });
        for (size_t i = 0; i < pointers.size(); ++i) Route(i);
    }

    /// Forgets a touch that was switched off.
    void Forget(Touch& touch) {
        for (size_t i = 0; i < _fingers.size(); ++i) {
            if (_fingers[i].over == &touch) _fingers[i].over = nullptr;
            if (_fingers[i].pressed == &touch) Release(i, PointerPhase::Cancelled);
        }
        touch._pressed = false;
        if (_lastClick.touch == &touch && _lastClick.IsRecent(Time::Now())) _lastClick.at = Time::Now();
    }

    void Reset() {
        for (size_t i = 0; i < _fingers.size(); ++i) Release(i, PointerPhase::Cancelled);
        pointers.clear();
        _fingers.clear();
        _events.clear();
        keys.clear();
        blocks = 0;
        wheel = nextWheel = 0;
        isTyping = false;
        _taps.clear();
        _lastClick = {};
    }

    bool FollowsTap(const Pointer& pointer, const Box& world) const {
        return std::ranges::any_of(_taps, [&](const Tap& tap) {
            const double before = pointer.beganAt - tap.at;
            return before > 0 && before < Glance && world.Contains(tap.world);
        });
    }

    std::vector<Pointer> pointers;
    /// Keys and typed text in the order in which they came.
    std::vector<std::pair<Key, std::string>> keys;
    Signal<Key> keyPressed;
    Signal<const std::string&> textEntered;
    bool isTyping = false;
    int blocks = 0;
    float wheel = 0, nextWheel = 0;
    Vec2 mouse{-1};

  private:
    /// What a pointer touches. Its place in this list is that of the pointer in the other.
    struct Finger {
        Ref<Touch> pressed, over;
        Ref<Node> began;
        bool taken = false;
        bool isSecondTap = false;
        uint32_t scene = 0;  ///< The scene's version when the pointer was last routed.
    };

    struct Tap {
        Vec2 world;
        double at;  ///< In game seconds.
    };

    struct Click {
        Ref<Touch> touch;
        Vec2 screen{0};
        double at = -1;  ///< In game seconds; of what a click has closed, the moment in which it was gone.
        bool IsRecent(double now) const { return now - at < Moment; }
    };

    static bool IsOver(const Pointer& pointer) {
        return pointer.phase == PointerPhase::Ended || pointer.phase == PointerPhase::Cancelled;
    }

    void BeginFrame() {
        wheel = std::exchange(nextWheel, 0.0f);
        size_t kept = 0;
        for (size_t i = 0; i < pointers.size(); ++i) {
            if (IsOver(pointers[i])) continue;
            pointers[kept] = pointers[i];
            pointers[kept].phase = PointerPhase::Held;
            pointers[kept].previous = pointers[i].screen;
            if (kept != i) _fingers[kept] = std::move(_fingers[i]);
            ++kept;
        }
        pointers.resize(kept);
        _fingers.resize(kept);
    }

    /// Events that would change a pointer's phase a second time wait, and so do all later ones of that
    /// pointer.
    void Apply() {
        size_t waiting = 0;
        for (size_t i = 0; i < _events.size(); ++i) {
            Event event = _events[i];
            bool waits = std::any_of(_events.begin(), _events.begin() + ptrdiff_t(waiting),
                                     [&](const Event& earlier) { return earlier.id == event.id; });
            if (waits || !Apply(event)) _events[waiting++] = event;
        }
        _events.resize(waiting);
    }

    bool Apply(const Event& event) {
        auto found = std::find_if(pointers.begin(), pointers.end(),
                                  [&](const Pointer& p) { return p.id == event.id; });
        if (event.kind == Event::Down) {
            if (found != pointers.end()) {
                // The last release of this pointer was never reported.
                if (found->phase != PointerPhase::Ended) found->phase = PointerPhase::Cancelled;
                return false;
            }
            pointers.push_back({.id = event.id,
                                .screen = event.screen,
                                .previous = event.screen,
                                .began = event.screen,
                                .beganAt = Time::Now()});
            _fingers.emplace_back();
            return true;
        }
        if (found == pointers.end() || IsOver(*found)) return true;
        if (event.kind == Event::Move) {
            found->screen = event.screen;
            if (found->phase == PointerPhase::Held) found->phase = PointerPhase::Moved;
            return true;
        }
        if (found->phase == PointerPhase::Began) return false;
        found->phase = event.kind == Event::Up ? PointerPhase::Ended : PointerPhase::Cancelled;
        return true;
    }

    void Route(size_t i) {
        if (blocks > 0) pointers[i].phase = PointerPhase::Cancelled;
        // What began like a second tap and becomes a drag counts from here on.
        if (_fingers[i].isSecondTap && pointers[i].phase == PointerPhase::Moved && !IsSecondTap(pointers[i]))
            pointers[i].phase = PointerPhase::Began;
        const Pointer pointer = pointers[i];
        if (pointer.phase == PointerPhase::Cancelled) {
            Release(i, PointerPhase::Cancelled);
            Hover(i, nullptr);
            return;
        }
        if (pointer.phase == PointerPhase::Began) Press(i);
        if (i < pointers.size() && pointer.screen != pointer.previous) Drag(i);
        if (i >= pointers.size()) return;
        uint32_t scene = Stage::TreeVersion() + Stage::PlaceVersion();
        bool nothingMoved = pointer.phase == PointerPhase::Held && _fingers[i].scene == scene;
        _fingers[i].scene = scene;
        if (nothingMoved) return;
        Touch* under = TouchAt(pointer.World());
        Hover(i, under);
        if (i >= pointers.size() || pointer.phase != PointerPhase::Ended) return;
        Ref<Touch> clicked = _fingers[i].pressed == under && !IsSwipe(pointer, under) ? under : nullptr;
        Release(i, PointerPhase::Ended);
        if (clicked && clicked->IsRunning() && !clicked->_pressed) {
            _lastClick = {clicked, pointer.began, Time::Now()};
            clicked->Clicked.Raise();
        }
        Hover(i, nullptr);
    }

    /// The innermost running area around the node comes first. Returns whether one of them has answered yes.
    template <class Ask>
    static bool AskAreas(Node* node, Ask&& ask) {
        for (; node; node = node->Parent())
            if (auto* area = node->Get<DragArea>(); area && area->IsRunning() && ask(*area)) return true;
        return false;
    }

    /// A drag that no area took over, for example one across a list.
    static bool IsSwipe(const Pointer& pointer, Touch* touch) {
        return touch && glm::distance(pointer.screen, pointer.began) > Far &&
               AskAreas(&touch->GetNode(), [](DragArea&) { return true; });
    }

    /// Many people tap twice. When the first tap has closed a window, the second one still belongs to it: for
    /// a moment nothing that has come to light there is tapped.
    bool IsSecondTap(const Pointer& pointer) const {
        const bool isThere = _lastClick.touch && _lastClick.touch->IsRunning();
        return !isThere && _lastClick.IsRecent(pointer.beganAt) &&
               glm::distance(pointer.began, _lastClick.screen) < Far &&
               glm::distance(pointer.screen, pointer.began) < DragArea::DragThreshold;
    }

    /// A list that the player has thrown and that no finger holds.
    bool IsGliding(const DragArea& area) const {
        // What glides more slowly can be aimed at.
        constexpr float Readable = 100;
        const auto* list = dynamic_cast<const Scroll*>(&area);
        return list && glm::length(list->Velocity()) > Readable &&
               std::ranges::none_of(_fingers, [&area](const Finger& finger) {
                   return finger.taken && finger.began && finger.began->IsUnder(area.GetNode());
               });
    }

    void Press(size_t i) {
        const Vec2 world = View::ScreenToWorld(pointers[i].began);
        const double now = pointers[i].beganAt;
        std::erase_if(_taps, [now](const Tap& tap) { return now - tap.at >= Glance; });
        _taps.push_back({world, now});
        _fingers[i].isSecondTap = pointers[i].overInterface = IsSecondTap(pointers[i]);
        if (_fingers[i].isSecondTap) return;
        Node* hit = HitTest(world).Found();
        pointers[i].overInterface = hit;
        const Pointer pointer = pointers[i];
        _fingers[i].began = hit;
        bool hasStopped = false;
        AskAreas(hit, [&](DragArea& area) {
            hasStopped = hasStopped || IsGliding(area);
            area.OnPressed(pointer);
            return false;
        });
        // Whoever stops a list means nothing that lies in it.
        if (hasStopped) return;
        Touch* touch = TouchAt(world);
        if (!touch) return;
        const auto* price = touch->GetNode().Get<AnswersWhenSeen>();
        if (price && !price->IsSeenBy(pointer)) return;
        _fingers[i].pressed = touch;
        touch->_pressed = true;
        Hover(i, touch);
        if (i < _fingers.size() && _fingers[i].pressed == touch) touch->Down.Raise(pointer);
    }

    void Drag(size_t i) {
        const Pointer pointer = pointers[i];
        if (!_fingers[i].taken) {
            const bool isTaken = AskAreas(_fingers[i].began.Get(),
                                          [&pointer](DragArea& area) { return area.TakesOver(pointer); });
            // The area's answer may have reset the input.
            if (isTaken && i < _fingers.size()) {
                _fingers[i].taken = true;
                Release(i, PointerPhase::Cancelled);
            }
        }
        if (i < _fingers.size() && _fingers[i].pressed) _fingers[i].pressed->Dragged.Raise(pointer);
    }

    void Release(size_t i, PointerPhase phase) {
        if (i >= _fingers.size()) return;
        Ref<Touch> touch = std::exchange(_fingers[i].pressed, nullptr);
        if (!touch) return;
        touch->_pressed = std::any_of(_fingers.begin(), _fingers.end(),
                                      [&](const Finger& finger) { return finger.pressed == touch; });
        Pointer pointer = pointers[i];
        pointer.phase = phase;
        touch->Up.Raise(pointer);
    }

    void Hover(size_t i, Touch* touch) {
        if (i >= _fingers.size() || _fingers[i].over == touch) return;
        Ref<Touch> entered(touch), left = std::exchange(_fingers[i].over, entered);
        if (left) left->Exited.Raise();
        if (entered) entered->Entered.Raise();
    }

    Click _lastClick;
    std::vector<Tap> _taps;  ///< Where fingers have gone down within the last glance.
    std::vector<Finger> _fingers;
    std::vector<Event> _events;
};

namespace {

InputRouter& Router() {
    static InputRouter router;
    return router;
}

}  // namespace

Vec2 Pointer::World() const {
    return View::ScreenToWorld(screen);
}

void AnswersWhenSeen::Begin() {
    _thereSince = Time::Now();
}

bool AnswersWhenSeen::IsSeenBy(const Pointer& pointer) const {
    return pointer.beganAt - _thereSince >= Glance && !FollowsTap(pointer, GetNode().WorldRect());
}

bool FollowsTap(const Pointer& pointer, const Box& world) {
    return Router().FollowsTap(pointer, world);
}

void Touch::OnDisabled() {
    Router().Forget(*this);
}

Node* InterfaceAt(Vec2 screen) {
    return HitTest(View::ScreenToWorld(screen)).Found();
}

namespace Input {

const std::vector<Pointer>& Pointers() {
    return Router().pointers;
}
const Pointer* Find(int id) {
    for (const Pointer& pointer : Pointers())
        if (pointer.id == id) return &pointer;
    return nullptr;
}
float WheelDelta() {
    return IsBlocked() ? 0 : Router().wheel;
}
Vec2 Mouse() {
    return Router().mouse;
}
Signal<Key>& KeyPressed() {
    return Router().keyPressed;
}

Signal<const std::string&>& TextEntered() {
    return Router().textEntered;
}
void SetTyping(bool isTyping) {
    Router().isTyping = isTyping;
    System::ShowKeyboard(isTyping);
}
bool IsTyping() {
    return Router().isTyping;
}

void Block() {
    ++Router().blocks;
}
void Unblock() {
    if (Router().blocks > 0)
        --Router().blocks;
    else
        log::Warning("input: unblocked more often than blocked");
}
bool IsBlocked() {
    return Router().blocks > 0;
}

void PointerDown(int id, Vec2 screen) {
    Router().Add({InputRouter::Event::Down, id, screen});
}
void PointerMove(int id, Vec2 screen) {
    Router().Add({InputRouter::Event::Move, id, screen});
}
void PointerUp(int id, bool cancelled) {
    Router().Add({cancelled ? InputRouter::Event::Cancel : InputRouter::Event::Up, id});
}
void Wheel(float delta) {
    Router().nextWheel += delta;
}
void Press(Key key) {
    Router().keys.emplace_back(key, "");
}
void Type(std::string text) {
    if (!text.empty()) Router().keys.emplace_back(Key::Enter, std::move(text));
}
void RunFrame() {
    Router().RunFrame();
}
void Reset() {
    Router().Reset();
}

}  // namespace Input

}  // namespace engine
