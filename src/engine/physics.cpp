/*
 * Simulates rigid bodies with Box2D and keeps each engine node and its Box2D body in agreement. A
 * step first carries moves that code made on nodes over to the bodies, then lets Box2D work, then
 * writes the bodies' new places back to the nodes, and only after that raises the contact events.
 * Which side moved is found by comparing both with the values stored in Body::Solid at their last
 * agreement, so whoever moves one side must update those values too. Queries run the same
 * node-to-body pass first and so see nodes where code has just put them. Outside, angles and spins
 * are in degrees, inside Box2D they are in radians.
 */
#include "engine/physics.h"

#include <box2d/box2d.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <utility>

#include "engine/drawing_order.h"
#include "engine/time.h"

namespace engine {

namespace {

constexpr int VelocityIterations = 8;
constexpr int PositionIterations = 4;
// Compared with Box2D's own values, so the spin is in radians a second: 0.5 is about 29 degrees a
// second.
constexpr float CalmSpeed = 0.15f, CalmSpin = 0.5f, CalmDamping = 8;
// Degrees in one radian: multiply on the way out of Box2D, divide on the way in.
constexpr float Degrees = 180 / b2_pi;
// Thinner shapes don't collide: a sticker that grows from nothing has no body at first.
constexpr float Thinnest = 0.005f;
// Farther away Box2D's numbers get so inexact that it ends the program. A board is 10 high.
constexpr float Farthest = 1000;

b2Vec2 ToPhysics(Vec2 v) {
    return {v.x, v.y};
}
Vec2 FromPhysics(const b2Vec2& v) {
    return {v.x, v.y};
}
bool IsFinite(Vec2 v) {
    return std::isfinite(v.x) && std::isfinite(v.y);
}

b2BodyType Type(BodyKind kind) {
    switch (kind) {
        case BodyKind::Static:
            return b2_staticBody;
        case BodyKind::Kinematic:
            return b2_kinematicBody;
        case BodyKind::Dynamic:
            break;
    }
    return b2_dynamicBody;
}

/// A node's matrix without its skew.
struct Pose {
    b2Vec2 position;
    float angle;
    Vec2 scale;

