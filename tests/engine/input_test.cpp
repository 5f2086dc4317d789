/*
 * Drives touches, clicks and scrolling by hand on a stage with a manual clock. Pointer events are
 * queued through Input; Frame then advances the clock and runs input before the stage, so the
 * tests run frames before they look at the outcome. Touch areas made by Add write their events
 * into one shared list, which Heard hands out and empties. The scroll tests build on the same
 * fixture with a list of known length, so that a drag can be checked as a fraction of its travel.
 */
#include "engine/input.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "engine/glance.h"
#include "engine/log.h"
#include "engine/scroll_to.h"
#include "engine/stage.h"
#include "engine/time.h"
#include "engine/view.h"
#include "engine/visuals.h"

using namespace engine;
using testing::_;
using testing::ElementsAre;

namespace {

/// Fills its rectangle, as buttons and panels do.
class Surface : public Visual {
  public:
    // A node made without a placement may have no rectangle. It gets a fixed box around its
    // origin, so that it can still be hit.
    Box Bounds() const override {
        return GetNode().HasRect() ? GetNode().Rect() : Box::Around({0, 0}, {200, 200});
    }

  protected:
    void Draw(Batch&) override {}
};

// Sets up the clock, the stage and the canvas, and takes them down again. An error logged in
// between fails the test, whatever else it checks.
class InputTest : public testing::Test {
  protected:
    InputTest() {
        Time::SetManual(true);
        Stage::Open();
        Input::Reset();
        // The canvas's units are screen units, counted from the lower left corner.
        canvas = &Stage::Scene().AddChild("canvas", Placement{.pivot = {0, 0}, .size = {1080, 1920}});
        // The view's width divided by the canvas's 1080 units. Together with the corner below,
        // {500, 500} means the same spot to Add and to PointerDown.
        canvas->SetScale(1 / 1080.0f * View::World().Size().x);
        canvas->SetWorldPosition(View::World().min);
    }
    ~InputTest() override {
        // Input is reset while the stage is still open, before the nodes go.
        Input::Reset();
        Stage::Close();
        Time::Reset();
        EXPECT_EQ(log::ErrorCount(), _errors);
    }

    /// Adds a touchable rectangle around a screen point that notes all its events.
    Touch& Add(const std::string& name, Vec2 center, Vec2 size, Node* parent = nullptr) {
        // With both anchors in the corner the position counts from the parent's lower left, which
        // on the canvas equals a screen point.
        Placement placement{.anchorMin = {0, 0}, .anchorMax = {0, 0}, .position = center, .size = size};
        Node& node = (parent ? *parent : *canvas).AddChild(name, placement);
        node.Add<Surface>();
        Touch& touch = node.Add<Touch>();
        // These handlers are never disconnected and write into the fixture, so the nodes must not
        // outlive it.
        touch.Clicked.SubscribeForever([this, name] { heard.push_back(name + " clicked"); });
        touch.Down.SubscribeForever([this, name](const Pointer&) { heard.push_back(name + " down"); });
        touch.Up.SubscribeForever([this, name](const Pointer& pointer) {
            heard.push_back(name + (pointer.phase == PointerPhase::Cancelled ? " cancelled" : " up"));
        });
        return touch;
    }
    // One turn of the loop, at 60 frames per second unless told otherwise. Tweens are not stepped
    // here; a test that needs them does it itself.
    static void Frame(double seconds = 1 / 60.0) {
        Time::Advance(seconds);
        Input::RunFrame();
        Stage::RunFrame();
        Stage::RunLateFrame();
        Stage::Sweep();
    }
    // Press and release are queued together but delivered in a frame each, so the click needs both
    // frames.
    static void Tap(Vec2 screen) {
        Input::PointerDown(0, screen);
        Input::PointerUp(0);
        Frame();
        Frame();
    }
    // Emptying the list lets the next expectation see only what has happened since.
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }
    std::vector<std::string> HeardAfterTap(Vec2 screen) {
        Tap(screen);
        return Heard();
    }

    Node* canvas = nullptr;
    std::vector<std::string> heard;

  private:
    // Read before the constructor's body runs, so errors logged while setting up count too.
    int _errors = log::ErrorCount();
};

