/*
 * Plays a burst of icons that spill out of a point and are drawn to an attractor node. Initialize
 * sets the look and count, and one of the StartEffect overloads starts the flight. Fixed and
 * moving targets both steer the burst's own _localAttractor, which OnFrame moves along with a
 * moving one. AllLanded ends the burst and releases its callbacks.
 */
#include "economy/rewards/particle_wrapper.h"

#include <algorithm>
#include <utility>

#include "economy/rewards/reward_pictures.h"

namespace economy {

using namespace engine;

namespace {

// The callback is taken by value, so the routine owns it during the wait and does not depend on
// the burst.
Routine CallNextFrame(ParticleWrapper::Callback callback) {
    co_await NextFrame();
    if (callback) callback();
}

/// The icons spill out in all directions, rest for a moment, and then fly to the target one after another.
ParticleStyle Spill() {
    // Sprites, size, top speed and trail colour are left out here, because Initialize sets them
    // for each burst.
    return {.lifetimeMin = 0.32f,
            .lifetimeMax = 0.75f,
            .speedMin = 250,
            .tiltMin = -14,
            .tiltMax = 14,
            .spinMin = -25,
            .spinMax = 25,
            .growth = 0.12f,
            .drag = 6.5f,
            .radius = 30,
            .freeFlight = 0.42f,
            .landingSize = 0.62f,
            .trail = Sprites::Get("particle")};
}

}  // namespace

ParticleWrapper& ParticleWrapper::Build(Node& parent) {
    Node& node = parent.AddChild("Burst", Place::Center({0, 0}, {0, 0}), false);
    auto& wrapper = node.Add<ParticleWrapper>();
    wrapper._localAttractor = node.AddChild("LocalAttractor");
    wrapper._flash = node.AddChild("Flash").Add<Particles>(Sparkles(900, 70));
    wrapper._particleEmitter = node.AddChild("Icons").Add<Particles>(Spill());
    return wrapper;
}

void ParticleWrapper::Initialize(int count, Sprite icon, float size, Color trailColor,
                                 Callback onDisableCallback) {
    GetNode().SetActive(true);
    _onDisableCallback = std::move(onDisableCallback);
    _clampedParticlesCount = count;
    // Starts from the current style, so the values from Spill survive. The top speed set below
    // grows with the count: 10 icons give 900 + 900 = 1800, and from 18 icons on the limit of 2500
    // holds.
    ParticleStyle style = _particleEmitter->Style();
    if (icon) style.sprites = {std::move(icon)};
    style.sizeMin = style.sizeMax = size;
    // Many icons need more room.
    style.speedMax = std::min(2500.0f, 900 + 90 * float(count));
    style.trailColor = trailColor;
    _particleEmitter->SetStyle(std::move(style));
}

void ParticleWrapper::StartEffect(Ref<Node> attractor, Callback lastFinishCallback,
                                  Callback everyFinishCallback) {
    _lastFinishCallback = std::move(lastFinishCallback);
    _everyFinishCallback = std::move(everyFinishCallback);
    _flash->Burst(7);
    _particleEmitter->BurstTo(_clampedParticlesCount, std::move(attractor),
                              {[this](int, int) {
                                   if (_everyFinishCallback) _everyFinishCallback();
                               },
                               [this] { AllLanded(); }});
}

void ParticleWrapper::StartEffect(Vec2 endPosition, Callback lastFinishCallback,
                                  Callback everyFinishCallback) {
    _localAttractor->SetWorldPosition(endPosition);
    StartEffect(_localAttractor, std::move(lastFinishCallback), std::move(everyFinishCallback));
}

void ParticleWrapper::StartEffect(DynamicTarget dynamicTarget, Callback lastFinishCallback,
                                  Callback everyFinishCallback, std::optional<Color> trailColor) {
    if (trailColor) {
        ParticleStyle style = _particleEmitter->Style();
        style.trailColor = *trailColor;
        _particleEmitter->SetStyle(std::move(style));
    }
    _dynamicTarget = std::move(dynamicTarget);
    // If the very first read of the target throws, the icons fly to the burst's own position.
    _lastValidTarget = GetNode().WorldPosition();
    // Places the attractor before the icons start, without waiting for the next frame.
    FollowTarget();
    StartEffect(_localAttractor, std::move(lastFinishCallback), std::move(everyFinishCallback));
}

void ParticleWrapper::FollowTarget() {
    try {
        _lastValidTarget = _dynamicTarget();
    } catch (const std::exception&) {
        // The target is gone, so the icons fly to its last place.
    }
    _localAttractor->SetWorldPosition(_lastValidTarget);
}

void ParticleWrapper::OnFrame() {
    if (_dynamicTarget) FollowTarget();
}

void ParticleWrapper::AllLanded() {
    // Cleared because bursts are reused: a target left here would drag the attractor away from the
    // fixed point of a later burst.
    _dynamicTarget = nullptr;
    _callbackRoutine.Stop();
    _callbackRoutine = RunGlobal(CallNextFrame(std::exchange(_lastFinishCallback, nullptr)));
    // Comes last because it may give the burst back to its pool. Both callbacks are moved out of
    // their fields before they are called, so neither can run twice or wipe out one set by a new
    // start.
    if (auto stopped = std::exchange(_onDisableCallback, nullptr)) stopped();
}

}  // namespace economy