    // The angle is that of the transformed x axis, and scale.x is that axis' length, so it is
    // never negative. A mirrored matrix shows in scale.y, since the determinant is divided by
    // scale.x: a = 2, b = c = 0, d = -3 gives angle 0 and scale (2, -3). With a scale.x of 0 the
    // length of the y axis is taken instead of dividing by zero.
    explicit Pose(const Affine& m) : position(m.tx, m.ty), angle(std::atan2(m.b, m.a)), scale(0) {
        scale.x = std::hypot(m.a, m.b);
        scale.y = scale.x > 0 ? (m.a * m.d - m.b * m.c) / scale.x : std::hypot(m.c, m.d);
    }
};

// Compares bits, not numbers: a matrix with NaN in it equals its own copy and so doesn't count as
// moved again at each look.
bool IsSame(const Affine& a, const Affine& b) {
    return std::memcmp(&a, &b, sizeof(Affine)) == 0;
}

/// Also false for NaN.
bool IsNear(const b2Vec2& place) {
    return std::abs(place.x) < Farthest && std::abs(place.y) < Farthest;
}

/// The weight of a tiny shape far from the body's centre consists of rounding errors.
bool HasWeight(const b2Shape& shape) {
    // Box2D gives the inertia about the body's origin. Less mass times squared distance, the
    // shape's own part remains, and that must stand out from the rounding. A circle of radius 0.1
    // at distance 10 keeps 0.005 per unit of mass against a limit of about 0.001 and passes; with
    // radius 0.01 it keeps 0.00005 and is left out.
    b2MassData mass;
    shape.ComputeMass(&mass, 1);
    return mass.I - mass.mass * b2Dot(mass.center, mass.center) > 1e-5f * mass.I;
}

/// Calls the function with each simple piece of the shape, and that piece's part of the weight.
template <class Call>
void ForEachPiece(const Shape& shape, Vec2 scale, Call&& call) {
    // The pieces are scaled but not rotated, and relative to the body's origin. Circle and polygon
    // are reused from call to call, so a callee must copy what it wants to keep; Box2D does that
    // when it creates a fixture. A shape that is too thin, too far away or without weight leads to
    // no call at all.
    b2CircleShape circle;
    auto addCircle = [&](Vec2 center, float radius, float weight) {
        circle.m_p = ToPhysics(center);
        circle.m_radius = radius;
        if (radius > Thinnest && radius < Farthest && IsNear(circle.m_p) && HasWeight(circle))
            call(circle, weight);
    };
    b2PolygonShape polygon;
    auto addPolygon = [&](const Vec2* points, size_t count) {
        b2Vec2 corners[b2_maxPolygonVertices];
        int kept = 0;
        for (size_t i = 0; i < count && kept < b2_maxPolygonVertices; ++i) {
            b2Vec2 corner = ToPhysics((points[i] + shape.offset) * scale);
            // One corner that is too far away drops the whole polygon, not just that corner.
            if (!IsNear(corner)) return;
            // Corners that nearly coincide are merged before Box2D sees them. A rectangle of 1 by
            // 0.004 keeps only two corners this way and is dropped below.
            bool isNew = std::none_of(corners, corners + kept,
                                      [&](b2Vec2 other) { return b2Distance(corner, other) < Thinnest; });
            if (isNew) corners[kept++] = corner;
        }
        float area = 0;
        // The area is signed: clockwise corners, as they result from a mirrored scale, give a
        // negative one, hence the abs in the check. Set asserts on polygons without area, so they
        // must not get there. It builds the convex hull itself, so the direction of the corners
        // doesn't matter to it.
        for (int i = 0; i < kept; ++i) area += b2Cross(corners[i], corners[(i + 1) % kept]) / 2;
        if (kept < 3 || std::abs(area) < Thinnest * Thinnest) return;
        polygon.Set(corners, kept);
        if (HasWeight(polygon)) call(polygon, 1.0f);
    };
    auto addRectangle = [&](Vec2 size) {
        Vec2 half = size * 0.5f;
        const Vec2 corners[] = {-half, {half.x, -half.y}, half, {-half.x, half.y}};
        addPolygon(corners, 4);
    };

    // A mirrored node has a negative scale, which would make radii negative. Offsets use the
    // signed scale, so they are mirrored along with the node.
    Vec2 stretch = glm::abs(scale);
    switch (shape.kind) {
        // Under an uneven scale a circle stays a circle and takes the larger factor: radius 0.5 at
        // scale (2, 1) becomes 1.
        case Shape::Kind::Circle:
            addCircle(shape.offset * scale, shape.radius * std::max(stretch.x, stretch.y), 1);
            break;
        case Shape::Kind::Box:
            addRectangle(shape.size);
            break;
        case Shape::Kind::Polygon:
            addPolygon(shape.points.data(), shape.points.size());
            break;
        case Shape::Kind::Capsule: {
            // The width gives the radius and the height includes both round ends. Size (1, 3) at
            // scale 1 has radius 0.5 and a straight part of 2, so the circles sit at y = -1 and y
            // = 1 around the offset. Without a straight part, one circle is left.
            float radius = shape.size.x * stretch.x / 2;
            float straight = shape.size.y * stretch.y - 2 * radius;
            if (straight <= Thinnest) {
                addCircle(shape.offset * scale, radius, 1);
                break;
            }
            // Half of each end lies inside the rectangle.
            for (float side : {-0.5f, 0.5f})
                addCircle(shape.offset * scale + Vec2(0, straight * side), radius, 0.5f);
            // addPolygon applies the scale and the offset itself, so the height, which is already
            // scaled, is divided again. Size (1, 3) at scale 2 has a straight part of 4; the
            // rectangle passed on is (1, 2) and ends up as 2 by 4.
            addRectangle({shape.size.x, straight / stretch.y});
        }
    }
}

}  // namespace

Shape Shape::Circle(float radius, Vec2 offset) {
    return {.kind = Kind::Circle, .radius = radius, .offset = offset};
}
Shape Shape::Rectangle(Vec2 size, Vec2 offset) {
    return {.kind = Kind::Box, .size = size, .offset = offset};
}
Shape Shape::Polygon(std::vector<Vec2> points) {
    return {.kind = Kind::Polygon, .points = std::move(points)};
}
// An upright capsule; its size is the whole extent with the round ends. If it isn't higher than
// wide, it collides as a circle as wide as size.x.
Shape Shape::Capsule(Vec2 size, Vec2 offset) {
    return {.kind = Kind::Capsule, .size = size, .offset = offset};
}

/// The body in Box2D, and the place on which it and the node last agreed: whichever side differs has moved.
struct Body::Solid {
    // Null while the body is in no world. Methods that reach into Box2D check this first.
    b2Body* body = nullptr;
    // The body's place in the world's list, which lets Remove work without a search.
    size_t index = 0;
    // The node's matrix when it was last taken over or written; a different one means that code
    // has moved the node.
    Affine nodeMatrix;
    b2Vec2 position{0, 0};
    float angle = 0;
    Vec2 scale{0};
    bool driven = false;  ///< For one step the body moves to where code has put the node.
    // The speed that was set while the body was switched off.
    Vec2 startVelocity{0};
    float startSpin = 0;
};

/// The bodies, and who touches whom. Box2D reports contacts while its world is locked; here they are only
/// counted, and after the step each pair whose state has changed is told so. A body whose shape is made again
/// loses and regains its contacts in between without anyone hearing of it.
class PhysicsWorld : b2ContactListener {
  public:
    PhysicsWorld() : _world({0, -9.81f}) { _world.SetContactListener(this); }
    ~PhysicsWorld() override {
        // Box2D's bodies go with the world. The pointers are cleared so that a Body that outlives
        // it doesn't try to remove itself, and treats itself as switched off.
        _world.SetContactListener(nullptr);
        for (Body* body : _bodies) body->_solid->body = nullptr;
    }