TEST_F(InputTest, TheTopmostDrawnUnderTheFingerAnswers) {
    // low covers 400 to 600 across and high 450 to 650, so 500 hits both, 410 only low and 900
    // neither. The steps build on each other: what one sets still holds in the next.
    Touch& low = Add("low", {500, 500}, {200, 200});
    Touch& high = Add("high", {550, 500}, {200, 200});
    const auto onLow = ElementsAre("low down", "low up", "low clicked");
    const auto onHigh = ElementsAre("high down", "high up", "high clicked");
    EXPECT_THAT(HeardAfterTap({500, 500}), onHigh);
    EXPECT_THAT(HeardAfterTap({410, 500}), onLow);
    EXPECT_THAT(HeardAfterTap({900, 500}), ElementsAre());
    low.GetNode().SetOrder(1);
    EXPECT_THAT(HeardAfterTap({500, 500}), onLow);
    // The layer outweighs the order, in which low still comes first.
    high.GetNode().SetLayer(Layer::PopUps);
    EXPECT_THAT(HeardAfterTap({500, 500}), onHigh);
    EXPECT_EQ(InterfaceAt({500, 500}), &high.GetNode());

    // Two separate switches: a node that isn't interactable still swallows the tap, and only when
    // it no longer blocks does the tap reach low.
    high.GetNode().SetInteractable(false);
    EXPECT_THAT(HeardAfterTap({500, 500}), ElementsAre()) << "it still stands before the other";
    high.GetNode().SetBlocksInput(false);
    EXPECT_THAT(HeardAfterTap({500, 500}), onLow);
    high.GetNode().SetInteractable(true);
    high.GetNode().SetBlocksInput(true);
    high.GetNode().SetScale(0);
    EXPECT_THAT(HeardAfterTap({550, 500}), onLow) << "flattened to nothing";
    high.GetNode().SetScale(1);
    high.GetNode().Get<Visual>()->SetCatchesInput(false);
    EXPECT_THAT(HeardAfterTap({500, 500}), onLow);

    // A label on a button counts as the button; masked parts can't be hit.
    Placement beside{.position = {300, 0}, .size = {100, 100}};
    // It covers 800 to 900, where neither button reaches, and has no Touch of its own, so the tap
    // goes to its parent's.
    high.GetNode().AddChild("label", beside).Add<Surface>();
    EXPECT_THAT(HeardAfterTap({850, 500}), onHigh);
    // The mask cuts the label off at high's own edge, 650, so nothing is left to hit at 850.
    high.GetNode().Add<Mask>();
    EXPECT_THAT(HeardAfterTap({850, 500}), ElementsAre());
}

TEST_F(InputTest, PicturesOfTheWorldDontCatchFingers) {
    // On this layer a Visual alone doesn't make a node part of the interface; the Touch added
    // below does.
    Node& sticker = Stage::Scene().AddChild("sticker");
    sticker.Add<Surface>();
    sticker.SetLayer(Layer::Board);
    EXPECT_EQ(InterfaceAt({540, 960}), nullptr);
    Input::PointerDown(0, {540, 960});
    Frame();
    EXPECT_FALSE(Input::Pointers().at(0).overInterface);
    sticker.Add<Touch>();
    EXPECT_EQ(InterfaceAt({540, 960}), &sticker);
}

TEST_F(InputTest, EveryPhaseOfAPointerIsSeenForAFrame) {
    std::vector<PointerPhase> phases;
    auto frame = [&] {
        Frame();
        for (const Pointer& pointer : Input::Pointers()) phases.push_back(pointer.phase);
    };
    using enum PointerPhase;
    // Queued at once, these take three frames: Began, Ended, Began. The move gets no frame of its
    // own, and the second press waits until the release has been seen.
    Input::PointerDown(3, {10, 10});
    Input::PointerMove(3, {20, 10});
    Input::PointerUp(3);
    Input::PointerDown(3, {70, 10});
    for (int i = 0; i < 3; ++i) frame();
    // Two moves before one frame become a single step from 70 to 90; previous holds the place of
    // the last frame, not 80.
    Input::PointerMove(3, {80, 10});
    Input::PointerMove(3, {90, 10});
    frame();
    EXPECT_EQ(Input::Find(3)->screen, Vec2(90, 10));
    EXPECT_EQ(Input::Find(3)->previous, Vec2(70, 10));
    EXPECT_EQ(Input::Find(3)->began, Vec2(70, 10));
    frame();
    Input::PointerUp(3, true);
    frame();
    // This frame adds nothing, since the pointer is gone once its end has been seen: seven frames
    // give six phases.
    frame();
    EXPECT_THAT(phases, ElementsAre(Began, Ended, Began, Moved, Held, Cancelled));
}

