/*
 * Tests the node tree: when component hooks run, what a move or a destruction does to them, and
 * how places and rectangles are worked out. Tellers hung on nodes write each hook into a shared
 * story, and a test changes the tree, runs frames and compares what Told() hands back. Told() also
 * empties the story, so a check covers just what happened since the one before. The later tests
 * use plain numbers instead, with world positions, anchored rectangles and version counters that
 * must move only on a real change.
 */
#include <functional>

#include "engine/world.h"

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Story = std::vector<std::string>;

/// Notes the name of every hook that runs and then runs the test's code for it.
class Teller : public Component {
  public:
    using Plan = std::function<void(Teller&, const std::string& hook)>;
    Teller(Story& story, std::string name = "", Plan plan = {})
        : _story(story), _name(std::move(name)), _plan(std::move(plan)) {}

  protected:
    void OnCreated() override { Tell("created"); }
    void OnEnabled() override { Tell("enabled"); }
    void OnStart() override { Tell("start"); }
    void OnFrame() override { Tell("frame"); }
    void OnLateFrame() override { Tell("late"); }
    void OnDisabled() override { Tell("disabled"); }
    void OnDestroyed() override { Tell("destroyed"); }
    void OnResized() override { Tell("resized"); }

  private:
    // The hook is noted before the plan runs, so it stands in the story even when the plan throws
    // or destroys the node.
    void Tell(const std::string& hook) {
        _story.push_back(_name + hook);
        if (_plan) _plan(*this, hook);
    }
    // Held by reference, so the story has to outlive the component, including the "disabled" and
    // "destroyed" hooks told at its end.
    Story& _story;
    std::string _name;
    Plan _plan;
};

class NodeTest : public World {
  protected:
    // Swaps in an empty story, so calling it without looking at the result throws away the hooks
    // told so far.
    Story Told() { return std::exchange(story, {}); }
};

}  // namespace

TEST_F(NodeTest, HooksRunInTheirOrderAndNeverWhileInactive) {
    Node& node = Scene().AddChild("a", false);
    auto& teller = node.Add<Teller>(story);
    Frame();
    EXPECT_THAT(Told(), IsEmpty());

    node.SetActive(true);
    EXPECT_THAT(Told(), ElementsAre("created", "enabled"));
    // "start" waits for the first frame after enabling and comes just before that frame's own
    // hooks. The second frame shows that it is not repeated.
    Frame();
    EXPECT_THAT(Told(), ElementsAre("start", "frame", "late"));
    Frame();
    EXPECT_THAT(Told(), ElementsAre("frame", "late"));

    teller.SetEnabled(false);
    Frame();
    EXPECT_THAT(Told(), ElementsAre("disabled"));
    // A component runs only while both it and its node are on. Enabling it under an inactive node
    // therefore tells nothing, and the node's return brings "enabled" without a second "created"
    // or "start".
    node.SetActive(false);
    teller.SetEnabled(true);
    EXPECT_THAT(Told(), IsEmpty());
    node.SetActive(true);
    Frame();
    EXPECT_THAT(Told(), ElementsAre("enabled", "frame", "late"));

    node.Destroy();
    EXPECT_THAT(Told(), ElementsAre("disabled", "destroyed"));
}

TEST_F(NodeTest, AnActiveParentWakesAComponentInsideTheCallThatAddsIt) {
    Scene().AddChild("a").Add<Teller>(story);
    EXPECT_THAT(Told(), ElementsAre("created", "enabled"));

    // The child is active by its own switch but not in effect, because its parent is off. Its
    // component is never created, and so it hears no "destroyed" either.
    Node& hidden = Scene().AddChild("b", false);
    Node& child = hidden.AddChild("c");
    child.Add<Teller>(story);
    EXPECT_TRUE(child.IsActiveSelf());
    EXPECT_FALSE(child.IsActive());
    EXPECT_THAT(Told(), IsEmpty());
    // Destroyed without having lived.
    hidden.Destroy();
    EXPECT_THAT(Told(), IsEmpty());
}

TEST_F(NodeTest, MovingToAnotherParentWakesOrPutsToSleep) {
    Node& hidden = Scene().AddChild("hidden", false);
    Node& node = Scene().AddChild("a");
    node.Add<Teller>(story);
    Told();
    // Only a change in effective activity is told. Going under an inactive parent disables, coming
    // out enables, and moving between two active parents is silent.
    node.SetParent(hidden);
    EXPECT_THAT(Told(), ElementsAre("disabled"));
    node.SetParent(Stage::Persistent());
    EXPECT_THAT(Told(), ElementsAre("enabled"));
    node.SetParent(Scene());
    EXPECT_THAT(Told(), IsEmpty());
    EXPECT_EQ(node.Parent(), &Scene());

    Node& child = node.AddChild("child");
    // A node cannot go below its own child. The attempt logs one error and leaves the parent as it
    // was.
    node.SetParent(child);
    EXPECT_EQ(Errors(), 1);
    EXPECT_EQ(node.Parent(), &Scene());
}

