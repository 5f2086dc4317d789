#include <cstdlib>
#include <new>

#include "engine/world.h"

using namespace engine;

namespace {

int allocations = 0;

void* Allocate(size_t size) {
    ++allocations;
    return std::malloc(size);
}

struct Mover : Component {
    void OnFrame() override {
        GetNode().SetPosition({float(Time::Now()), 0});
        moved.Raise(GetNode().WorldPosition());
    }
    void OnLateFrame() override { GetNode().MoveToTop(); }
    Routine Blink() {
        for (;;) {
            co_await Seconds(0.1f);
            co_await EndOfFrame();
            co_await Until([this] { return moved.HasSubscribers(); });
        }
    }
    Signal<Vec2> moved;
};

}  // namespace

// In the whole test program, to count what the engine asks for.
[[gnu::noinline]] void* operator new(size_t size) {
    if (void* memory = Allocate(size)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void* operator new(size_t size, const std::nothrow_t&) noexcept {
    return Allocate(size);
}
[[gnu::noinline]] void operator delete(void* memory) noexcept {
    std::free(memory);
}
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}
[[gnu::noinline]] void operator delete(void* memory, const std::nothrow_t&) noexcept {
    std::free(memory);
}

TEST_F(World, AFrameInWhichNothingIsCreatedAllocatesNothing) {
    int moves = 0;
    for (int i = 0; i < 50; ++i) {
        Node& node = Scene().AddChild("node", Place::Center({0, 0}, {10, 10}));
        auto& mover = node.AddChild("mover").Add<Mover>();
        mover.moved.SubscribeForever([&](Vec2) { ++moves; });
        mover.Run(mover.Blink());
        SizeTo(node, {20, 20}, 0.3f).SetLoops(-1, LoopKind::Yoyo).Play();
        Sequence sequence;
        sequence.Append(ScaleTo(node, 2, 0.2f)).Join(PunchRotation(node, 10, 0.1f)).AppendCallback([&] {
            ++moves;
        });
        sequence.SetLoops(-1).Play();
    }
    Frames(10);
    int before = allocations;
    moves = 0;
    Frames(30);
    EXPECT_EQ(allocations, before);
    EXPECT_GT(before, 100);
    EXPECT_GT(moves, 50 * 30);
}
