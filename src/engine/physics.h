#pragma once

#include <memory>
#include <vector>

#include "engine/node.h"

namespace engine {

enum class BodyKind { Static, Kinematic, Dynamic };

/// A body's shape, in the node's own units; the node's scale applies.
struct Shape {
    enum class Kind { Circle, Box, Polygon, Capsule };
    Kind kind = Kind::Circle;
    float radius = 0.5f;
    Vec2 size{1};
    std::vector<Vec2> points;  ///< Convex, at most 8.
    Vec2 offset{0};

    static Shape Circle(float radius, Vec2 offset = Vec2(0));
    static Shape Rectangle(Vec2 size, Vec2 offset = Vec2(0));
    static Shape Polygon(std::vector<Vec2> points);
    /// Upright; a rectangle with round ends.
    static Shape Capsule(Vec2 size, Vec2 offset = Vec2(0));
};

class Body;

struct Contact {
    Body& other;
    Vec2 point;
    float speed;  ///< How fast the two met.
};

/// A node that falls, is pushed or stands in the way. Contacts are delivered after the step, so their
/// handlers may move, merge and destroy anything. Positions set by code are seen by the next query and the
/// next step. When a body is switched off or destroyed, the bodies that touched it are told that it left.
class Body : public Component {
  public:
    struct Options {
        BodyKind kind = BodyKind::Dynamic;
        Shape shape;
        float density = 1, friction = 0.4f, bounce = 0.1f;
        float linearDamping = 0, angularDamping = 0.05f, gravityScale = 1;
        uint16_t group = 1;  ///< One bit: the group of this body.
        uint16_t collidesWith = 0xffff;
        bool sensor = false;  ///< Notices others without pushing them.
        bool fixedRotation = false;
        /// A kinematic body that code moves, such as a shaken box: it takes along what lies on it and pushes
        /// what is in its way, instead of appearing among the others. Queries find it where the last step
        /// left it.
        bool pushes = false;
    };
    explicit Body(Options options);
    ~Body() override;

    /// The first contact with another body that pushes back; never with a sensor.
    Signal<const Contact&> Touched;
    /// Raised after every step in which the two touch and push back, the first one included.
    Signal<Body&> Touching;
    /// Raised on both bodies, sensors or not, once each, however many contacts the two have.
    Signal<Body&> Entered, Left;

    const Options& GetOptions() const { return _options; }
    /// A body that becomes kinematic stops where it is.
    void SetKind(BodyKind kind);
    void SetShape(const Shape& shape);
    void SetGravityScale(float scale);
    /// False: the body moves on, but nothing touches it and no query finds it.
    void SetCollides(bool collides);
    bool Collides() const { return _collides; }

    Vec2 Velocity() const;
    void SetVelocity(Vec2 velocity);
    float Spin() const;
    void SetSpin(float degreesPerSecond);
    void Push(Vec2 impulse);
    bool IsAsleep() const;
    float Mass() const;
    /// The shape's bounds in the world.
    Box Bounds() const;

  protected:
    void OnEnabled() override;
    void OnDisabled() override;

  private:
    friend class PhysicsWorld;
    struct Solid;
    Options _options;
    std::unique_ptr<Solid> _solid;
    bool _collides = true;
};

namespace Physics {
constexpr uint16_t Everything = 0xffff;
void SetGravity(Vec2 gravity);
/// False: only Step moves the bodies.
void SetAutomatic(bool automatic);
bool IsAutomatic();
void Step(float seconds);
/// Brings positions set by code into the physics now; queries and steps do it themselves.
void Synchronise();

// Queries fill the given list, the topmost drawn body first, and return how many they found.
int OverlapPoint(Vec2 world, uint16_t groups, std::vector<Body*>& found);
int OverlapCircle(Vec2 world, float radius, uint16_t groups, std::vector<Body*>& found);
int OverlapBox(Vec2 center, Vec2 size, float degrees, uint16_t groups, std::vector<Body*>& found);
struct RayHit {
    Body* body = nullptr;
    Vec2 point{0}, normal{0};
    float distance = 0;
};
RayHit RayCast(Vec2 from, Vec2 direction, float length, uint16_t groups);

/// Makes as many fixed steps as the frame's time holds; the engine's loop calls it.
void RunFrame(float delta);
void Open();
void Close();
}  // namespace Physics

}  // namespace engine
