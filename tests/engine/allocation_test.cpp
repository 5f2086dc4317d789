/*
 * Checks that a running game stops asking for memory once its scene has settled. The global
 * operators new and delete are replaced by ones that count and pass on to malloc and free. The
 * test builds a scene of bodies, pictures, masked interface, text, tweens and particles, lets it
 * run for 300 frames, and then compares the counter before and after 120 more.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <cstdlib>
#include <new>

#include "engine/canvas.h"
#include "engine/game_loop.h"
#include "engine/particles.h"
#include "engine/physics.h"
#include "engine/stage.h"
#include "engine/tween.h"
#include "support/temporary_folder.h"

namespace {
// Atomic, because threads besides the test's own may allocate at the same time.
std::atomic<int> allocations = 0;
}

// These count all allocations of the whole test program. When the compiler inlines one of the pair, it warns
// that the two don't match.
#pragma GCC diagnostic ignored "-Wmismatched-new-delete"
void* operator new(size_t size, const std::nothrow_t&) noexcept {
    ++allocations;
    // malloc(0) may return null, which the callers would take for a lack of memory, so an empty
    // request becomes one byte.
    return std::malloc(size ? size : 1);
}
void* operator new(size_t size) {
    // The other forms of new all end in the nothrow one, so an allocation is counted once
    // whichever form was called.
    if (void* memory = operator new(size, std::nothrow)) return memory;
    throw std::bad_alloc();
}
void* operator new[](size_t size) {
    return operator new(size);
}
void* operator new[](size_t size, const std::nothrow_t&) noexcept {
    return operator new(size, std::nothrow);
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
// free needs no size, so the sized forms do the same as the plain ones.
void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}
void operator delete(void* memory, const std::nothrow_t&) noexcept {
    std::free(memory);
}
void operator delete[](void* memory) noexcept {
    std::free(memory);
}
void operator delete[](void* memory, size_t) noexcept {
    std::free(memory);
}

namespace engine {
namespace {

TEST(FrameTest, AllocatesNothingWhileNothingIsCreated) {
    test::TemporaryFolder folder;
    Options options;
    options.headless = options.fast = true;
    options.width = 54, options.height = 96;
    options.data = folder.Path();
    GameLoop loop(options);
    Node& scene = Stage::Scene();

    Node& floor = scene.AddChild("Floor");
    floor.SetPosition({0, -5});
    floor.Add<Body>(Body::Options{.kind = BodyKind::Static, .shape = Shape::Rectangle({10, 1}), .bounce = 1});
    for (int i = 0; i < 10; ++i) {
        Node& ball = scene.AddChild("Ball");
        ball.SetPosition({float(i) * 0.5f - 2.5f, float(i) * 0.3f});
        // Orders 0, 1 and 2 in turns make the drawing order differ from the order of the children.
        ball.SetOrder(i % 3);
        ball.Add<Body>(Body::Options{.shape = Shape::Circle(0.2f), .bounce = 1});
        ball.Add<Picture>("star");
    }
    Node& canvas = Canvas::Create(scene, "Canvas");
    Node& window = canvas.AddChild("Window", Place::Center({0, 0}, {600, 400}));
    window.Add<Panel>(PanelStyle{.radius = 40, .rim = 8, .edge = 8});
    window.Add<Mask>(40.0f);
    Node& text = window.AddChild("Text", Place::Fill());
    text.Add<Label>("Some <b>text</b>");
    // These tweens must still run in the measured frames: with a single pass of 0.2 or 0.3 seconds
    // they would be over long before.
    ScaleTo(window, 1.1f, 0.2f).SetLoops(-1, LoopKind::Yoyo).Play();
    FadeTo(text, 0.5f, 0.3f).SetLoops(-1, LoopKind::Yoyo).Play();
    FillTo(window, 0.5f, 0.3f).SetLoops(-1, LoopKind::Yoyo).Play();
    auto& sparks = canvas.AddChild("Sparks", Place::Center({0, 0}, {10, 10}))
                       .Add<Particles>(ParticleStyle{.sprites = {Sprites::Get("star")}});
    sparks.Emit(120);

    // Buffers and caches may still grow here, and what they take is not counted against the frames
    // below.
    for (int i = 0; i < 300; ++i) loop.RunFrame();
    const int before = allocations;
    // Had the replaced operators not been linked in, the counter would stay at zero and the check
    // below would pass without proving anything.
    ASSERT_GT(before, 0);
    for (int i = 0; i < 120; ++i) loop.RunFrame();
    EXPECT_EQ(allocations - before, 0);
}

}  // namespace
}  // namespace engine
