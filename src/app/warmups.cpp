/*
 * Collects warm-up functions and runs them in the order in which they were registered. The free
 * functions do the actual work on the nodes that they are given. Those for shaders and physics
 * build temporary nodes and destroy them again.
 */
#include "app/warmups.h"

#include "engine/layout.h"
#include "engine/physics.h"
#include "engine/time.h"
#include "engine/visuals.h"
#include "platform/device.h"
#include "ui/widgets.h"

namespace app {

using namespace engine;

WarmupSystem& WarmupSystem::RegisterWarmup(std::function<void()> warmup) {
    _warmups.push_back(std::move(warmup));
    return *this;
}

void WarmupSystem::WarmupAll() {
    // Each warm-up has a guard of its own, so a failure doesn't stop those after it. The list
    // isn't cleared: a second call runs them all again.
    for (const auto& warmup : _warmups) log::Guard("WARMUP ERROR", warmup);
}

void WarmUpShaders(Node& parent) {
    Node& node = parent.AddChild("Shaders", Place::Center({}, {64, 64}));
    auto& picture = node.Add<Picture>("circle");
    for (auto kind : {Effect::Kind::None, Effect::Kind::Grey, Effect::Kind::Tint, Effect::Kind::Glow,
                      Effect::Kind::Outline, Effect::Kind::ColorIn, Effect::Kind::Peel}) {
        picture.SetEffect({.kind = kind});
        // The picture carries one effect at a time, so it has to be drawn after each change.
        DrawToSprite(node, 8, 8);
    }
    node.Destroy();
}

void WarmUpCanvas(Node& canvas) {
    std::vector<Layout*> layouts;
    canvas.CollectInChildren(layouts);
    // The list is complete before the first rebuild, so rebuilding can't disturb the search.
    for (auto* layout : layouts) layout->Rebuild();
}

void WarmUpStringFormat() {
    (void)fmt::format("{:02}", 0);
}

void WarmUpVibration() {
    platform::Device::PlayLightHaptic();
}

static void CollideAndAsk(Node& root) {
    // Place the bodies far away from all real ones.
    root.SetWorldPosition({0, -1000});
    auto body = [&root](const char* name, Vec2 position, Shape shape) {
        Node& node = root.AddChild(name);
        node.SetPosition(position);
        node.Add<Body>(Body::Options{.shape = std::move(shape)});
    };
    body("Body", {-0.25f, 0}, Shape::Rectangle({0.5f, 0.5f}));
    body("Body", {0.25f, 0}, Shape::Rectangle({0.5f, 0.5f}));
    // The circle and the polygon share one place, so they overlap from the start and a collision
    // is certain.
    body("Circle", {0, 1}, Shape::Circle(0.3f));
    body("Polygon", {0, 1}, Shape::Polygon({{0, 0.5f}, {-0.5f, -0.4f}, {0.5f, -0.4f}}));
    Physics::Synchronise();
    // Four half steps cover the time of two fixed steps.
    for (int i = 0; i < 4; ++i) Physics::Step(Time::FixedStep / 2);

    std::vector<Body*> found;
    Vec2 middle = root.WorldPosition();
    Physics::RayCast(middle, {0, 1}, 100, Physics::Everything);
    Physics::OverlapCircle(middle, 0.75f, Physics::Everything, found);
    Physics::OverlapBox(middle, {1, 1}, 0, Physics::Everything, found);
    Physics::Step(Time::FixedStep);
}

void WarmUpPhysics(Node& parent) {
    // Physics is stepped by hand during the warm-up. The earlier setting is kept here and put back
    // after the guard, also when the warm-up fails.
    bool automatic = Physics::IsAutomatic();
    Physics::SetAutomatic(false);
    Node& root = parent.AddChild("__Phys2D_Warmup__");
    // After any failure in there the physics must be automatic again.
    log::Guard("Physics warm-up", [&] { CollideAndAsk(root); });
    root.Destroy();
    Physics::SetAutomatic(automatic);
    Physics::Synchronise();
}

void WarmUpFirstClick(Node& button) {
    // A button without Touch is left alone.
    if (auto* touch = button.Get<Touch>()) touch->Click();
}

}  // namespace app
