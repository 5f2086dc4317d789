/*
 * Steps tweens and sequences by hand and compares a plain float, a node or a told story with what
 * should have come out. Value makes a tween of the fixture's float, Tell makes a callback that
 * adds a word to the story, and Told hands the story over and empties it. Many tests play the same
 * thing in short frames and in one very long one, since both have to end alike and call the same
 * callbacks in the same order. The playing tweens are shared by the whole engine, so some tests
 * also check that none is left.
 */
#include <stdexcept>

#include "engine/visuals.h"
#include "engine/world.h"

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Story = std::vector<std::string>;

class TweenTest : public World {
  protected:
    Story Told() { return std::exchange(story, {}); }
    std::function<void()> Tell(std::string word) {
        return [this, word] { story.push_back(word); };
    }
    /// A tween of the value, linear unless told otherwise.
    Tween Value(float to, float duration) {
        // The outer function reads the value when it is called, not when the tween is made. That
        // lets a later step of a sequence begin where an earlier one has left the value.
        Tween tween = MakeTween(duration, [this, to]() -> std::function<void(float)> {
            return [this, from = value, to](float factor) { value = Lerp(from, to, factor); };
        });
        tween.SetEase(EaseKind::Linear);
        return tween;
    }
    // Moves scaled and unscaled time by the same amount, so a test that needs them apart calls
    // Tweens::Step itself.
    static void Step(float seconds) { Tweens::Step(seconds, seconds); }

    float value = 0;
    Node& node = Scene().AddChild("node");
};

}  // namespace