TEST_F(InputTest, TwoFingersPressTwoThingsAndClickOneOnce) {
    Add("left", {200, 500}, {200, 200});
    Add("right", {800, 500}, {200, 200});
    Input::PointerDown(0, {200, 500});
    Input::PointerDown(1, {800, 500});
    Frame();
    EXPECT_THAT(Heard(), ElementsAre("left down", "right down"));
    Input::PointerUp(0);
    // right covers 700 to 900, so at 500 the finger is off it, and the release gives an up without
    // a click.
    Input::PointerMove(1, {500, 500});
    Frame();
    Input::PointerUp(1);
    Frame();
    EXPECT_THAT(Heard(), ElementsAre("left up", "left clicked", "right up")) << "released beside it";

    // Two fingers on one thing give two downs and two ups, but a single click after both.
    Input::PointerDown(0, {200, 500});
    Input::PointerDown(1, {210, 500});
    Frame();
    Input::PointerUp(0);
    Input::PointerUp(1);
    Frame();
    EXPECT_THAT(Heard(), ElementsAre("left down", "left down", "left up", "left up", "left clicked"));
}

TEST_F(InputTest, APressEndsWithWhatWasPressed) {
    struct Case {
        const char* name;
        std::function<void(Touch&)> end;
        std::vector<std::string> heard;
    };
    // Taking away the node, its Touch or the input cancels the press, and the later release adds
    // nothing. A node that merely stops being interactable keeps the press until the finger lifts,
    // and then gets its up without a click.
    const std::vector<Case> cases = {
        {"deactivated", [](Touch& touch) { touch.GetNode().SetActive(false); }, {"it cancelled"}},
        {"switched off", [](Touch& touch) { touch.SetEnabled(false); }, {"it cancelled"}},
        {"destroyed", [](Touch& touch) { touch.GetNode().Destroy(); }, {"it cancelled"}},
        {"blocked", [](Touch&) { Input::Block(); }, {"it cancelled"}},
        {"not interactable", [](Touch& touch) { touch.GetNode().SetInteractable(false); }, {"it up"}}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // A Ref turns empty when its target is destroyed, which the check further down relies on.
        Ref<Touch> touch = Add("it", {500, 500}, {200, 200});
        Input::PointerDown(0, {500, 500});
        Frame();
        EXPECT_TRUE(touch->IsPressed());
        EXPECT_THAT(Heard(), ElementsAre("it down"));
        c.end(*touch);
        Frame();
        Input::PointerUp(0);
        Frame();
        EXPECT_EQ(Heard(), c.heard);
        if (touch) {
            EXPECT_FALSE(touch->IsPressed());
            touch->GetNode().Destroy();
        }
        // Also lifts the block that one of the cases leaves behind; otherwise the next would hear
        // nothing.
        Input::Reset();
    }

    // From inside its own handlers.
    Touch& touch = Add("it", {500, 500}, {200, 200});
    touch.Clicked.SubscribeForever([&] { touch.GetNode().Destroy(); });
    EXPECT_THAT(HeardAfterTap({500, 500}), ElementsAre("it down", "it up", "it clicked"));
    Input::Reset();
    Touch& other = Add("it", {500, 500}, {200, 200});
    // Even when destroyed within its own down it is told of the end, so every down here is
    // followed by an up or a cancel.
    other.Down.SubscribeForever([&](const Pointer&) { other.GetNode().Destroy(); });
    EXPECT_THAT(HeardAfterTap({500, 500}), ElementsAre("it down", "it cancelled"));
}