TEST_F(NodeTest, ADestroyedNodeIsGoneForAllWhileItsOwnCodeGoesOn) {
    Node& parent = Scene().AddChild("parent");
    Node& node = parent.AddChild("a");
    Ref<Node> ref = node;
    Ref<Teller> component;
    // "created" and "enabled" run inside Add, before the result is assigned to component. The plan
    // therefore waits for "frame", when both references are set.
    component = &node.Add<Teller>(story, "", [&](Teller& self, const std::string& hook) {
        if (hook != "frame") return;
        // References turn empty and the parent loses its child within this call, although self and
        // its node stay usable until the hook returns. The story has no "late" after "frame", so
        // the rest of the frame is skipped.
        self.GetNode().Destroy();
        EXPECT_FALSE(ref);
        EXPECT_FALSE(component);
        EXPECT_EQ(parent.ChildCount(), 0u);
        // Nodes that it still adds never become active.
        Node& late = self.GetNode().AddChild("late");
        // The prefix would give this teller away in the story if it ever woke.
        late.Add<Teller>(story, "late ");
        EXPECT_FALSE(Ref<Node>(late));
        EXPECT_FALSE(self.Run([]() -> Routine { co_return; }()).IsRunning());
        // None of these calls may revive the node or repeat a hook: the story holds one "disabled"
        // and one "destroyed".
        self.GetNode().SetActive(true);
        self.GetNode().SetParent(Scene());
        self.GetNode().Destroy();
    });
    // The second frame shows that nothing of the node runs on.
    Frame();
    Frame();
    EXPECT_THAT(Told(), ElementsAre("created", "enabled", "start", "frame", "disabled", "destroyed"));
}

