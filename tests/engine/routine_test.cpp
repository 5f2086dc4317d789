/*
 * Tests coroutines that the engine resumes frame by frame: when their steps run, how each kind of
 * wait ends, and what stops them. Routines push words into a shared story, and the tests advance
 * frames by hand and compare the words told since the last look. Some routines are global, others
 * belong to a component and end with it.
 */
#include <stdexcept>

#include "engine/world.h"

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Story = std::vector<std::string>;

class RoutineTest : public World {
  protected:
    struct Host : Component {};
    // Hands the story over and leaves it empty, so each check sees only the words since the last
    // one.
    Story Told() { return std::exchange(story, {}); }
    Host& host = Scene().AddChild("host").Add<Host>();
};

/// Tells a word, waits for the next frame, and so on.
Routine Tell(Story* story, std::string name, int frames) {
    for (int i = 0; i < frames; ++i) {
        story->push_back(name + std::to_string(i));
        co_await NextFrame();
    }
    story->push_back(name + " ends");
}

}  // namespace

TEST_F(RoutineTest, TheFirstStepRunsInsideTheCallAndTheOthersOnceAFrame) {
    RoutineHandle handle = RunGlobal(Tell(&story, "a", 2));
    EXPECT_THAT(Told(), ElementsAre("a0"));
    EXPECT_TRUE(handle.IsRunning());
    Frame();
    EXPECT_THAT(Told(), ElementsAre("a1"));
    Frame();
    EXPECT_THAT(Told(), ElementsAre("a ends"));
    EXPECT_FALSE(handle.IsRunning());

    // With no frames to wait for, the routine ends inside the call and the handle is already over.
    EXPECT_FALSE(RunGlobal(Tell(&story, "b", 0)).IsRunning());
    EXPECT_EQ(Routines::Count(), 0);
}

TEST_F(RoutineTest, ARoutineStartedInAFrameHookWaitsForTheNextFrame) {
    struct Starter : Component {
        explicit Starter(Story& story) : story(story) {}
        void OnStart() override { Run(Tell(&story, "a", 2)); }
        Story& story;
    };
    Scene().AddChild("starter").Add<Starter>(story);
    // The routine begins within this frame, yet its first wait must not end in the same one, so
    // only a0 is told.
    Frame();
    EXPECT_THAT(Told(), ElementsAre("a0"));
    Frame();
    EXPECT_THAT(Told(), ElementsAre("a1"));
}

