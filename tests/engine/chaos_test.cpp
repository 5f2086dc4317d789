/*
 * Lets components wreck the tree from within their own hooks and checks that the hooks still come
 * in their proper order. Each Imp keeps a state of its own, compares it on every hook, and then
 * may destroy, move, switch or create nodes, which can set off further hooks before the first one
 * returns. The test feeds in new Imps for 60 frames per seed and then clears the tree until none
 * is left.
 */
#include "engine/random.h"
#include "engine/world.h"

using namespace engine;

namespace {

/// Checks in every hook that the hook may come now, and then changes the tree at random.
class Imp : public Component {
  public:
    explicit Imp(Random& random) : _random(random) { ++Alive; }
    ~Imp() override { --Alive; }
    inline static int Alive = 0;

  protected:
    void OnCreated() override {
        // The exchange checks the old state and sets the new one in a single step.
        EXPECT_EQ(std::exchange(_state, Created), Fresh);
        EXPECT_TRUE(GetNode().IsActive());
        Mischief();
    }
    void OnEnabled() override {
        EXPECT_TRUE(_state == Created || _state == Asleep);
        EXPECT_TRUE(GetNode().IsActive() && IsEnabled());
        // The state must be set before the mischief, which may switch this same component off at
        // once, and OnDisabled expects to find it Awake.
        _state = Awake;
        Mischief();
    }
    void OnStart() override {
        // The start comes once in a lifetime, even when the component is switched off and on again
        // later.
        EXPECT_FALSE(std::exchange(_started, true));
        EXPECT_EQ(_state, Awake);
        Mischief();
    }
    void OnFrame() override {
        EXPECT_TRUE(_started && _state == Awake && GetNode().IsActive());
        Mischief();
    }
    void OnLateFrame() override {
        EXPECT_TRUE(_started && _state == Awake);
        Mischief();
    }
    void OnDisabled() override {
        EXPECT_EQ(std::exchange(_state, Asleep), Awake);
        Mischief();
    }
    void OnDestroyed() override {
        // Created is fine too, for a component that was never enabled. An Awake one must get
        // OnDisabled first.
        EXPECT_TRUE(_state == Created || _state == Asleep);
        _state = Gone;
        Mischief();
    }
    void OnResized() override { EXPECT_EQ(_state, Awake); }

  private:
    enum State { Fresh, Created, Awake, Asleep, Gone };

    Node& AnyNode() {
        Node* node = &Stage::Scene();
        // Goes one level down in three of four steps, so it may stop at any depth. Range leaves
        // out its upper bound, as the index of a child needs.
        while (node->ChildCount() > 0 && _random.Range(0, 4) > 0)
            node = &node->Child(size_t(_random.Range(0, int(node->ChildCount()))));
        return *node;
    }
    Routine Wander() {
        for (;;) {
            // Waits first, so that a new routine does nothing until the next frame.
            co_await NextFrame();
            Mischief();
        }
    }
    void Mischief() {
        // Mischief calls hooks and hooks call mischief. Doing nothing in two of three calls keeps
        // these chains from growing without end.
        if (_random.Range(0, 3) > 0) return;
        Node& node = AnyNode();
        bool isScene = &node == &Stage::Scene();
        switch (_random.Range(0, 14)) {
            case 0:
                return isScene ? void() : node.Destroy();
            case 1:
                return GetNode().Destroy();
            case 2:
                return isScene ? void() : node.SetActive(!node.IsActiveSelf());
            case 3:
                return isScene || AnyNode().IsUnder(node) ? void() : node.MoveToTop();
            case 4: {
                Node& parent = AnyNode();
                // A node put below itself or its own descendants would close a ring.
                return isScene || parent.IsUnder(node) ? void() : node.SetParent(parent, true);
            }
            case 5:
                return SetEnabled(!IsEnabled());
            case 6:
                return node.SetSize({_random.Range(1.0f, 9.0f), 5});
            case 7:
                return void(Run(Wander()));
            case 8: {
                // The tween can outlive this component, so it holds a Ref and asks it before the
                // call instead of keeping a bare pointer.
                auto goOn = [self = Ref<Imp>(this)] { self ? self->Mischief() : void(); };
                return void(MoveTo(node, {1, 1}, 0.1f).OnKill(goOn).Play());
            }
            case 9:
                return KillTweens(&node);
            case 10:
                return node.SetOrder(_random.Range(0, 3));
            case 11:
                // The removed component may be this very one, in the midst of its hook.
                if (Imp* other = node.Get<Imp>()) node.Remove(*other);
                return;
            default:
                // Bounds the crowd, since new ones make more new ones.
                if (Alive > 300) return;
                Node& child = node.AddChild("imp", Place::Fill(1, 1), _random.Range(0, 5) > 0);
                child.Add<Imp>(_random);
                if (!isScene) child.Add<Imp>(_random);
        }
    }

    Random& _random;
    State _state = Fresh;
    bool _started = false;
};

}  // namespace

TEST_F(World, WhateverHooksDoToTheTreeTheirOrderHolds) {
    int mostAlive = 0;
    // Seeds are fixed, so a failure can be repeated, and the trace names the seed it came from.
    for (uint64_t seed = 0; seed < 40; ++seed) {
        SCOPED_TRACE(seed);
        Random random(seed);
        for (int frame = 0; frame < 60; ++frame) {
            for (int i = 0; i < 3; ++i) Scene().AddChild("imp").Add<Imp>(random);
            Frame();
            mostAlive = std::max(mostAlive, Imp::Alive);
        }
        Scene().DestroyChildren();
        // The hooks of dying components may add new ones, so one round of clearing is not enough.
        // None may outlive the Random it refers to.
        while (Imp::Alive > 0) {
            Scene().DestroyChildren();
            Stage::Sweep();
        }
        if (HasFailure()) return;
    }
    // Makes sure there was a real crowd, as a nearly empty tree would prove little.
    EXPECT_GT(mostAlive, 100);
}