TEST_F(InputTest, SilenceLastsUntilAllHaveLetGo) {
    int keys = 0;
    auto connection = Input::KeyPressed().Subscribe([&](Key) { ++keys; });
    Add("it", {500, 500}, {200, 200});
    // Blocks are counted: after two of them one Unblock still leaves the input silent.
    Input::Block();
    Input::Block();
    Input::Unblock();
    // A key pressed during the silence is dropped and not kept for later: the count is still 0
    // after the last Unblock.
    Input::Press(Key::Back);
    EXPECT_THAT(HeardAfterTap({500, 500}), ElementsAre());
    Input::PointerDown(0, {500, 500});
    Frame();
    Input::Unblock();
    Input::PointerUp(0);
    Frame();
    EXPECT_THAT(Heard(), ElementsAre()) << "it went down during the silence";
    EXPECT_EQ(keys, 0);
    Input::Press(Key::Back);
    EXPECT_THAT(HeardAfterTap({500, 500}), ElementsAre("it down", "it up", "it clicked"));
    EXPECT_EQ(keys, 1);
}

TEST_F(InputTest, HandlersMayDoAnything) {
    // The fixed seed makes the sequence repeat, so that a failure can be brought back.
    std::minstd_rand random(5);
    auto pick = [&](unsigned count) { return unsigned(random()) % count; };
    std::vector<Ref<Touch>> touches(30);
    // Runs inside the handlers. Seven of the twelve numbers lead to an action, and the one for
    // Reset acts only once in ten times, so that presses also get the chance to run their course.
    auto meddle = [&] {
        Ref<Touch>& touch = touches[pick(30)];
        switch (pick(12)) {
            case 0:
                if (touch) touch->GetNode().Destroy();
                break;
            case 1:
                if (touch) touch->GetNode().SetActive(!touch->GetNode().IsActiveSelf());
                break;
            case 2:
                if (touch) touch->SetEnabled(!touch->IsEnabled());
                break;
            case 3:
                if (touch) touch->GetNode().MoveToTop();
                break;
            case 4:
                Input::Block();
                break;
            case 5:
                if (pick(10) == 0) Input::Reset();
                break;
            case 6:
                // The second argument turns about half of these releases into cancellations.
                Input::PointerUp(int(pick(4)), pick(2));
                break;
            default:
                break;
        }
    };
    int told = 0;
    auto handler = [&] { meddle(), ++told; };
    for (int frame = 0; frame < 5000; ++frame) {
        // An empty reference is filled again, so what handlers destroy is replaced as the run goes
        // on.
        Ref<Touch>& touch = touches[pick(30)];
        if (!touch) {
            Vec2 place(float(pick(1000)), float(pick(1900)));
            // While the first one lives, about two in three new ones become its children, so that
            // destroying or deactivating it can strike a press further down the tree.
            touch = Add("it", place, {400, 400}, pick(3) && touches[0] ? &touches[0]->GetNode() : nullptr);
            if (pick(4) == 0) touch->GetNode().Add<Scroll>(pick(2) ? Axis::Vertical : Axis::Horizontal);
            for (auto* signal : {&touch->Clicked, &touch->Entered, &touch->Exited})
                signal->SubscribeForever(handler);
            for (auto* signal : {&touch->Down, &touch->Up, &touch->Dragged})
                signal->SubscribeForever([&](const Pointer&) { handler(); });
        }
        int finger = int(pick(4));
        Vec2 at(float(pick(1080)), float(pick(1920)));
        switch (pick(4)) {
            case 0:
                Input::PointerDown(finger, at);
                break;
            case 1:
                Input::PointerUp(finger);
                break;
            default:
                Input::PointerMove(finger, at);
                break;
        }
        // Handlers may have blocked the input several times in this frame. All of it is undone
        // below, or the following frames would be silent.
        Frame();
        while (Input::IsBlocked()) Input::Unblock();
    }
    // Guards the test itself: with few events it would prove little.
    EXPECT_GT(told, 1000);
    // The handlers refer to local variables of this test, which end before the fixture closes the
    // stage.
    canvas->Destroy();
}

