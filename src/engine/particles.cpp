/*
 * Throws out particles, moves them each frame and draws them as quads. Burst and the rate set by
 * Emit both end in BurstTo, which fills the list; OnFrame ages and moves the particles and removes
 * those that are done, and Draw only reads them. A burst with a target or callbacks also gets a
 * BurstState that counts its landings. Particles know it by number, not by pointer, because bursts
 * come and go while particles fly.
 */
#include "engine/particles.h"

#include <algorithm>
#include <cmath>

#include "engine/batch.h"
#include "engine/gradient.h"
#include "engine/random.h"
#include "engine/time.h"

namespace engine {

namespace {
constexpr float Radians = 3.14159265f / 180;
}

Particles::Particles(ParticleStyle style) : _style(std::move(style)) {
    _catchesInput = false;
}

// Clearing leaves the bursts open. The next OnFrame finds no particles and closes them through
// FinishBursts.
void Particles::SetStyle(ParticleStyle style) {
    // Particles in flight remember which sprite they show.
    if (style.sprites.size() < _style.sprites.size()) _particles.clear();
    _style = std::move(style);
    Changed();
}

void Particles::Burst(int count) {
    BurstTo(count, nullptr);
}

void Particles::BurstTo(int count, Ref<Node> attractor, Landing landing) {
    const bool counted = attractor || landing.onEach || landing.onLast;
    // The number 0 marks particles that belong to no counted burst.
    const int burst = counted ? ++_nextBurst : 0;
    // A count of 0 is registered too. Nothing of it can land, so its onLast runs once no particles
    // at all are left.
    if (counted)
        _bursts.push_back({std::move(attractor), std::move(landing), burst, std::max(0, count), 0, Vec2(0)});
    Random& random = Random::Shared();
    for (int i = 0; i < count; ++i) {
        Particle particle{};
        const float turn = random.Range(0.0f, 360.0f) * Radians;
        // The root spreads the particles evenly over the circle, since half the radius holds only
        // a quarter of the area: a random value of 0.25 gives half the radius.
        const float away = _style.radius * std::sqrt(random.Value());
        particle.position = Vec2(random.Value() - 0.5f, random.Value() - 0.5f) * _style.boxSize +
                            Vec2(std::cos(turn), std::sin(turn)) * away;
        const float angle = random.Range(_style.angleMin, _style.angleMax) * Radians;
        particle.velocity =
            Vec2(std::cos(angle), std::sin(angle)) * random.Range(_style.speedMin, _style.speedMax);
        // WayOf and Draw divide by the lifetime, so it must not be zero.
        particle.lifetime = std::max(0.01f, random.Range(_style.lifetimeMin, _style.lifetimeMax));
        particle.size = random.Range(_style.sizeMin, _style.sizeMax);
        particle.rotation = random.Range(_style.tiltMin, _style.tiltMax);
        particle.spin = random.Range(_style.spinMin, _style.spinMax);
        particle.sprite = random.Range(0, int(_style.sprites.size()));
        particle.color = _style.colors.empty() ? White : random.Pick(_style.colors);
        particle.burst = burst;
        _particles.push_back(particle);
    }
    Changed();
}

void Particles::Emit(float perSecond) {
    _rate = perSecond;
}

// Without clear, particles in flight finish their way and their bursts end as usual. With it, open
// bursts are closed at once.
void Particles::Stop(bool clear) {
    _rate = _due = 0;
    if (!clear) return;
    _particles.clear();
    Changed();
    FinishBursts();
}

// An open burst counts even without particles, as its onLast is still to come.
bool Particles::IsPlaying() const {
    return _rate > 0 || !_particles.empty() || !_bursts.empty();
}
Box Particles::Bounds() const {
    return {};
}

// Closes all bursts, oldest first. Each onLast runs even when particles are missing, but onEach
// isn't made up for them.
void Particles::FinishBursts() {
    // Take each burst out before its callback runs: the callback may switch this off, which ends up here
    // again.
    while (!_bursts.empty()) {
        const BurstState burst = std::move(_bursts.front());
        _bursts.erase(_bursts.begin());
        if (burst.landing.onLast) log::Guard("particles landed", burst.landing.onLast);
    }
}

void Particles::OnDisabled() {
    _particles.clear();
    _rate = _due = 0;
    Changed();
    FinishBursts();
}

// Returns false when the particle is done. Before the pull begins, or without a target, it flies
// freely and start follows it, so the pull later sets out from the last free place. If the target
// vanishes on the way, the particle flies on freely from where it is and ends by its lifetime.
bool Particles::Move(Particle& particle, const BurstState* burst, float delta) {
    particle.age += delta;
    particle.rotation += particle.spin * delta;
    const Node* attractor = burst ? burst->attractor.Get() : nullptr;
    if (!attractor || particle.age < _style.freeFlight) {
        particle.velocity += _style.gravity * delta;
        // The limit at 0 keeps strong drag in a long frame from turning the particle round: a drag
        // of 5 over 0.3 seconds would give a factor of -0.5.
        particle.velocity *= std::max(0.0f, 1 - _style.drag * delta);
        particle.position += particle.velocity * delta;
        particle.start = particle.position;
        return particle.age < particle.lifetime + (attractor ? _style.freeFlight : 0);
    }
    const float way = WayOf(particle);
    particle.position = PlaceAt(particle, *burst, way);
    return way < 1;
}

// How much of the pull is done: 0 during free flight, 1 on landing. With a freeFlight of 0.3 and a
// lifetime of 1, a particle lands at age 1.3.
float Particles::WayOf(const Particle& particle) const {
    return std::clamp((particle.age - _style.freeFlight) / particle.lifetime, 0.0f, 1.0f);
}

// Depends only on way and not on earlier frames, so DrawTrail can ask for places the particle has
// already passed. At way 0.5 the particle has covered a quarter of the line to the target, and the
// drift is at its greatest; at both ends the drift is zero.
Vec2 Particles::PlaceAt(const Particle& particle, const BurstState& burst, float way) const {
    // The first direction dies away while the target pulls ever harder.
    const Vec2 drift = particle.velocity * _style.freeFlight * way * (1 - way) * 2.0f;
    return Lerp(particle.start, burst.target, way * way) + drift;
}

// Null for uncounted particles and for bursts already closed. The pointer holds only until _bursts
// changes.
const Particles::BurstState* Particles::BurstOf(const Particle& particle) const {
    for (const BurstState& state : _bursts)
        if (particle.burst && state.id == particle.burst) return &state;
    return nullptr;
}

void Particles::OnFrame() {
    const float delta = Time::Delta();
    if (_rate > 0) {
        // Carries the fraction over to the next frame. At 30 per second and 60 frames, each frame
        // adds 0.5, so every second frame throws one particle.
        _due += _rate * delta;
        const int count = int(_due);
        _due -= float(count);
        if (count > 0) Burst(count);
    }
    if (_particles.empty()) {
        if (!_bursts.empty()) FinishBursts();
        return;
    }
    Changed();

    // The target may move, so its place is taken anew each frame, in this node's own coordinates
    // like those of the particles.
    for (BurstState& burst : _bursts)
        if (burst.attractor) burst.target = GetNode().ToLocal(burst.attractor->WorldPosition());
    _ended.clear();
    std::erase_if(_particles, [&](Particle& particle) {
        const BurstState* burst = BurstOf(particle);
        if (Move(particle, burst, delta)) return false;
        // Only noted here, as a callback that bursts again would change _particles in the middle
        // of erase_if.
        if (burst) _ended.push_back(particle.burst);
        return true;
    });

    // Callbacks come last, since they may destroy this node or burst again.
    const Ref<Particles> self(this);
    for (size_t i = 0; self && i < _ended.size(); ++i) {
        // Looked up again for each landing, because an earlier callback may have closed the burst
        // or moved the list.
        const auto burst = std::find_if(_bursts.begin(), _bursts.end(),
                                        [&](const BurstState& state) { return state.id == _ended[i]; });
        if (burst == _bursts.end()) continue;
        // Everything the callbacks need is copied out first, since onEach may remove the burst or
        // this object. In a burst of 3, index runs through 0, 1 and 2.
        const int index = burst->landed++, count = burst->count;
        const auto onEach = burst->landing.onEach;
        std::function<void()> onLast;
        if (burst->landed == count) {
            // The burst leaves the list before its callback runs, so a FinishBursts set off by
            // that callback can't call it a second time.
            onLast = std::move(burst->landing.onLast);
            _bursts.erase(burst);
        }
        if (onEach) log::Guard("particle landed", [&] { onEach(index, count); });
        if (onLast) log::Guard("particles landed", onLast);
    }
}

// Draws a tapering band through five earlier places of the particle. At way 0.5 these are 0.5,
// 0.45, 0.4, 0.35 and 0.3; near the start they gather at 0. There is no trail before the pull
// begins.
void Particles::DrawTrail(Batch& batch, const Particle& particle) const {
    constexpr int Pieces = 4;
    constexpr float Length = 0.2f;  // of the whole way
    const BurstState* burst = BurstOf(particle);
    const float way = WayOf(particle);
    if (!burst || !burst->attractor || way <= 0) return;

    const Box& uv = _style.trail->uv;
    const float middle = uv.Center().x;
    Vec2 points[Pieces + 1], sides[Pieces + 1];
    for (int i = 0; i <= Pieces; ++i)
        points[i] = PlaceAt(particle, *burst, std::max(0.0f, way - Length * float(i) / Pieces));
    for (int i = 0; i <= Pieces; ++i) {
        // The direction at a point comes from its two neighbours, at the ends from the point
        // itself and its one neighbour.
        const Vec2 along = points[std::max(0, i - 1)] - points[std::min(Pieces, i + 1)];
        const float length = std::hypot(along.x, along.y),
                    width = particle.size * 0.4f * (1 - float(i) / Pieces);
        // Turns the direction by a right angle and scales it to half the band's width there.
        // Places that coincide have no direction, and the test avoids dividing by zero.
        sides[i] = length > 0 ? Vec2(-along.y, along.x) * (width / length) : Vec2(0);
    }
    auto color = [&](int i) {
        const float left = 1 - float(i) / Pieces;
        return PackColor(_style.trailColor.WithAlpha(_style.trailColor.a * left));
    };
    for (int i = 0; i < Pieces; ++i)
        batch.Quad({{points[i] - sides[i], {middle, uv.min.y}, color(i)},
                    {points[i + 1] - sides[i + 1], {middle, uv.min.y}, color(i + 1)},
                    {points[i + 1] + sides[i + 1], {middle, uv.max.y}, color(i + 1)},
                    {points[i] + sides[i], {middle, uv.max.y}, color(i)}});
}

void Particles::Draw(Batch& batch) {
    if (_style.sprites.empty()) return;
    // Trails go into the batch before the first sprite, in a loop of their own that needs only one
    // texture.
    if (_style.trail && _style.trailColor.a > 0) {
        batch.Begin(Material::Sprite, _style.trail->texture);
        for (const Particle& particle : _particles) DrawTrail(batch, particle);
    }
    for (const Particle& particle : _particles) {
        const Sprite& sprite = _style.sprites[size_t(particle.sprite)];
        if (!sprite || !sprite->texture) continue;
        const float way = std::min(1.0f, particle.age / particle.lifetime);
        Color color = _style.lifeColors.empty() ? particle.color : Gradient(_style.lifeColors, way);
        // Full colour for the first two thirds, then down to nothing: at way 0.9 the factor is
        // 0.3. Particles of counted bursts stay visible until they land.
        if (_style.fade && !particle.burst) color.a *= std::min(1.0f, (1 - way) * 3);
        float size = particle.size * (particle.burst ? Lerp(1, _style.landingSize, WayOf(particle))
                                                     : Lerp(1, _style.endSize, way));
        // With a growth of 0 the test never holds, so there is no division by zero.
        if (particle.age < _style.growth) size *= particle.age / _style.growth;
        // Half the width and height, with the longer side scaled to size: a sprite twice as wide
        // as high at size 40 gives 20 and 10, and is drawn 40 by 20.
        const Vec2 shape = sprite->Size() / std::max(sprite->Size().x, sprite->Size().y) * size * 0.5f;
        const float angle = particle.rotation * Radians;
        const Affine turn{std::cos(angle), std::sin(angle),     -std::sin(angle),
                          std::cos(angle), particle.position.x, particle.position.y};
        const uint32_t packed = PackColor(color);
        const Box& uv = sprite->uv;
        batch.Begin(Material::Sprite, sprite->texture);
        batch.Quad({{turn.Apply(-shape), uv.min, packed},
                    {turn.Apply({shape.x, -shape.y}), {uv.max.x, uv.min.y}, packed},
                    {turn.Apply(shape), uv.max, packed},
                    {turn.Apply({-shape.x, shape.y}), {uv.min.x, uv.max.y}, packed}});
    }
}

}  // namespace engine