    void SetGravity(Vec2 gravity) {
        // Setting the same gravity again must not wake everything. A real change has to, since
        // sleeping bodies don't notice it.
        if (FromPhysics(_world.GetGravity()) == gravity || !IsFinite(gravity)) return;
        _world.SetGravity(ToPhysics(gravity));
        for (Body* body : _bodies) body->_solid->body->SetAwake(true);
    }

    // The scale must be stored before MakeFixtures, which sizes the shapes with it. A place or
    // angle that isn't finite is left out of the definition, because Box2D asserts on it; the body
    // then starts at zero.
    void Add(Body& body) {
        Body::Solid& solid = *body._solid;
        const Body::Options& options = body._options;
        solid.nodeMatrix = body.GetNode().Matrix();
        Pose pose(solid.nodeMatrix);
        b2BodyDef definition;
        definition.type = Type(options.kind);
        if (pose.position.IsValid()) definition.position = pose.position;
        if (std::isfinite(pose.angle)) definition.angle = pose.angle;
        definition.linearVelocity = ToPhysics(solid.startVelocity);
        definition.angularVelocity = solid.startSpin / Degrees;
        definition.linearDamping = options.linearDamping;
        definition.angularDamping = options.angularDamping;
        definition.gravityScale = options.gravityScale;
        definition.fixedRotation = options.fixedRotation;
        // Owner reads this pointer to get from a fixture back to the Body.
        definition.userData.pointer = reinterpret_cast<uintptr_t>(&body);
        solid.body = _world.CreateBody(&definition);
        // Read back from Box2D rather than taken from the pose, so that the first Lead finds exact
        // equality when nothing has moved.
        solid.position = solid.body->GetPosition();
        solid.angle = solid.body->GetAngle();
        solid.scale = pose.scale;
        solid.index = _bodies.size();
        _bodies.push_back(&body);
        MakeFixtures(body);
    }

    void Remove(Body& body) {
        Body::Solid& solid = *body._solid;
        // A body that is switched on again starts at rest, unless a speed is set while it is off.
        solid.startVelocity = Vec2(0);
        solid.startSpin = 0;
        if (!solid.body) return;
        // Destroying the body ends its contacts, so EndContact runs in here and lowers the counts
        // of its pairs. Handlers aren't called until ReportLeft.
        _world.DestroyBody(std::exchange(solid.body, nullptr));
        // The last body takes the free place and learns its new index. If the removed body is
        // itself the last, this changes nothing.
        _bodies[solid.index] = _bodies.back();
        _bodies[solid.index]->_solid->index = solid.index;
        _bodies.pop_back();
        // Comes last, because handlers may do anything: by now the body is out of Box2D and out of
        // the list.
        ReportLeft(body);
    }

    void MakeFixtures(Body& body) {
        Body::Solid& solid = *body._solid;
        while (b2Fixture* fixture = solid.body->GetFixtureList()) solid.body->DestroyFixture(fixture);
        const Body::Options& options = body._options;
        b2FixtureDef definition;
        definition.friction = options.friction;
        definition.restitution = options.bounce;
        // A body that doesn't collide keeps its fixtures, since they give it its mass.
        definition.isSensor = options.sensor || !body._collides;
        // With category 0 the body also vanishes from overlap queries and ray casts, which filter
        // by these bits.
        definition.filter.categoryBits = body._collides ? options.group : 0;
        definition.filter.maskBits = body._collides ? options.collidesWith : 0;
        ForEachPiece(options.shape, solid.scale, [&](const b2Shape& shape, float weight) {
            definition.shape = &shape;
            // The weight keeps overlapping pieces from counting twice: the ends of a capsule have
            // half the density.
            definition.density = options.density * weight;
            solid.body->CreateFixture(&definition);
        });
        Disturb(body);
    }