TEST_F(InputTest, WhatCostsSomethingAnswersOnlyAFingerThatHasSeenIt) {
    const Vec2 place{500, 500}, elsewhere{900, 900};
    Add("card", place, {300, 300});
    // Lets time pass in steps of 0.02 s, then taps and gives the last thing heard. A single big
    // step would not do, as the jump of 2 s below shows.
    const auto after = [&](double seconds, Vec2 at) {
        for (double passed = 0; passed < seconds; passed += 0.02) Time::Advance(0.02);
        const auto told = HeardAfterTap(at);
        return told.empty() ? "nothing" : told.back();
    };
    for (int fast = 0; fast < 8; ++fast) EXPECT_EQ(after(0.02, place), "card clicked");

    // The waits bracket the time that is needed: 0.4 s is too short, 0.5 s is enough. It starts
    // again after a click and after a long jump of the clock.
    Touch& price = Add("price", place, {200, 100});
    price.GetNode().Add<AnswersWhenSeen>();
    EXPECT_EQ(after(0.3, place), "nothing") << "it has only just come up";
    Time::Advance(2);
    EXPECT_EQ(after(0, place), "nothing") << "nobody sees anything in a frame that takes long";
    EXPECT_EQ(after(0.4, place), "nothing") << "the time began anew";
    EXPECT_EQ(after(0.5, place), "price clicked");
    EXPECT_EQ(after(0.3, place), "nothing") << "meant for what it did before";
    // This tap misses the price and doesn't restart its wait, so the next one is answered without
    // a further pause.
    EXPECT_EQ(after(0.5, elsewhere), "nothing");
    EXPECT_EQ(after(0, place), "price clicked") << "only a tap on it counts";

    // Added last, it lies over the price. A covered price isn't seen, so its wait begins when the
    // window goes: 0.2 s later it stays silent, and after another 0.5 s it clicks.
    Add("window", place, {900, 900}).GetNode().SetActive(false);
    Node& window = *canvas->Find("window");
    window.SetActive(true);
    EXPECT_EQ(after(1, place), "window clicked");
    window.SetActive(false);
    EXPECT_EQ(after(0.2, place), "nothing") << "meant for the window that lay over it";
    EXPECT_EQ(after(0.5, place), "price clicked");
}

TEST_F(InputTest, OnASlowMachineAPriceAnswersWhoTapsAgainAndAgain) {
    // Frames of a quarter second are long but have to count as seeing, or at this speed the price
    // would never answer.
    const auto pass = [](int frames) {
        for (int i = 0; i < frames; ++i) Frame(0.25);
    };
    const auto heardAfterTap = [&] {
        Input::PointerDown(0, {500, 500});
        Input::PointerUp(0);
        pass(3);
        return Heard();
    };
    pass(4);
    Add("price", {500, 500}, {200, 100}).GetNode().Add<AnswersWhenSeen>();
    // The first tap comes after 0.25 s, too early. Its own three frames bring the clock to 1 s,
    // and the second tap is answered.
    pass(1);
    EXPECT_THAT(heardAfterTap(), ElementsAre()) << "it has only just been drawn";
    EXPECT_THAT(heardAfterTap(), testing::Contains("price clicked"));
}

TEST_F(InputTest, ASecondTapStillBelongsToWhatTheFirstOneHasClosed) {
    const Vec2 place{500, 500}, elsewhere{700, 500};
    // The scene reaches from 300 to 900 and the window above it from 400 to 600, so 700 is a spot
    // that the window never covers.
    Add("scene", {600, 500}, {600, 300});
    Touch& window = Add("window", place, {200, 200});
    window.Clicked.SubscribeForever([&] { window.GetNode().SetActive(false); });
    const auto close = [&](int framesAgo) {
        window.GetNode().SetActive(true);
        EXPECT_EQ(HeardAfterTap(place).back(), "window clicked");
        for (int i = 0; i < framesAgo; ++i) Frame();
    };
    // Ten frames, about 0.17 s, still count as a double tap; sixteen, about 0.27 s, no longer do.
    // Only the window's place is silent, and 700 answers right away.
    close(10);
    EXPECT_THAT(HeardAfterTap(place), ElementsAre());
    EXPECT_THAT(HeardAfterTap(elsewhere), ElementsAre("scene down", "scene up", "scene clicked"));
    close(16);
    EXPECT_THAT(HeardAfterTap(place), ElementsAre("scene down", "scene up", "scene clicked"));

    close(0);
    Input::PointerDown(0, place);
    Frame();
    EXPECT_TRUE(Input::Pointers().at(0).overInterface) << "nor does it tap on the world";
    // Moving by 30 shows that it is no tap, so the press held back until now is delivered: the
    // scene hears its down, and the pointer's phase is Began only here.
    Input::PointerMove(0, place + Vec2(0, 30));
    Frame();
    EXPECT_THAT(Heard(), ElementsAre("scene down")) << "a drag is no second tap";
    EXPECT_EQ(Input::Pointers().at(0).phase, PointerPhase::Began);
    Input::PointerUp(0);
    Frame();
}