TEST_F(RoutineTest, EveryWaitEndsWhenItShould) {
    // A frame lasts a sixteenth of a second; the game runs at half speed.
    Time::SetScale(0.5f);
    bool condition = false;
    struct Case {
        const char* name;
        std::function<Routine(Story*)> make;
        int frames;
    };
    auto wait = [](auto what) {
        return [what](Story* story) {
            // The story and the wait are passed as parameters and not captured. A coroutine keeps
            // copies of its parameters, while captures would vanish with the lambda object.
            return [](Story* story, auto what) -> Routine {
                co_await what();
                story->push_back("done");
            }(story, what);
        };
    };
    // The numbers are the frames until the routine ends. A frame brings 1/16 of a second in real
    // time but 1/32 in game time, so 0.125 seconds take 2 frames in one and 4 in the other. A wait
    // for no time still takes a frame, while a condition that already holds takes none.
    const Case cases[] = {
        {"next frame", wait([] { return NextFrame(); }), 1},
        {"end of frame", wait([] { return EndOfFrame(); }), 1},
        {"game time", wait([] { return Seconds(0.125f); }), 4},
        {"real time", wait([] { return RealSeconds(0.125f); }), 2},
        {"no time", wait([] { return Seconds(0); }), 1},
        {"a condition", wait([&] { return Until([&] { return condition; }); }), 3},
        {"a condition that holds", wait([] { return Until([] { return true; }); }), 0},
        {"a routine that has ended", wait([] { return RoutineHandle(); }), 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        condition = false;
        RoutineHandle handle = RunGlobal(c.make(&story));
        int frames = 0;
        for (; handle.IsRunning() && frames < 10; ++frames) {
            // Becomes true just before the third frame, which is why that case expects 3.
            condition = frames == 2;
            Frame();
        }
        EXPECT_EQ(frames, c.frames);
        EXPECT_THAT(Told(), ElementsAre("done"));
    }
}

TEST_F(RoutineTest, EndOfFrameComesAfterEverythingElseOfTheFrame) {
    struct Late : Component {
        explicit Late(Story& story) : story(story) {}
        void OnLateFrame() override { story.push_back("late"); }
        Story& story;
    };
    Scene().AddChild("late").Add<Late>(story);
    RunGlobal([](Story* story) -> Routine {
        for (int i = 0; i < 2; ++i) {
            co_await EndOfFrame();
            story->push_back("end");
        }
    }(&story));
    // The first wait begins before any frame and ends with the first one, so each frame tells one
    // pair.
    Frames(2);
    EXPECT_THAT(Told(), ElementsAre("late", "end", "late", "end"));
}

TEST_F(RoutineTest, NestedOnesBelongToTheOneThatWaits) {
    auto outer = [](Story* story) -> Routine {
        co_await Tell(story, "inner", 1);
        story->push_back("between");
        // Any number of routines that end at once need no room on the stack.
        for (int i = 0; i < 100000; ++i) co_await [](int) -> Routine { co_return; }(i);
        co_await Tell(story, "last", 3);
    };
    RoutineHandle handle = RunGlobal(outer(&story));
    Frame();
    // One frame covers all this: waiting for a routine that ends at once costs no frame.
    EXPECT_THAT(Told(), ElementsAre("inner0", "inner ends", "between", "last0"));
    // The stop falls while the nested routine waits, and has to end that one too, or last1 would
    // follow.
    handle.Stop();
    Frames(3);
    EXPECT_THAT(Told(), IsEmpty());
}

TEST_F(RoutineTest, WaitingForAnotherEndsWhenThatEndsOrIsStopped) {
    auto wait = [](Story* story, RoutineHandle other) -> Routine {
        co_await other;
        story->push_back("free");
    };
    RoutineHandle other = RunGlobal(Tell(&story, "a", 1));
    RunGlobal(wait(&story, other));
    Frame();
    EXPECT_THAT(Told(), ElementsAre("a0", "a ends", "free"));

    other = RunGlobal(Tell(&story, "b", 9));
    RunGlobal(wait(&story, other));
    // Being stopped also counts as an end, or the waiting routine would hang forever.
    other.Stop();
    Frame();
    EXPECT_THAT(Told(), ElementsAre("b0", "free"));

    TweenHandle tween = Number(0, 1, 9, [](float) {}).Play();
    RunGlobal([](Story* story, TweenHandle tween) -> Routine {
        co_await tween;
        story->push_back("free");
    }(&story, tween));
    // The tween is far from finished after one frame, so only the kill below can free the routine.
    Frame();
    EXPECT_THAT(Told(), IsEmpty());
    tween.Kill();
    Frame();
    EXPECT_THAT(Told(), ElementsAre("free"));
}

TEST_F(RoutineTest, OneMayStopItselfAndIsOverAtItsNextWait) {
    struct Guest : Component {
        RoutineHandle handle;
        Routine Leave(Story* story, bool byHandle) {
            // The routine's variables live until it has left the stack.
            std::string long_text(100, 'x');
            co_await NextFrame();
            if (byHandle)
                handle.Stop();
            else
                GetNode().Destroy();
            // Stopping doesn't cut off the step that is running, so this word is still told.
            story->push_back(long_text.substr(0, 1));
            co_await NextFrame();
            story->push_back("never");
        }
    };
    for (bool byHandle : {true, false}) {
        auto& guest = Scene().AddChild("guest").Add<Guest>();
        // Leave waits a frame before it uses the handle, so the handle is set by then.
        guest.handle = guest.Run(guest.Leave(&story, byHandle));
        // A copy, because in the second round the guest is destroyed along with its own handle.
        RoutineHandle handle = guest.handle;
        Frames(3);
        EXPECT_THAT(Told(), ElementsAre("x"));
        EXPECT_FALSE(handle.IsRunning());
    }
}

TEST_F(RoutineTest, OwnedOnesEndWithTheirComponentBeingActive) {
    struct Early : Component {
        explicit Early(Story& story) : story(story) {}
        void OnCreated() override { Run(Tell(&story, "early", 9)); }
        Story& story;
    };
    auto& early = Scene().AddChild("early").Add<Early>(story);
    host.Run(Tell(&story, "host", 9));
    EXPECT_THAT(Told(), ElementsAre("early0", "host0"));
    early.GetNode().SetActive(false);
    host.SetEnabled(false);
    EXPECT_EQ(Routines::Count(), 0);
    // A disabled component can't run anything: not even the first step is told.
    EXPECT_FALSE(host.Run(Tell(&story, "disabled", 9)).IsRunning());
    // Enabling doesn't bring back routines that ended while the host was disabled.
    host.SetEnabled(true);
    Frames(2);
    EXPECT_THAT(Told(), IsEmpty());

    host.Run(Tell(&story, "again", 9));
    RunGlobal(Tell(&story, "global", 2));
    Stage::Define("other", [](Node&) {});
    Stage::Load("other");
    Frame();
    // The host goes with the old scene, so again1 never comes, while the global routine lives
    // through the change.
    EXPECT_THAT(Told(), ElementsAre("again0", "global0", "global1"));
}

TEST_F(RoutineTest, ExceptionsEndTheRoutineAndReachTheOneThatWaits) {
    auto fail = []() -> Routine {
        co_await NextFrame();
        throw std::runtime_error("broken");
    };
    RunGlobal([](Story* story, Routine inner) -> Routine {
        try {
            // The exception comes out of this wait and is caught, so no error is counted.
            co_await std::move(inner);
        } catch (const std::exception& error) {
            story->push_back(error.what());
        }
    }(&story, fail()));
    Frame();
    EXPECT_THAT(Told(), ElementsAre("broken"));
    EXPECT_EQ(Errors(), 0);

    RunGlobal(fail());
    // The condition is asked at once inside the call, so this error counts before the frame. The
    // routine above fails only after its wait, which makes the second.
    RunGlobal([]() -> Routine { co_await Until([]() -> bool { throw std::runtime_error("asked"); }); }());
    EXPECT_EQ(Errors(), 1);
    Frame();
    EXPECT_EQ(Errors(), 2);
    EXPECT_EQ(Routines::Count(), 0);
}

TEST_F(RoutineTest, ARoutineMayWaitUntilItsOwnerAwakes) {
    auto& sleeper = Scene().AddChild("sleeper", false).Add<Host>();
    RoutineHandle first = sleeper.RunWhenEnabled(Tell(&story, "a", 2));
    // Stopped while still waiting to begin, so it never tells a word.
    sleeper.RunWhenEnabled(Tell(&story, "b", 1)).Stop();
    sleeper.RunWhenEnabled(Tell(&story, "c", 1));
    Frames(2);
    EXPECT_THAT(Told(), IsEmpty());
    // A routine that waits for its owner already counts as running.
    EXPECT_TRUE(first.IsRunning());
    sleeper.GetNode().SetActive(true);
    EXPECT_THAT(Told(), ElementsAre("a0", "c0"));
    sleeper.GetNode().SetActive(false);
    // Routines that had begun ended with the deactivation and are not started a second time.
    sleeper.GetNode().SetActive(true);
    Frames(2);
    EXPECT_THAT(Told(), IsEmpty());
    sleeper.GetNode().SetActive(false);
    sleeper.RunWhenEnabled(Tell(&story, "d", 1));
    // Destroying the owner also drops a routine that has not begun.
    sleeper.GetNode().Destroy();
    EXPECT_EQ(Routines::Count(), 0);
}