    /// Takes over what code has done to the nodes since the last step.
    void Synchronise() {
        for (Body* body : _bodies) {
            const Affine& matrix = body->GetNode().Matrix();
            // Bodies that push are left out, or a query between two steps would put them at their
            // goal and leave Drive nothing to push with.
            if (!Pushes(*body) && !IsSame(matrix, body->_solid->nodeMatrix)) Follow(*body, matrix);
        }
    }

    // The order matters. Nodes must be taken over before Box2D moves anything, and all bodies must
    // have led their nodes before the first handler looks at them. Handlers may also add or remove
    // bodies, which the loops over the list here would not survive.
    void Step(float seconds) {
        Synchronise();
        for (Body* body : _bodies) {
            Calm(*body);
            if (Pushes(*body)) Drive(*body, seconds);
        }
        _world.Step(seconds, VelocityIterations, PositionIterations);
        for (Body* body : _bodies) Lead(*body);
        Deliver();
    }

    /// Called by a body that stops touching at once.
    void ReportLeft(Body& body) {
        ++_telling;
        for (size_t i = 0; i < _pairs.size(); ++i) {
            if (_pairs[i].first != &body && _pairs[i].second != &body) continue;
            // The pair is emptied before its handlers run, so a handler that switches off the
            // other body doesn't have the same parting told twice.
            Pair pair = std::exchange(_pairs[i], Pair());
            TellLeft(pair);
        }
        --_telling;
        DropEndedPairs();
    }

    // Box2D first names the fixtures whose boxes meet the area, then the test decides exactly. A
    // body with several fixtures is found once. The earlier contents of the vector are discarded,
    // and the result is sorted with what is drawn on top first.
    template <class Test>
    int Find(const b2AABB& area, uint16_t groups, std::vector<Body*>& found, Test&& test) {
        struct Query : b2QueryCallback {
            Query(Test& test, uint16_t groups, std::vector<Body*>& found)
                : test(test), groups(groups), found(found) {}
            bool ReportFixture(b2Fixture* fixture) override {
                if (!(fixture->GetFilterData().categoryBits & groups)) return true;
                Body* body = Owner(fixture);
                if (std::find(found.begin(), found.end(), body) == found.end() && test(*fixture))
                    found.push_back(body);
                return true;
            }
            Test& test;
            uint16_t groups;
            std::vector<Body*>& found;
        } query(test, groups, found);

        found.clear();
        Synchronise();
        _world.QueryAABB(&query, area);
        std::sort(found.begin(), found.end(),
                  [](Body* a, Body* b) { return IsDrawnAbove(a->GetNode(), b->GetNode()); });
        return int(found.size());
    }

    int FindTouching(const b2Shape& shape, const b2Transform& place, uint16_t groups,
                     std::vector<Body*>& found) {
        b2AABB area;
        shape.ComputeAABB(&area, place, 0);
        return Find(area, groups, found, [&](b2Fixture& fixture) {
            // Circles and polygons, the only shapes made here, have a single child, hence the
            // index 0.
            return b2TestOverlap(fixture.GetShape(), 0, &shape, 0, fixture.GetBody()->GetTransform(), place);
        });
    }

    Physics::RayHit RayCast(Vec2 from, Vec2 to, uint16_t groups) {
        struct Ray : b2RayCastCallback {
            float ReportFixture(b2Fixture* fixture, const b2Vec2& point, const b2Vec2& normal,
                                float fraction) override {
                // Returning -1 makes Box2D ignore the fixture. Returning the fraction cuts the ray
                // off there, so a later report can only be nearer and the last hit stored is the
                // nearest.
                if (!(fixture->GetFilterData().categoryBits & groups)) return -1;
                hit = {Owner(fixture), FromPhysics(point), FromPhysics(normal), fraction};
                return fraction;
            }
            uint16_t groups = 0;
            Physics::RayHit hit;
        } ray;
        ray.groups = groups;
        Synchronise();
        _world.RayCast(&ray, ToPhysics(from), ToPhysics(to));
        // Until here the distance is a fraction of the ray: 0.25 on a ray of length 8 becomes 2.
        ray.hit.distance *= glm::length(to - from);
        return ray.hit;
    }

    bool automatic = true;
    // Time that RunFrame has not yet simulated; negative when a step ran a little early.
    float unspent = 0;

  private:
    // Two bodies that touch, however many of their fixtures do. A pair whose first is null has
    // ended and only waits to be dropped.
    struct Pair {
        Body *first = nullptr, *second = nullptr;
        // Touching pairs of fixtures. At 0 the bodies have parted, unless a new contact begins
        // before the next delivery.
        int contacts = 0;
        bool solid = false;
        Vec2 point{0};
        float speed = 0;
        // What each of the two bodies has been told.
        bool firstEntered = false, secondEntered = false, touched = false;
    };