// Whatever a hook does to its node, its neighbours' hooks run as they should and nothing runs twice.
TEST_F(NodeTest, HooksMayChangeTheTreeTheyRunIn) {
    // The deed is done in the named hook of the middle child, and the story is what that child
    // alone must tell.
    struct Case {
        const char* name;
        const char* hook;
        std::function<void(Node&)> deed;
        Story story;
    };
    // A hook that was told gets its counterpart, and one not yet due is dropped. Switched off in
    // "created", the node never hears "enabled" and so no "disabled". Switched off in "enabled",
    // it hears "disabled" but no "start". Off and on again within "created" still gives a single
    // "enabled".
    const Case cases[] = {
        {"switched off when created", "created", [](Node& n) { n.SetActive(false); }, {"created"}},
        {"switched off when enabled",
         "enabled",
         [](Node& n) { n.SetActive(false); },
         {"created", "enabled", "disabled"}},
        {"switched off at the start",
         "start",
         [](Node& n) { n.SetActive(false); },
         {"created", "enabled", "start", "disabled"}},
        {"destroyed when created", "created", [](Node& n) { n.Destroy(); }, {"created", "destroyed"}},
        {"destroyed when enabled",
         "enabled",
         [](Node& n) { n.Destroy(); },
         {"created", "enabled", "disabled", "destroyed"}},
        {"parent switched off",
         "enabled",
         [](Node& n) { n.Parent()->SetActive(false); },
         {"created", "enabled", "disabled"}},
        {"to the top of its siblings",
         "created",
         [](Node& n) { n.MoveToTop(); },
         {"created", "enabled", "start", "frame", "late"}},
        {"to another parent",
         "enabled",
         [](Node& n) { n.SetParent(Stage::Persistent()); },
         {"created", "enabled", "start", "frame", "late"}},
        {"off and on again",
         "created",
         [](Node& n) { n.SetActive(false), n.SetActive(true); },
         {"created", "enabled", "start", "frame", "late"}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // The parent stays inactive while the three children are added, so that SetActive(true)
        // wakes them in one pass and the deed strikes in the middle of it.
        Node& parent = Scene().AddChild("parent", false);
        Story before, after;
        parent.AddChild("before").Add<Teller>(before);
        parent.AddChild("node").Add<Teller>(story, "", [&](Teller& self, const std::string& hook) {
            if (hook == c.hook) c.deed(self.GetNode());
        });
        parent.AddChild("after").Add<Teller>(after);
        parent.SetActive(true);
        Frame();
        EXPECT_EQ(Told(), c.story);
        // One deed switches the parent off, which cuts the neighbours' stories short as well, so
        // they are compared only while it is active.
        if (parent.IsActive()) {
            EXPECT_THAT(before, ElementsAre("created", "enabled", "start", "frame", "late"));
            EXPECT_EQ(after, before);
        }
        // The tellers write "disabled" and "destroyed" into before and after, which end with this
        // round, so they have to be destroyed here.
        parent.Destroy();
        // The case that moves the node to the persistent root takes it out of the parent's reach,
        // so it is destroyed separately.
        Stage::Persistent().DestroyChildren();
        Told();
    }
}

TEST_F(NodeTest, AThrowingHookIsLoggedAndTheGameGoesOn) {
    auto fail = [](Teller&, const std::string&) { throw std::runtime_error("broken"); };
    Scene().AddChild("a").Add<Teller>(story, "a ", fail);
    Scene().AddChild("b").Add<Teller>(story, "b ");
    std::string place;
    // Each line replaces the last, so place ends up with the error from the final hook that
    // failed. The listener writes to a local variable and is taken off before the checks.
    log::SetListener([&](log::Level, std::string_view line) { place = line; });
    Frame();
    log::SetListener({});
    // Each phase visits both nodes before the next phase begins, and the failures of a hold back
    // neither b nor a's own later hooks.
    EXPECT_THAT(Told(), ElementsAre("a created", "a enabled", "b created", "b enabled", "a start", "b start",
                                    "a frame", "b frame", "a late", "b late"));
    // One error for each of a's five hooks: created, enabled, start, frame and late.
    EXPECT_EQ(Errors(), 5);
    EXPECT_THAT(place, testing::AllOf(testing::HasSubstr("OnLateFrame"), testing::HasSubstr("Teller"),
                                      testing::HasSubstr("Scene/a"), testing::HasSubstr("broken")));
}

TEST_F(NodeTest, ComponentsCanBeRemovedAndTakeTheirSubscriptionsAlong) {
    Signal<> signal;
    int heard = 0;
    Node& node = Scene().AddChild("a");
    auto& teller = node.Add<Teller>(story);
    // Keep ties the subscription to the component, so after Remove the second Raise reaches nobody
    // and heard stays at 1.
    teller.Keep(signal.Subscribe([&] { ++heard; }));
    signal.Raise();
    node.Remove(teller);
    signal.Raise();
    EXPECT_EQ(heard, 1);
    EXPECT_EQ(node.Get<Teller>(), nullptr);
    EXPECT_THAT(Told(), ElementsAre("created", "enabled", "disabled", "destroyed"));
}

TEST_F(NodeTest, SiblingsStandAndAreFoundInOrder) {
    for (const char* name : {"a", "b", "c", "d"}) Scene().AddChild(name).AddChild("inner");
    auto names = [&] {
        std::string all;
        for (size_t i = 0; i < Scene().ChildCount(); ++i) all += Scene().Child(i).Name();
        return all;
    };
    // The top is the last place among the siblings, so "abcd" becomes "bcda".
    Scene().Find("a")->MoveToTop();
    EXPECT_EQ(names(), "bcda");
    Scene().Find("d")->SetSiblingIndex(0);
    EXPECT_EQ(names(), "dbca");
    // The index counts without the node being moved: "dbca" less d is "bca", and d at index 2
    // gives "bcda".
    Scene().Find("d")->SetSiblingIndex(2);
    EXPECT_EQ(names(), "bcda");
    Scene().Find("c")->Destroy();
    EXPECT_EQ(names(), "bda");
    EXPECT_EQ(Scene().Find("a")->SiblingIndex(), 2u);
    EXPECT_EQ(Scene().Find("d/inner")->Parent()->Name(), "d");
    EXPECT_EQ(Scene().Find("d/outer"), nullptr);
}

// Place

namespace {

void ExpectNear(Vec2 actual, Vec2 expected) {
    EXPECT_NEAR(actual.x, expected.x, 1e-3f);
    EXPECT_NEAR(actual.y, expected.y, 1e-3f);
}

}  // namespace

TEST_F(NodeTest, PlacesAddUpDownTheTree) {
    Node& outer = Scene().AddChild("outer");
    outer.SetPosition({10, 0});
    outer.SetRotation(90);
    outer.SetScale(2);
    Node& inner = outer.AddChild("inner");
    inner.SetPosition({3, 1});
    // Scale comes first, then rotation, then position: (3, 1) doubled is (6, 2), turned by 90
    // degrees (-2, 6), and moved by (10, 0) it is (8, 6).
    ExpectNear(inner.WorldPosition(), {8, 6});
    EXPECT_NEAR(inner.WorldRotation(), 90, 1e-3);
    ExpectNear(inner.ToLocal(inner.ToWorld({5, 7})), {5, 7});

    outer.SetPosition({0, 0});
    ExpectNear(inner.WorldPosition(), {-2, 6});
    // The way back turns (4, 4) by -90 degrees to (4, -4) and halves it, which gives the local
    // position (2, -2).
    inner.SetWorldPosition({4, 4});
    ExpectNear(inner.WorldPosition(), {4, 4});
    ExpectNear(inner.Position(), {2, -2});

    // With true the node keeps its place in the world, so the old parent's scale and rotation move
    // into its own values.
    inner.SetParent(Scene(), true);
    ExpectNear(inner.Position(), {4, 4});
    ExpectNear(inner.Scale(), {2, 2});
    EXPECT_NEAR(inner.Rotation(), 90, 1e-3);
}

TEST_F(NodeTest, RectanglesFollowTheirAnchors) {
    struct Case {
        const char* name;
        Placement placement;
        Box world;  // In a parent from (0, 0) to (200, 100).
    };
    const Case cases[] = {
        {"centre", Place::Center({10, 0}, {20, 10}), {{100, 45}, {120, 55}}},
        {"filled with margins", Place::Fill(10, 20, 30, 40), {{10, 20}, {170, 60}}},
        {"in a corner", Place::At({1, 0}, {-5, 5}, {20, 10}), {{175, 5}, {195, 15}}},
        {"strip at the top", Place::TopStrip(30, 5), {{0, 65}, {200, 95}}},
        {"strip at the bottom", Place::BottomStrip(30, 5), {{0, 5}, {200, 35}}},
        {"a third of the width",
         {{0, 0}, {1 / 3.0f, 1}, {0, 0}, {0, 0}, {0, 0}},
         {{0, 0}, {200 / 3.0f, 100}}},
    };
    // The pivot lies a quarter from the left and at the top. At (50, 100) the left edge is 50 -
    // 0.25 * 200 = 0 and the bottom 100 - 100 = 0, as the cases expect.
    Node& parent = Scene().AddChild("parent", Place::Center({0, 0}, {200, 100}));
    parent.SetPivot({0.25f, 1});
    parent.SetPosition({50, 100});
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Node& child = parent.AddChild("child", c.placement);
        ExpectNear(child.WorldRect().min, c.world.min);
        ExpectNear(child.WorldRect().max, c.world.max);
    }
    // All of them keep to the parent when it grows.
    parent.SetSize({400, 100});
    // Growth spreads around the pivot: the parent now runs from 50 - 100 = -50 to 50 + 300 = 350.
    // The filled child is 400 - 10 - 30 = 360 wide, and the corner child ends 5 before the right
    // edge.
    ExpectNear(parent.Child(1).WorldRect().Size(), {360, 40});
    ExpectNear(parent.Child(2).WorldRect().max, {50 + 300 - 5, 15});
}