// Ten buttons of 200 make 2000 in a window of 500, which leaves 1500 to travel. The normalized
// position runs from 0 to 1 over that, so a drag of 150 is 0.1.
class ScrollTest : public InputTest {
  protected:
    /// 500 high at the lower left corner, with ten buttons of 200.
    Scroll& AddList(Axis axis = Axis::Vertical) {
        Placement placement{.anchorMin = {0, 0}, .anchorMax = {0, 0}, .pivot = {0, 0}, .size = {500, 500}};
        Scroll& scroll = canvas->AddChild("list", placement).Add<Scroll>(axis);
        // The layout places the buttons and fits the content to them, which is why they can all be
        // added at {0, 0}.
        scroll.Content().Add<Layout>(Layout::Options{.axis = axis, .fitContent = true});
        for (int i = 0; i < 10; ++i) Add(std::to_string(i), {0, 0}, {200, 200}, &scroll.Content());
        // The layout does its work during a frame; without one the content would not have its
        // length yet.
        Frame();
        return scroll;
    }
    // The last move and the release share the final frame. From 250 to 150 in 4 frames the finger
    // passes 225, 200 and 175.
    void Drag(Vec2 from, Vec2 to, int frames) {
        Input::PointerDown(0, from);
        for (int i = 1; i <= frames; ++i) {
            Frame();
            Input::PointerMove(0, Lerp(from, to, float(i) / float(frames)));
        }
        Input::PointerUp(0);
        Frame();
    }
};

TEST_F(ScrollTest, ADragScrollsInsteadOfClicking) {
    for (Axis axis : {Axis::Vertical, Axis::Horizontal}) {
        SCOPED_TRACE(int(axis));
        Scroll& scroll = AddList(axis);
        int changes = 0;
        scroll.Changed.SubscribeForever([&] { ++changes; });
        // The finger that moves on through the list goes up in a vertical one and to the left in a
        // horizontal one.
        Vec2 along = axis == Axis::Vertical ? Vec2(0, 1) : Vec2(-1, 0), from(250, 250);
        Tap(from);
        EXPECT_THAT(Heard().back(), testing::HasSubstr("clicked"));
        // Even when press, drag and release take only two frames.
        Drag(from, from + along * 150.0f, 1);
        EXPECT_THAT(Heard().back(), testing::HasSubstr("cancelled"));
        EXPECT_NEAR(scroll.NormalizedPosition(), 0.1f, 0.005f);
        float thrown = scroll.NormalizedPosition();
        for (int i = 0; i < 10; ++i) Frame();
        EXPECT_GT(scroll.NormalizedPosition(), thrown) << "it goes on by itself";
        // A list still gliding would move during the next drag and spoil the exact comparison
        // across the axis.
        scroll.StopMoving();
        EXPECT_GT(changes, 5);

        // Across its axis nothing scrolls, and the press ends beside the button.
        float position = scroll.NormalizedPosition();
        Drag(from, from + Vec2(along.y, along.x) * 100.0f, 5);
        EXPECT_EQ(scroll.NormalizedPosition(), position);
        scroll.GetNode().Destroy();
        Heard();
    }
}