    static Body* Owner(b2Fixture* fixture) {
        return reinterpret_cast<Body*>(fixture->GetBody()->GetUserData().pointer);
    }

    // Box2D may name the two fixtures in either order. Ended pairs can't match, since their bodies
    // are null.
    Pair* FindPair(b2Contact* contact) {
        Body *first = Owner(contact->GetFixtureA()), *second = Owner(contact->GetFixtureB());
        for (Pair& pair : _pairs)
            if ((pair.first == first && pair.second == second) ||
                (pair.first == second && pair.second == first))
                return &pair;
        return nullptr;
    }

    void BeginContact(b2Contact* contact) override {
        b2Fixture *first = contact->GetFixtureA(), *second = contact->GetFixtureB();
        Pair* pair = FindPair(contact);
        if (!pair) {
            pair = &_pairs.emplace_back();
            pair->first = Owner(first);
            pair->second = Owner(second);
        }
        ++pair->contacts;
        _pairsChanged = true;
        // Sensors have no contact points. Of several solid contacts only the first sets the place
        // and the speed, until the count has gone back to 0.
        if (first->IsSensor() || second->IsSensor() || pair->solid) return;
        b2WorldManifold manifold;
        contact->GetWorldManifold(&manifold);
        b2Vec2 point = manifold.points[0];
        // Two flat sides meet in two points, so the middle is reported.
        if (contact->GetManifold()->pointCount == 2) point = 0.5f * (point + manifold.points[1]);
        pair->solid = true;
        pair->point = FromPhysics(point);
        // The relative speed at the contact point, spin included, as it is when the contact
        // begins. Bodies moving there at (0, -3) and (0, 1) meet at 4.
        pair->speed = (first->GetBody()->GetLinearVelocityFromWorldPoint(point) -
                       second->GetBody()->GetLinearVelocityFromWorldPoint(point))
                          .Length();
    }

    void EndContact(b2Contact* contact) override {
        Pair* pair = FindPair(contact);
        if (!pair) return;
        // The next contact measures place and speed afresh. The flags for what was told stay, so a
        // pair that comes back within the step isn't announced again.
        if (--pair->contacts == 0) pair->solid = false;
        _pairsChanged = true;
    }

    /// Handlers may do anything: a pair is looked up again after each of them.
    void Deliver() {
        ++_telling;
        // The flag is cleared before the handlers run, so changes that they cause are kept for the
        // next delivery.
        if (std::exchange(_pairsChanged, false)) DeliverChanges();
        for (size_t i = 0; i < _pairs.size(); ++i) {
            if (!_pairs[i].first || !_pairs[i].solid) continue;
            Body &first = *_pairs[i].first, &second = *_pairs[i].second;
            if (first.Touching.HasSubscribers()) first.Touching.Raise(second);
            // The first handler may have ended the pair, for example by switching off one of the
            // bodies; the second body must then hear nothing more.
            const bool together = _pairs[i].first == &first && _pairs[i].second == &second;
            if (together && second.Touching.HasSubscribers()) second.Touching.Raise(first);
        }
        --_telling;
        DropEndedPairs();
    }

    void DeliverChanges() {
        for (size_t i = 0; i < _pairs.size(); ++i) {
            if (!_pairs[i].first) continue;
            if (_pairs[i].contacts == 0) {
                Pair pair = std::exchange(_pairs[i], Pair());
                TellLeft(pair);
                continue;
            }
            Body &first = *_pairs[i].first, &second = *_pairs[i].second;
            auto together = [&] { return _pairs[i].first == &first; };
            // The flag is set before the event. If the handler ends the pair, TellLeft sees that
            // the first body was told of the meeting and the second was not, so only the first
            // hears of the parting.
            if (!std::exchange(_pairs[i].firstEntered, true)) first.Entered.Raise(second);
            if (together() && !std::exchange(_pairs[i].secondEntered, true)) second.Entered.Raise(first);
            // Touched comes once in a pair's life, at its first solid contact. This may be later
            // than Entered if only sensors met at first.
            if (!together() || !_pairs[i].solid || std::exchange(_pairs[i].touched, true)) continue;
            // A copy, because the pair may be emptied by the first handler while the second body
            // still needs place and speed.
            Contact contact{second, _pairs[i].point, _pairs[i].speed};
            first.Touched.Raise(contact);
            if (together()) second.Touched.Raise({first, contact.point, contact.speed});
        }
    }

    // Only a body that was told Entered is told Left. The pair is the caller's copy, so its entry
    // in the list is already empty.
    static void TellLeft(const Pair& pair) {
        Ref<Body> first(pair.first), second(pair.second);
        if (pair.secondEntered) pair.second->Left.Raise(*pair.first);
        if (pair.firstEntered) pair.first->Left.Raise(*pair.second);
    }