TEST_F(NodeTest, ResizingTellsThoseWhoseSizeChanged) {
    Node& parent = Scene().AddChild("parent", Place::Center({0, 0}, {200, 100}));
    Node& filled = parent.AddChild("filled", Place::Fill());
    Node& fixed = parent.AddChild("fixed", Place::Center({0, 0}, {10, 10}));
    Node& hidden = parent.AddChild("hidden", Place::Fill());
    filled.Add<Teller>(story, "filled ");
    fixed.Add<Teller>(story, "fixed ");
    hidden.Add<Teller>(story, "hidden ");
    hidden.SetActive(false);
    Told();
    // Only the first call changes a size, and only the filled child depends on it. Repeating the
    // size or moving the parent is silent.
    parent.SetSize({300, 100});
    parent.SetSize({300, 100});
    parent.SetAnchoredPosition({5, 5});
    EXPECT_THAT(Told(), ElementsAre("filled resized"));
    // A size that changed while the node was inactive is told once it wakes, after "enabled".
    hidden.SetActive(true);
    EXPECT_THAT(Told(), ElementsAre("hidden enabled", "hidden resized"));
}

TEST_F(NodeTest, VersionsStandStillWhenNothingHappens) {
    Node& parent = Scene().AddChild("parent");
    Node& child = parent.AddChild("child");
    child.Add<Teller>(story);
    Frame();
    uint32_t tree = Stage::TreeVersion(), place = Stage::PlaceVersion(), matrix = child.MatrixVersion();
    // Setting a value that already holds must not count as a change, and neither may a frame in
    // which nothing moves.
    parent.SetPosition(parent.Position());
    parent.SetActive(true);
    Frame();
    EXPECT_EQ(Stage::TreeVersion(), tree);
    EXPECT_EQ(Stage::PlaceVersion(), place);
    EXPECT_EQ(child.MatrixVersion(), matrix);
    parent.SetPosition({1, 0});
    EXPECT_NE(Stage::PlaceVersion(), place);
    // The child was not touched itself, but its matrix depends on the parent that moved.
    EXPECT_NE(child.MatrixVersion(), matrix);
    child.SetOrder(3);
    EXPECT_NE(Stage::TreeVersion(), tree);
}