TEST_F(ScrollTest, AFingerStopsWhatMovesByItself) {
    Scroll& scroll = AddList();
    // Steps the tweens too, which Frame leaves out, so that a ScrollTo gets on.
    const auto wait = [](int frames) {
        for (int i = 0; i < frames; ++i) {
            Tweens::Step(1 / 60.0f, 1 / 60.0f);
            Frame();
        }
    };
    Drag({250, 100}, {250, 400}, 3);
    wait(5);
    Heard();
    EXPECT_THAT(HeardAfterTap({250, 250}), ElementsAre()) << "stopping is all that it does";
    const float stopped = scroll.NormalizedPosition();
    wait(5);
    EXPECT_EQ(scroll.NormalizedPosition(), stopped);
    EXPECT_THAT(HeardAfterTap({250, 250}).back(), testing::HasSubstr("clicked"));

    // Where the list leads the player itself, a fast finger needn't wait for it.
    ScrollTo(scroll, 0, 0.5f);
    wait(10);
    const float led = scroll.NormalizedPosition();
    EXPECT_LT(led, stopped);
    EXPECT_THAT(HeardAfterTap({250, 250}).back(), testing::HasSubstr("clicked"));
    // The tap has ended the ScrollTo as well: ten more frames with tweens change nothing.
    wait(10);
    EXPECT_EQ(scroll.NormalizedPosition(), led);

    Input::PointerDown(0, {250, 250});
    Frame();
    Input::PointerMove(0, {250, 300});
    Frame();
    const float held = scroll.NormalizedPosition();
    ScrollTo(scroll, 1, 0.1f);
    wait(10);
    EXPECT_EQ(scroll.NormalizedPosition(), held) << "the finger has it";

    // As two fingers that zoom do.
    scroll.SetLocked(true);
    // The 120 moved while locked are forgotten. Afterwards only the 30 from 420 to 450 count, 0.02
    // of the travel.
    Input::PointerMove(0, {250, 420});
    Frame();
    EXPECT_EQ(scroll.NormalizedPosition(), held);
    scroll.SetLocked(false);
    Input::PointerMove(0, {250, 450});
    Frame();
    EXPECT_NEAR(scroll.NormalizedPosition(), held + 30 / 1500.0f, 1e-3f) << "without a jump";
    Input::PointerUp(0);
    Frame();
}

TEST_F(ScrollTest, AHurriedTapThatSlipsThrowsNothing) {
    AddList(Axis::Horizontal);
    // A gliding list would swallow the next tap, as the test before shows, so a click proves that
    // the slip has set nothing moving.
    for (float slip : {25.0f, 50.0f}) {
        Drag({250, 250}, {250 - slip, 250}, 1);
        Heard();
        EXPECT_THAT(HeardAfterTap({250, 250}), ElementsAre(_, _, testing::HasSubstr("clicked"))) << slip;
    }
}

TEST_F(ScrollTest, AReleaseFarFromItsPressIsNoTap) {
    // Nearly as wide as the list, so a finger can go 300 sideways and still be on it. The list
    // only scrolls vertically, so it isn't scrolling that costs the second drag its click.
    Add("in the list", {0, 0}, {480, 200}, &AddList().Content()).GetNode().SetSiblingIndex(0);
    // Covers 400 to 1000, so a way from 500 to 800 stays on it. With no list around it, the same
    // distance still clicks.
    Add("outside", {700, 1000}, {600, 200});
    Frame();
    auto isClicked = [&](Vec2 from, float way) {
        Drag(from, from + Vec2(way, 0), 4);
        return Heard().back().ends_with("clicked");
    };
    EXPECT_TRUE(isClicked({50, 400}, 40)) << "a finger that wavers";
    EXPECT_FALSE(isClicked({50, 400}, 300)) << "a swipe";
    EXPECT_TRUE(isClicked({500, 1000}, 300)) << "nothing to be swiped there";
}

TEST_F(ScrollTest, GivesAtItsEndsAndComesBack) {
    Scroll& scroll = AddList();
    Input::PointerDown(0, {250, 400});
    Frame();
    // The finger ends at 40, 360 below its press. A list that followed all the way would stand at
    // -0.24; half the window is 250 / 1500, about 0.17.
    for (float y = 400; y > 0; y -= 40) {
        Input::PointerMove(0, {250, y});
        Frame();
    }
    EXPECT_LT(scroll.NormalizedPosition(), -0.05f);
    EXPECT_GT(scroll.NormalizedPosition(), -0.17f) << "never more than half the window";
    Input::PointerUp(0);
    // One and a half seconds are enough to come back to exactly 0.
    for (int i = 0; i < 90; ++i) Frame();
    EXPECT_EQ(scroll.NormalizedPosition(), 0);

    scroll.SetNormalizedPosition(1);
    Drag({250, 50}, {250, 450}, 3);
    for (int i = 0; i < 120; ++i) Frame();
    EXPECT_NEAR(scroll.NormalizedPosition(), 1, 1e-4f);
}