    void DropEndedPairs() {
        // While a loop over the pairs runs anywhere up the call stack, erasing would shift its
        // indices. The outermost one cleans up.
        if (_telling == 0) std::erase_if(_pairs, [](const Pair& pair) { return !pair.first; });
    }

    /// The node was moved by code.
    void Follow(Body& body, const Affine& matrix) {
        Body::Solid& solid = *body._solid;
        // Stored even if the pose turns out unusable below, so that the same bad matrix isn't
        // tried again each time.
        solid.nodeMatrix = matrix;
        Pose pose(matrix);
        if (!pose.position.IsValid() || !std::isfinite(pose.angle) || !IsFinite(pose.scale)) return;
        // Wakes what rests on a wall at its old place; the calls after the move do the same at the
        // new one. A dynamic body needs only the later call, which wakes the body itself.
        if (body._options.kind != BodyKind::Dynamic) Disturb(body);
        solid.body->SetTransform(pose.position, pose.angle);
        solid.position = pose.position;
        solid.angle = pose.angle;
        Vec2 change = glm::abs(pose.scale - solid.scale);
        // Turning a node changes its computed scale by rounding errors. Without this margin, each
        // turn would make all fixtures again.
        if (std::max(change.x, change.y) > 1e-4f) {
            solid.scale = pose.scale;
            MakeFixtures(body);
        } else {
            Disturb(body);
        }
    }

    static bool Pushes(const Body& body) {
        return body._options.pushes && body._options.kind == BodyKind::Kinematic;
    }

    /// The node was moved by code and the body must get there by itself, within this step.
    void Drive(Body& body, float seconds) {
        constexpr float LongestPush =
            0.5f;  // What goes farther in a step doesn't push, it is somewhere else.
        Body::Solid& solid = *body._solid;
        const Affine& matrix = body.GetNode().Matrix();
        if (IsSame(matrix, solid.nodeMatrix)) return;
        const Pose pose(matrix);
        const b2Vec2 way = pose.position - solid.body->GetPosition();
        // The shorter way round: from 350 to 10 degrees it turns by 20, not by -340.
        const float turn = std::remainder(pose.angle - solid.body->GetAngle(), 2 * b2_pi);
        // Written with a negation so that NaN also ends up in Follow, which rejects it. A changed
        // scale needs new fixtures, so that goes there too.
        if (!(way.Length() < LongestPush) || pose.scale != solid.scale) return Follow(body, matrix);
        Disturb(body);
        solid.nodeMatrix = matrix;
        // The speed that covers the way in exactly this step: 0.1 in 0.02 seconds is 5 a second.
        // Moved this way, the body pushes others aside instead of appearing inside them.
        solid.body->SetLinearVelocity((1 / seconds) * way);
        solid.body->SetAngularVelocity(turn / seconds);
        solid.driven = true;
    }

    /// The body was moved by the physics.
    void Lead(Body& body) {
        Body::Solid& solid = *body._solid;
        if (std::exchange(solid.driven, false)) {
            // A kinematic body keeps its speed, so without this it would slide on in the next
            // step. The node stays as code has set it.
            solid.body->SetLinearVelocity(b2Vec2_zero);
            solid.body->SetAngularVelocity(0);
            solid.position = solid.body->GetPosition();
            solid.angle = solid.body->GetAngle();
            return;
        }
        b2Vec2 position = solid.body->GetPosition();
        float angle = solid.body->GetAngle();
        // Bodies that rest don't write to their nodes, so rounding can't creep into these.
        if (position == solid.position && angle == solid.angle) return;
        Node& node = body.GetNode();
        if (angle != solid.angle) {
            Vec2 direction(std::cos(angle), std::sin(angle));
            // The angle is that of the x axis in the world, but the node wants it relative to its
            // parent. Passing a direction through the inverse also handles a scaled or mirrored
            // parent.
            if (node.Parent()) direction = node.Parent()->Matrix().Inverse().ApplyVector(direction);
            // On a mirrored node the x axis points backwards. Without a parent, scale.x = -1 at
            // rotation 0 gives a world angle of 180 degrees; negating the direction brings back 0.
            if (node.Scale().x < 0) direction = -direction;
            node.SetRotation(std::atan2(direction.y, direction.x) * Degrees);
        }
        node.SetWorldPosition(FromPhysics(position));
        solid.position = position;
        solid.angle = angle;
        // Read after the change, so that the next Synchronise doesn't take this move for one made
        // by code.
        solid.nodeMatrix = node.Matrix();
    }

