/*
 * Checks an object pool and an insertion-ordered set against a small scene. The pool test takes
 * one set of elements through growth, repeated returns, destruction while resting and disposal, so
 * each step depends on the state left by the one before.
 */
#include "engine/pool.h"

#include "engine/world.h"

using namespace engine;
using testing::ElementsAre;

namespace {
struct Spark : Component {};
}  // namespace

TEST_F(World, PoolsHandOutFreshObjectsFirstComeFirstServed) {
    Node& container = Scene().AddChild("sparks");
    auto build = [](Node& parent) -> Spark& {
        Node& node = parent.AddChild("spark");
        node.SetScale(2);
        return node.Add<Spark>();
    };
    ObjectPool<Spark> pool({2, container, build});
    Spark *first = pool.GetElement(), *second = pool.GetElement(), *third = pool.GetElement();
    EXPECT_EQ(pool.Size(), 3);
    EXPECT_EQ(pool.Count(), 0);
    EXPECT_FALSE(first->GetNode().IsActive());

    // Change everything about the element before returning it twice.
    Node& node = second->GetNode();
    node.SetActive(true);
    node.SetParent(Scene());
    node.SetAlpha(0);
    node.SetRotation(45);
    int kills = 0;
    // The kill callback returns the element again, so second comes back three times in all and
    // first once, yet the count must be 2.
    MoveTo(node, {5, 5}, 1).OnKill([&] { ++kills, pool.ReturnElementToPool(*second); }).Play();
    Frame();
    node.SetActive(false);
    pool.ReturnElementToPool(*second);
    pool.ReturnElementToPool(*first);
    pool.ReturnElementToPool(*second);
    EXPECT_EQ(kills, 1);
    EXPECT_EQ(pool.Count(), 2);

    EXPECT_EQ(pool.GetElement(), second);
    // A frame passes before the checks, so a move that was still running would show in the
    // position.
    Frame();
    EXPECT_EQ(node.Parent(), &container);
    EXPECT_EQ(node.Position(), Vec2(0));
    EXPECT_EQ(node.Scale(), Vec2(2));
    EXPECT_EQ(node.Rotation(), 0);
    EXPECT_EQ(node.Alpha(), 1);

    // Elements that were destroyed in the pool are not handed out. Disposing leaves elements in use alone.
    first->GetNode().Destroy();
    pool.ReturnElementToPool(*third);
    EXPECT_EQ(pool.GetElement(), third);
    pool.ReturnElementToPool(*second);
    pool.DisposeImmediatePool();
    EXPECT_EQ(pool.Count(), 0);
    // Only third, still in use, is left: second was disposed of and first destroyed.
    EXPECT_EQ(container.ChildCount(), 1u);
}

TEST(CustomHashSet, KeepsTheOrderOfAdding) {
    CustomHashSet<std::string> set(4);
    EXPECT_TRUE(set.TryAdd("b"));
    EXPECT_TRUE(set.TryAdd("a"));
    EXPECT_FALSE(set.TryAdd("b"));
    EXPECT_THAT(set.ToList(), ElementsAre("b", "a"));
    set.Remove("b");
    // Removing a word that isn't there does nothing.
    set.Remove("c");
    EXPECT_THAT(set.ToList(), ElementsAre("a"));
    EXPECT_FALSE(set.Contains("b"));
    set.Clear();
    EXPECT_TRUE(set.TryAdd("a"));
}