TEST_F(ScrollTest, TheWheelMovesWhatIsUnderTheMouse) {
    Scroll& scroll = AddList();
    // A move without a press is a hovering mouse. Here it is outside the list, so the wheel does
    // nothing.
    Input::PointerMove(0, {900, 900});
    Input::Wheel(-1);
    Frame();
    EXPECT_EQ(scroll.NormalizedPosition(), 0);
    Input::PointerMove(0, {250, 250});
    Input::Wheel(-1);
    Frame();
    EXPECT_GT(scroll.NormalizedPosition(), 0);
    // Turned further back than it came, the list stops at its end and doesn't give as it does
    // under a finger.
    Input::Wheel(5);
    Frame();
    EXPECT_EQ(scroll.NormalizedPosition(), 0);
}

TEST_F(ScrollTest, AnInnerListTakesItsOwnDirectionOnly) {
    Scroll& outer = AddList();
    Placement row{.size = {400, 200}};
    Node& rowNode = outer.Content().AddChild("row", row);
    // In first place the row lies at a height of 300 to 500, under the finger at 400.
    rowNode.SetSiblingIndex(0);
    Scroll& inner = rowNode.Add<Scroll>(Axis::Horizontal);
    inner.Content().SetSize({2000, 0});
    Frame();
    Drag({250, 400}, {150, 400}, 4);
    EXPECT_GT(inner.NormalizedPosition(), 0);
    EXPECT_EQ(outer.NormalizedPosition(), 0);
    float position = inner.NormalizedPosition();
    // Otherwise it might glide on by itself and seem to answer the vertical drag.
    inner.StopMoving();
    Drag({250, 400}, {250, 500}, 4);
    EXPECT_EQ(inner.NormalizedPosition(), position);
    EXPECT_GT(outer.NormalizedPosition(), 0);
}

TEST_F(ScrollTest, AZoomedPictureStaysWhereItIsDragged) {
    Placement window{.anchorMin = {0, 0}, .anchorMax = {0, 0}, .pivot = {0, 0}, .size = {500, 500}};
    Scroll& scroll = canvas->AddChild("window", window).Add<Scroll>(Axis::Both);
    // As large as its window, so a drag finds nothing to scroll and the picture comes back.
    scroll.Content().SetSize({500, 500});
    Add("picture", {250, 250}, {500, 500}, &scroll.Content());
    Frame();
    Drag({250, 250}, {350, 350}, 4);
    for (int i = 0; i < 90; ++i) Frame();
    EXPECT_NEAR(scroll.Content().AnchoredPosition().x, 0, 0.01f) << "nothing to move yet";

    // Three times 500 is 1500, which lets the picture move (1500 - 500) / 2 = 500 to either side
    // of the middle. Clamp cuts the 900 below to that.
    scroll.Content().SetScale(3);
    Drag({250, 250}, {400, 300}, 8);
    // Without the throw only the drag itself counts, about 150 and 50. The frames that follow show
    // that the picture doesn't spring back.
    scroll.StopMoving();
    for (int i = 0; i < 90; ++i) Frame();
    const Vec2 place = scroll.Content().AnchoredPosition();
    EXPECT_NEAR(place.x, 150, 25);
    EXPECT_NEAR(place.y, 50, 10);
    scroll.Content().SetAnchoredPosition({900, -900});
    scroll.Clamp();
    EXPECT_NEAR(scroll.Content().AnchoredPosition().x, 500, 0.1f);
    EXPECT_NEAR(scroll.Content().AnchoredPosition().y, -500, 0.1f);
}

TEST_F(ScrollTest, ContentThatGrowsAtItsBeginningStaysUnderTheFinger) {
    Scroll& scroll = AddList();
    scroll.SetNormalizedPosition(0.5f);
    Input::PointerDown(0, {250, 250});
    Frame();
    Input::PointerMove(0, {250, 300});
    Frame();
    // The reference stays with this button, though its index goes from 5 to 6.
    Node& fifth = scroll.Content().Child(5);
    const Vec2 before = fifth.WorldPosition();
    Add("new", {0, 0}, {200, 200}, &scroll.Content()).GetNode().SetSiblingIndex(0);
    // The new button pushes the others on by 200 right here, and Shift moves the content back by
    // as much. The finger is still down, and the next frame must not undo this.
    scroll.Content().Get<Layout>()->Rebuild();
    scroll.Shift(200);
    Frame();
    EXPECT_NEAR(fifth.WorldPosition().y, before.y, 1e-3f);
    Input::PointerUp(0);
    Frame();
}

}  // namespace