    /// In a heap the last small movements pass from one body to the next for a long time. What touches
    /// something and hardly moves is slowed down, so that heaps come to rest softly and then sleep.
    static void Calm(Body& body) {
        b2Body& moving = *body._solid->body;
        if (body._options.kind != BodyKind::Dynamic || !moving.IsAwake()) return;
        bool isCalm = moving.GetLinearVelocity().LengthSquared() < CalmSpeed * CalmSpeed &&
                      std::abs(moving.GetAngularVelocity()) < CalmSpin;
        if (isCalm) {
            const b2ContactEdge* edge = moving.GetContactList();
            while (edge && !(edge->contact->IsTouching() && edge->contact->IsEnabled())) edge = edge->next;
            // Without a touching contact this becomes false: a body at the top of its flight is
            // slow as well, but must not be braked.
            isCalm = edge;
        }
        float extra = isCalm ? CalmDamping : 0;
        // Set in each step while the body is awake, so the extra damping goes away as soon as it
        // moves faster or loses contact.
        moving.SetLinearDamping(body._options.linearDamping + extra);
        moving.SetAngularDamping(body._options.angularDamping + extra);
    }

    /// Sleeping bodies wake by themselves when a dynamic body comes or goes, but not when a wall does.
    void Disturb(Body& body) {
        b2Body* moved = body._solid->body;
        if (moved->GetType() == b2_dynamicBody) {
            moved->SetAwake(true);
            return;
        }
        struct Wake : b2QueryCallback {
            bool ReportFixture(b2Fixture* fixture) override {
                fixture->GetBody()->SetAwake(true);
                return true;
            }
        } wake;
        for (b2Fixture* fixture = moved->GetFixtureList(); fixture; fixture = fixture->GetNext())
            _world.QueryAABB(&wake, fixture->GetAABB(0));
    }