TEST_F(TweenTest, LoopsGoOnAsTheirKindSays) {
    struct Case {
        const char* name;
        int loops;
        LoopKind kind;
        std::vector<float> values;  // At every half of a round, from 0 towards 10.
    };
    // The border between two rounds belongs to the later one: after 1 second "restart" reads 0
    // again, while the border after the last round reads 10. The repeated number at the end of the
    // finite cases shows that a finished tween no longer moves the value.
    const Case cases[] = {
        {"once", 1, LoopKind::Restart, {5, 10, 10}},
        {"restart", 2, LoopKind::Restart, {5, 0, 5, 10, 10}},
        {"yoyo", 2, LoopKind::Yoyo, {5, 10, 5, 0, 0}},
        {"incremental", 2, LoopKind::Incremental, {5, 10, 15, 20, 20}},
        {"endless", -1, LoopKind::Yoyo, {5, 10, 5, 0, 5, 10, 5, 0}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        value = 0;
        TweenHandle handle = Value(10, 1).SetLoops(c.loops, c.kind).Play();
        std::vector<float> values;
        for (size_t i = 0; i < c.values.size(); ++i) {
            Step(0.5f);
            values.push_back(value);
        }
        EXPECT_EQ(values, c.values);
        EXPECT_EQ(handle.IsPlaying(), c.loops < 0);
        // In a sequence an endless one is played once, and one long frame ends where many short ones do.
        value = 0;
        // The endless case is still playing here and would go on writing into the same value as
        // the sequence.
        handle.Kill();
        Sequence().Append(Value(10, 1).SetLoops(c.loops, c.kind)).Play();
        Step(100);
        EXPECT_EQ(value, c.loops < 0 ? 10 : c.values.back());
    }
}

TEST_F(TweenTest, CallbacksComeInOrderHoweverLongTheFrame) {
    // Half a second of delay and two rounds of one second make 2.5 seconds in all. The steps below
    // stand at 0.25, 1.5 and 2.5.
    auto play = [&] {
        value = 0;
        Tween tween = Value(1, 1);
        tween.SetDelay(0.5f).SetLoops(2).OnStart(Tell("start"));
        tween.OnComplete(Tell("complete")).OnKill(Tell("kill"));
        return tween.Play();
    };
    TweenHandle handle = play();
    EXPECT_THAT(Told(), IsEmpty());
    Step(0.25f);
    // The start callback waits until the delay is over.
    EXPECT_THAT(Told(), IsEmpty());
    Step(1.25f);
    EXPECT_THAT(Told(), ElementsAre("start"));
    Step(1);
    EXPECT_THAT(Told(), ElementsAre("complete", "kill"));
    EXPECT_FALSE(handle.IsAlive());

    play();
    Step(100);
    EXPECT_THAT(Told(), ElementsAre("start", "complete", "kill"));
    // Completing a tween that has not had a single step still tells its start first.
    play().Complete();
    EXPECT_THAT(Told(), ElementsAre("start", "complete", "kill"));
    EXPECT_EQ(value, 1);
    handle = play();
    Step(1);
    // At 1 second the tween is halfway through its first round. Killing leaves the value there and
    // tells no completion, and the calls after it find a dead handle and do nothing.
    handle.Kill();
    handle.Kill();
    handle.Complete();
    EXPECT_THAT(Told(), ElementsAre("start", "kill"));
    EXPECT_EQ(value, 0.5f);
    EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(TweenTest, SequencesPlayTheirStepsInTime) {
    // Lasts 3 seconds: the value rises from 0 to 1, rests until 2 and falls until 3. It is built
    // anew for each way of playing, so that every run starts at 0.
    auto make = [&] {
        value = 0;
        Sequence sequence;
        sequence.AppendCallback(Tell("begin"));
        sequence.Append(Value(10, 1).OnComplete(Tell("first")));
        // Runs beside the tween before it and ends at 0.5, so it is told before "first" and adds
        // nothing to the length.
        sequence.Join(Number(0, 1, 0.5f, [](float) {}).OnComplete(Tell("joined")));
        sequence.AppendInterval(1);
        sequence.AppendCallback(Tell("waited"));
        // Begins where the value stands by then.
        sequence.Append(
            Value(0, 1).OnStart([this] { story.push_back("from " + std::to_string(int(value))); }));
        // Takes its place by time and not by the order of the calls, so it is told second although
        // it is added nearly last.
        sequence.InsertCallback(0.25f, Tell("inserted"));
        sequence.AppendCallback(Tell("end"));
        return sequence;
    };
    const Story all{"begin", "inserted", "joined", "first", "waited", "from 10", "end"};
    Sequence sequence = make();
    EXPECT_EQ(sequence.Duration(), 3);
    sequence.Play();
    std::vector<float> values;
    for (int i = 0; i < 6; ++i) {
        Step(0.5f);
        values.push_back(value);
    }
    EXPECT_THAT(values, ElementsAre(5, 10, 10, 10, 5, 0));
    EXPECT_EQ(Told(), all);

    make().Play();
    Step(100);
    EXPECT_EQ(Told(), all);
    make().Play().Complete();
    EXPECT_EQ(Told(), all);
    EXPECT_EQ(value, 0);
    // With false the steps stay silent and just the completion of the sequence itself is told.
    make().OnComplete(Tell("own")).Play().Complete(false);
    EXPECT_THAT(Told(), ElementsAre("own"));
}

TEST_F(TweenTest, ANestedSequenceRunsAHundredTimes) {
    int rounds = 0, ends = 0;
    // One swing takes 0.5 seconds and a hundred take 50. That is 400 frames of 0.125, eight frames
    // of 7 or a single one of 1000, and none may lose or repeat a round.
    for (float frame : {0.125f, 7.0f, 1000.0f}) {
        rounds = ends = 0;
        value = 0;
        Sequence swing;
        swing.Append(Value(1, 0.25f)).Append(Value(0, 0.25f)).AppendCallback([&] { ++rounds; });
        swing.SetLoops(100);
        Sequence().Append(swing).AppendCallback([&] { ++ends; }).Play();
        for (float time = 0; time < 50; time += frame) {
            // Time is counted before the step, so the outer callback must still be waiting each
            // time the loop gets here.
            EXPECT_EQ(ends, 0);
            Step(frame);
        }
        EXPECT_EQ(rounds, 100);
        EXPECT_EQ(ends, 1);
        EXPECT_EQ(value, 0);
    }
}

TEST_F(TweenTest, SequencesRepeatAsAWhole) {
    struct Case {
        const char* name;
        LoopKind kind;
        std::vector<float> values;
        Story story;
    };
    // A round lasts 2 seconds and the values are read at 0.5, 1.5, 2.5 and 3.5. On the way back of
    // "yoyo", 2.5 stands where 1.5 stood and 3.5 where 0.5 stood. Its story turns around too, so
    // "b" is told twice in a row.
    const Case cases[] = {
        {"restart", LoopKind::Restart, {5, 10, 5, 10}, {"a", "b", "a", "b"}},
        {"yoyo", LoopKind::Yoyo, {5, 10, 10, 5}, {"a", "b", "b", "a"}},
        {"incremental", LoopKind::Incremental, {5, 10, 15, 20}, {"a", "b", "a", "b"}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        value = 0;
        Sequence sequence;
        sequence.AppendCallback(Tell("a")).Append(Value(10, 1)).AppendInterval(1).AppendCallback(Tell("b"));
        sequence.SetLoops(2, c.kind).Play();
        std::vector<float> values;
        for (float frame : {0.5f, 1.0f, 1.0f, 1.0f}) {
            Step(frame);
            values.push_back(value);
        }
        // Passes the end at 4 seconds, where the last callback is due.
        Step(1);
        EXPECT_EQ(values, c.values);
        EXPECT_EQ(Told(), c.story);
    }
}

TEST_F(TweenTest, BackwardsAFreshOneBeginsAtItsEnd) {
    Sequence sequence;
    sequence.AppendCallback(Tell("first"))
        .Append(Value(10, 1))
        .Append(Value(30, 1))
        .AppendCallback(Tell("last"));
    sequence.OnComplete(Tell("complete")).OnKill(Tell("kill")).SetAutoKill(false);
    TweenHandle handle = sequence.Play();
    // Nothing has been played yet, so the sequence jumps to its end, at 2 seconds, without telling
    // any callback on the way.
    handle.PlayBackwards();
    EXPECT_EQ(value, 30);
    EXPECT_THAT(Told(), IsEmpty());
    Step(0.5f);
    // Stands at 1.5 seconds, halfway between 10 and 30.
    EXPECT_EQ(value, 20);
    Step(1);
    EXPECT_EQ(value, 5);
    handle.PlayForward();
    Step(0.25f);
    EXPECT_EQ(value, 7.5f);
    handle.PlayBackwards();
    Step(5);
    EXPECT_EQ(value, 0);
    // The callbacks are told in reverse, and reaching the beginning counts as completion.
    EXPECT_THAT(Told(), ElementsAre("last", "first", "complete"));

    // Without auto-kill the tween can be played again.
    EXPECT_FALSE(handle.IsPlaying());
    handle.PlayForward();
    Step(5);
    EXPECT_EQ(value, 30);
    EXPECT_THAT(Told(), ElementsAre("first", "last", "complete"));
    handle.Restart();
    EXPECT_EQ(value, 0);
    Step(0.5f);
    EXPECT_EQ(value, 5);
    // Goes back to the beginning and stays there, since the next step does not move the value.
    handle.Rewind();
    Step(0.5f);
    EXPECT_EQ(value, 0);
    handle.Kill();
    // The "first" comes from the restart. Rewinding tells nothing, and the kill brings no
    // completion.
    EXPECT_THAT(Told(), ElementsAre("first", "kill"));
}

// Each callback of a tween and of a sequence steers the whole; the kill callback comes once and nothing after
// it.
TEST_F(TweenTest, CallbacksMaySteerTheirOwnTween) {
    // The deeds hold this handle by reference, so they steer whichever sequence was played last.
    TweenHandle handle;
    int restarts = 0;
    const std::pair<const char*, std::function<void()>> deeds[] = {
        {"kill", [&] { handle.Kill(); }},
        {"complete", [&] { handle.Complete(); }},
        {"by target", [&] { KillTweens(&value); }},
        {"all completed", [&] { CompleteTweens(&value); }},
        {"restart once", [&] { restarts++ ? void() : handle.Restart(); }},
        {"pause", [&] { handle.Pause(), handle.Resume(); }},
        {"another one", [&] { Value(1, 1).SetTarget(&node).Play(); }},
        {"exception", [&] { throw std::runtime_error("broken"); }},
    };
    // The five places at which a deed can happen. With eight deeds and two frame lengths that
    // makes 80 runs.
    enum Place { Start, Update, Completion, Kill, Inner, PlaceCount };
    for (const auto& [name, deed] : deeds) {
        for (int place = 0; place < PlaceCount; ++place) {
            for (float frame : {0.25f, 100.0f}) {
                SCOPED_TRACE(fmt::format("{} in callback {}, frames of {} s", name, place, frame));
                restarts = 0;
                int kills = 0, completions = 0;
                bool done = false;
                // Makes a callback that checks the rule about kills and does the deed if its place
                // is the one on trial. The place is copied because the parameter is gone once this
                // returns, while the rest lives until the run is over.
                auto at = [&, &deed = deed](Place which) {
                    return [&, which] {
                        EXPECT_EQ(kills, which == Kill ? 1 : 0);
                        // Updates come with each frame, so the deed is done at the first one only.
                        if (which == place && (which != Update || !std::exchange(done, true))) deed();
                    };
                };
                Sequence sequence;
                sequence.Append(Value(1, 1).SetLoops(2).OnComplete(at(Inner))).AppendCallback([] {});
                sequence.SetLoops(2).SetTarget(&value).OnStart(at(Start)).OnUpdate(at(Update));
                sequence.OnComplete([&] { ++completions, at(Completion)(); });
                // The kill is counted before the check, which therefore expects 1 inside the kill
                // callback and 0 in all others.
                handle = sequence.OnKill([&] { ++kills, at(Kill)(); }).Play();
                // The sequence takes 4 seconds, and 60 frames of 0.25 make 15, enough even for one
                // that is restarted at its end.
                for (int i = 0; i < 60; ++i) Step(frame);
                EXPECT_EQ(kills, 1);
                EXPECT_LE(completions, 1 + restarts);
                EXPECT_FALSE(handle.IsAlive());
                KillTweens(&node);
            }
        }
    }
    // The exceptions thrown by the callbacks are counted as errors, and their sequences still
    // ended with a single kill.
    EXPECT_GT(Errors(), 0);
    EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(TweenTest, APauseHoldsRightAfterItsCallback) {
    TweenHandle handle;
    handle = Sequence()
                 .AppendInterval(1)
                 .AppendCallback([&] { handle.Pause(); })
                 .AppendCallback(Tell("next"))
                 .Append(Value(10, 1))
                 .Play();
    // The pause comes at 1 second, and the half second left of this frame is dropped. After Resume
    // the value therefore reaches 5 and not 10.
    Step(1.5f);
    Step(1);
    EXPECT_THAT(Told(), IsEmpty());
    handle.Resume();
    Step(0.5f);
    EXPECT_THAT(Told(), ElementsAre("next"));
    EXPECT_EQ(value, 5);
}

TEST_F(TweenTest, TweensEndWithTheirNode) {
    Node& other = Scene().AddChild("other");
    // A tween of its own, a sequence only of such, and links.
    MoveTo(node, {10, 0}, 1).OnKill(Tell("move")).Play();
    Sequence()
        .Append(MoveTo(node, {10, 0}, 1))
        .Append(ScaleTo(node, 2, 1))
        .OnKill(Tell("own sequence"))
        .Play();
    // Goes on without the first node, because one of its steps belongs to another.
    TweenHandle mixed = Sequence().Append(ScaleTo(node, 2, 1)).Append(ScaleTo(other, 2, 1)).Play();
    Value(1, 1).Link(node).OnKill(Tell("linked")).Play();
    Value(1, 1).Link(node, true).OnKill(Tell("while active")).Play();
    Step(0.5f);
    EXPECT_TRUE(IsTweening(&node));
    node.SetActive(false);
    // Switching the node off ends just the tween linked with true. The others wait for the node to
    // be destroyed.
    EXPECT_THAT(Told(), ElementsAre("while active"));
    node.Destroy();
    EXPECT_THAT(Told(), testing::UnorderedElementsAre("move", "own sequence", "linked"));
    Stage::Sweep();
    // Together with the first half second this makes 2 seconds, the full length of the mixed
    // sequence, in which the other node is scaled during the second half.
    Step(1.5f);
    EXPECT_EQ(other.Scale(), Vec2(2));
    EXPECT_FALSE(mixed.IsAlive());

    // For a node that has gone already it ends at once.
    EXPECT_FALSE(MoveTo(Ref<Node>(), {1, 1}, 1).OnKill(Tell("late")).Play().IsAlive());
    EXPECT_THAT(Told(), ElementsAre("late"));
}

TEST_F(TweenTest, KillingByTargetLeavesAndCompletingJumps) {
    MoveTo(node, {10, 0}, 1).SetEase(EaseKind::Linear).Play();
    Step(0.5f);
    KillTweens(&node);
    EXPECT_EQ(node.Position(), Vec2(5, 0));
    EXPECT_FALSE(IsTweening(&node));
    MoveTo(node, {10, 0}, 1).Play();
    // Completing an endless tween ends it too, or the count below would stay at 1.
    RotateTo(node, 90, 1).SetLoops(-1).Play();
    CompleteTweens(&node);
    EXPECT_EQ(node.Position(), Vec2(10, 0));
    EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(TweenTest, UnscaledOnesFollowRealTime) {
    float real = 0;
    Value(1, 1).Play();
    Number(0, 1, 1, [&](float v) { real = v; }).SetEase(EaseKind::Linear).SetUnscaled().Play();
    // Scaled time stands still here while half a real second passes.
    Tweens::Step(0, 0.5f);
    EXPECT_EQ(value, 0);
    EXPECT_EQ(real, 0.5f);
}

TEST_F(TweenTest, ZeroDurationsJumpAndKeepTheirOrder) {
    Sequence sequence;
    for (const char* word : {"a", "b", "c"}) sequence.Append(Value(1, 0).OnComplete(Tell(word)));
    sequence.AppendCallback(Tell("d")).SetLoops(2).Play();
    // Endless rounds of no length, or of so little that one frame would hold more than can be
    // counted, have to end by themselves instead of hanging the step.
    Value(5, 0).SetLoops(-1).Play();
    Value(5, 1e-30f).SetLoops(-1).Play();
    // Even a tween of no length waits for the first step and does nothing inside Play.
    EXPECT_THAT(Told(), IsEmpty());
    Step(0.01f);
    EXPECT_THAT(Told(), ElementsAre("a", "b", "c", "d", "a", "b", "c", "d"));
    EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(TweenTest, EveryKindReachesItsGoal) {
    node.SetPlacement(Place::Center({5, 5}, {10, 10}));
    node.SetRotation(350);
    auto& panel = node.Add<Panel>(PanelStyle());
    auto near = [](Vec2 a, Vec2 b) { return std::fabs(a.x - b.x) + std::fabs(a.y - b.y) < 1e-3f; };
    struct Case {
        const char* name;
        Tween tween;
        std::function<bool()> reached;
    };
    Ref<Node> n = node;
    // All tweens are made before the first one plays, and one node goes through them in this
    // order. Later cases build on earlier ones: the rotation goes from 350 by the short way to 370
    // and then a full turn to 730. Punches and shakes must end at the scale and position that
    // earlier cases have left, and a new pivot must not move the anchored position. The Bezier
    // path ends at its first point, and the other two bend the way.
    const Case cases[] = {
        {"move", MoveTo(n, {1, 2}, 1),
         [&] {
             return near(n->Position(), {1, 2});
         }},
        {"world", MoveWorldTo(n, {3, 4}, 1),
         [&] {
             return near(n->WorldPosition(), {3, 4});
         }},
        {"anchored", AnchoredMoveTo(n, {5, 6}, 1),
         [&] {
             return near(n->AnchoredPosition(), {5, 6});
         }},
        {"pivot", PivotTo(n, {0, 1}, 1),
         [&] {
             return near(n->Pivot(), {0, 1}) && near(n->AnchoredPosition(), {5, 6});
         }},
        {"size", SizeTo(n, {20, 30}, 1),
         [&] {
             return near(n->Rect().Size(), {20, 30});
         }},
        {"scale", ScaleTo(n, 3, 1),
         [&] {
             return near(n->Scale(), {3, 3});
         }},
        {"fade", FadeTo(n, 0.25f, 1), [&] { return n->Alpha() == 0.25f; }},
        {"colour", ColorTo(n, Color::Hex(0x102030), 1),
         [&] {
             return near({panel.GetColor().r * 255, panel.GetColor().b * 255}, {16, 48});
         }},
        {"fill", FillTo(n, 0.25f, 1), [&] { return panel.Fill() == 0.25f; }},
        {"turn the short way", RotateTo(n, 10, 1), [&] { return std::fabs(n->Rotation() - 370) < 1e-3f; }},
        {"turn all the way", RotateTo(n, 730, 1, false),
         [&] { return std::fabs(n->Rotation() - 730) < 1e-3f; }},
        {"punch", PunchScale(n, {1, 1}, 1),
         [&] {
             return near(n->Scale(), {3, 3});
         }},
        {"shake", ShakePosition(n, 1, 1),
         [&] {
             return near(n->AnchoredPosition(), {5, 6});
         }},
        {"shaken size", ShakeScale(n, 1, 1),
         [&] {
             return near(n->Scale(), {3, 3});
         }},
        {"path", MovePath(n, {{0, 0}, {5, 5}, {9, 1}}, 1),
         [&] {
             return near(n->WorldPosition(), {9, 1});
         }},
        {"bezier", MovePath(n, {{4, 4}, {0, 9}, {9, 9}}, 1, PathKind::Bezier),
         [&] {
             return near(n->WorldPosition(), {4, 4});
         }},
        {"straight", MovePath(n, {{4, 0}, {0, 0}}, 1, PathKind::Linear),
         [&] {
             return near(n->WorldPosition(), {0, 0});
         }},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Tween tween = c.tween;
        tween.Play();
        // Ten steps make 1.25 seconds, a little more than each tween lasts.
        for (int i = 0; i < 10; ++i) Step(0.125f);
        EXPECT_TRUE(c.reached());
        EXPECT_EQ(Tweens::Count(), 0);
    }
}

TEST_F(TweenTest, EasesLeadFromStartToGoal) {
    for (int code = 0; code <= 37; ++code) {
        SCOPED_TRACE(code);
        Ease ease{EaseKind(code)};
        // Kinds in this range need not end at the goal.
        bool returns = code >= int(EaseKind::Flash) && code <= int(EaseKind::Zero);
        EXPECT_NEAR(ease(0), 0, 1e-5f);
        EXPECT_NEAR(returns ? 1 : ease(1), 1, 1e-5f);
        // Some kinds swing past the goal or below the start, but never beyond 2.
        for (float t = 0; t <= 1; t += 0.01f) EXPECT_LE(std::fabs(ease(t)), 2);
        // An out ease is the in ease, seen from the goal.
        bool isWayIn = code >= 2 && code <= 31 && code % 3 == 2;
        if (isWayIn) {
            EXPECT_NEAR(Ease(EaseKind(code + 1))(0.25f), 1 - ease(0.75f), 1e-5f);
        }
    }
    EXPECT_GT(Ease(EaseKind::OutBack)(0.7f), 1);
    // A function of one's own is taken as it is and not held below 1.
    EXPECT_EQ(Ease([](float t) { return t * 3; })(0.5f), 1.5f);
}