    b2World _world;
    std::vector<Body*> _bodies;
    std::vector<Pair> _pairs;
    bool _pairsChanged = false;
    // How many loops over the pairs are under way, one inside the other.
    int _telling = 0;
};

namespace {

std::unique_ptr<PhysicsWorld> world;

// Creates the world on first use, so bodies can be switched on before Open. After Close, a call
// starts a new, empty world.
PhysicsWorld& World() {
    if (!world) world = std::make_unique<PhysicsWorld>();
    return *world;
}

}  // namespace

Body::Body(Options options) : _options(std::move(options)), _solid(std::make_unique<Solid>()) {}

Body::~Body() {
    if (_solid->body) World().Remove(*this);
}

void Body::OnEnabled() {
    World().Add(*this);
}
void Body::OnDisabled() {
    // The world may have been closed or replaced in the meantime; then the pointer is null and
    // there is nothing to remove.
    if (_solid->body) World().Remove(*this);
}

void Body::SetKind(BodyKind kind) {
    if (_options.kind == kind) return;
    _options.kind = kind;
    if (!_solid->body) return;
    _solid->body->SetType(Type(kind));
    // Neither damping nor contacts slow a kinematic body, so a speed left from its dynamic time
    // would carry it away forever.
    if (kind == BodyKind::Kinematic) {
        SetVelocity(Vec2(0));
        SetSpin(0);
    }
    World().MakeFixtures(*this);
}

void Body::SetShape(const Shape& shape) {
    _options.shape = shape;
    if (_solid->body) World().MakeFixtures(*this);
}

void Body::SetGravityScale(float scale) {
    _options.gravityScale = scale;
    if (!_solid->body) return;
    _solid->body->SetGravityScale(scale);
    // A sleeping body would ignore its new gravity until something else woke it.
    _solid->body->SetAwake(true);
}

void Body::SetCollides(bool collides) {
    if (std::exchange(_collides, collides) == collides || !_solid->body) return;
    // Making the fixtures again ends all contacts. ReportLeft then tells the partings at once
    // instead of after the next step. When collisions are switched on, Entered comes with the next
    // step.
    World().MakeFixtures(*this);
    if (!collides) World().ReportLeft(*this);
}

Vec2 Body::Velocity() const {
    return _solid->body ? FromPhysics(_solid->body->GetLinearVelocity()) : _solid->startVelocity;
}

// Values that aren't finite are ignored. While the body is switched off, the speed is kept and
// applied when it is switched on.
void Body::SetVelocity(Vec2 velocity) {
    if (!IsFinite(velocity)) return;
    if (_solid->body)
        _solid->body->SetLinearVelocity(ToPhysics(velocity));
    else
        _solid->startVelocity = velocity;
}

float Body::Spin() const {
    return _solid->body ? _solid->body->GetAngularVelocity() * Degrees : _solid->startSpin;
}

void Body::SetSpin(float degreesPerSecond) {
    if (!std::isfinite(degreesPerSecond)) return;
    if (_solid->body)
        _solid->body->SetAngularVelocity(degreesPerSecond / Degrees);
    else
        _solid->startSpin = degreesPerSecond;
}

void Body::Push(Vec2 impulse) {
    // The speed changes by the impulse divided by the mass, and the body wakes. While it is
    // switched off, the push is lost, not kept.
    if (_solid->body && IsFinite(impulse)) _solid->body->ApplyLinearImpulseToCenter(ToPhysics(impulse), true);
}

bool Body::IsAsleep() const {
    return _solid->body && !_solid->body->IsAwake();
}
float Body::Mass() const {
    return _solid->body ? _solid->body->GetMass() : 0;
}

// Computed from the options and the node, not from Box2D, so it also holds while the body is
// switched off or the node has just moved. A shape without usable pieces gives an empty box at the
// node's position.
Box Body::Bounds() const {
    Pose pose(GetNode().Matrix());
    b2Transform place(pose.position, b2Rot(pose.angle));
    b2AABB bounds{pose.position, pose.position};
    bool isFirst = true;
    ForEachPiece(_options.shape, pose.scale, [&](const b2Shape& shape, float) {
        b2AABB piece;
        shape.ComputeAABB(&piece, place, 0);
        if (shape.GetType() == b2Shape::e_polygon) {  // Without the skin that polygons have.
            b2Vec2 skin(shape.m_radius, shape.m_radius);
            piece = {piece.lowerBound + skin, piece.upperBound - skin};
        }
        if (std::exchange(isFirst, false))
            bounds = piece;
        else
            bounds.Combine(piece);
    });
    return {FromPhysics(bounds.lowerBound), FromPhysics(bounds.upperBound)};
}

namespace Physics {

void Open() {
    // Bodies still in the previous world are cut loose by its destructor and stay without physics
    // until they are switched on again.
    world = std::make_unique<PhysicsWorld>();
}
void Close() {
    world.reset();
}

void SetGravity(Vec2 gravity) {
    World().SetGravity(gravity);
}
void SetAutomatic(bool automatic) {
    World().automatic = automatic;
}
bool IsAutomatic() {
    return World().automatic;
}
void Synchronise() {
    World().Synchronise();
}

void Step(float seconds) {
    // Splits the time into equal steps no longer than about a fixed step: 2.5 fixed steps become
    // three of 0.83 each. The 0.01 forgives rounding, so 2.005 fixed steps run as two and not as
    // three. This works with or without automatic stepping and leaves the unspent time alone.
    int steps = std::max(1, int(std::ceil(seconds / Time::FixedStep - 0.01f)));
    for (int i = 0; i < steps; ++i) World().Step(seconds / float(steps));
}

void RunFrame(float delta) {
    PhysicsWorld& world = World();
    if (!world.automatic) return;
    // The time is rounded, so that frames a little shorter or longer than a step still get exactly one each.
    for (world.unspent += delta; world.unspent >= Time::FixedStep / 2; world.unspent -= Time::FixedStep)
        world.Step(Time::FixedStep);
}

int OverlapPoint(Vec2 point, uint16_t groups, std::vector<Body*>& found) {
    b2Vec2 at = ToPhysics(point);
    // The area is a single point; TestPoint then checks the real outline rather than its bounding
    // box.
    return World().Find({at, at}, groups, found, [&](b2Fixture& fixture) { return fixture.TestPoint(at); });
}

int OverlapCircle(Vec2 center, float radius, uint16_t groups, std::vector<Body*>& found) {
    b2CircleShape circle;
    circle.m_radius = radius;
    return World().FindTouching(circle, b2Transform(ToPhysics(center), b2Rot(0)), groups, found);
}

int OverlapBox(Vec2 center, Vec2 size, float degrees, uint16_t groups, std::vector<Body*>& found) {
    b2PolygonShape box;
    box.SetAsBox(size.x / 2, size.y / 2);
    // Removes the skin that Box2D puts around polygons, so the box finds only what its exact size
    // touches.
    box.m_radius = 0;
    return World().FindTouching(box, b2Transform(ToPhysics(center), b2Rot(degrees / Degrees)), groups, found);
}

RayHit RayCast(Vec2 from, Vec2 direction, float length, uint16_t groups) {
    float norm = glm::length(direction);
    // Box2D asserts that a ray has a length. The conditions are negated so that NaN also returns
    // the empty hit. The direction may have any length: (3, 4) with length 10 ends at from + (6,
    // 8).
    if (!(norm > 0) || !(length > 0)) return {};
    return World().RayCast(from, from + direction * (length / norm), groups);
}

}  // namespace Physics

}  // namespace engine
