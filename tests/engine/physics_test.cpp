/*
 * Tests bodies, contacts and queries by building small scenes and stepping them at the fixed rate.
 * A test adds nodes with bodies through Add, lets Run advance the simulation and then reads
 * positions, sleep, events or query results. Many of them share a floor whose top lies at -4, from
 * which the expected heights follow. Moving a node from code must reach its body without a step in
 * between, while contacts begin only in a step. The fixture opens the stage and physics for each
 * test and fails it if an error was logged.
 */
#include "engine/physics.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>

#include "engine/log.h"
#include "engine/stage.h"
#include "engine/time.h"

using namespace engine;
using testing::ElementsAre;

namespace {

class PhysicsTest : public testing::Test {
  protected:
    PhysicsTest() {
        Stage::Open();
        Physics::Open();
    }
    // Physics closes last, after the stage that holds the bodies. Errors logged while either
    // closes count as well.
    ~PhysicsTest() override {
        Stage::Close();
        Physics::Close();
        EXPECT_EQ(log::ErrorCount(), _errors);
    }

    // The position is set before the body is added, so the body starts there. It is local to the
    // parent, or to the scene when none is given.
    Body& Add(Vec2 position, Body::Options options = {}, Node* parent = nullptr) {
        Node& node = (parent ? *parent : Stage::Scene()).AddChild("body");
        node.SetPosition(position);
        return node.Add<Body>(options);
    }
    // The rectangle is 1 high and placed by its centre, so the centre lies half a unit below the
    // wanted top.
    Body& AddFloor(float top = -4) {
        return Add({0, top - 0.5f}, {.kind = BodyKind::Static, .shape = Shape::Rectangle({20, 1})});
    }
    // The number of frames is cut to a whole number: Run(0.5f) makes 30 of them.
    static void Run(float seconds) {
        for (int i = 0; i < int(seconds * 60); ++i) Physics::RunFrame(Time::FixedStep);
    }

  private:
    int _errors = log::ErrorCount();
};

TEST_F(PhysicsTest, EveryShapeComesToRestWhereItTouches) {
    AddFloor();
    struct Case {
        Shape shape;
        float height;  ///< Of the centre above the floor.
    };
    // The height is the distance from the centre to the lowest point: the radius, half the
    // rectangle or capsule, or 0.4 for the triangle, whose base lies at -0.4.
    const Case cases[] = {{Shape::Circle(0.5f), 0.5f},
                          {Shape::Rectangle({1, 0.6f}), 0.3f},
                          {Shape::Polygon({{-0.5f, -0.4f}, {0.5f, -0.4f}, {0, 0.8f}}), 0.4f},
                          {Shape::Capsule({0.6f, 1.4f}), 0.7f}};
    std::vector<Body*> bodies;
    // Goes up by 1.5 before each use, so the bodies stand at -2.5, -1, 0.5 and 2 without touching.
    // Their rotation is fixed, since a body that tipped over would rest at another height.
    float x = -4;
    for (const Case& c : cases)
        bodies.push_back(&Add({x += 1.5f, -2}, {.shape = c.shape, .fixedRotation = true}));
    Run(4);
    for (size_t i = 0; i < bodies.size(); ++i) {
        SCOPED_TRACE(i);
        EXPECT_NEAR(bodies[i]->GetNode().WorldPosition().y, -4 + cases[i].height, 0.03f);
        EXPECT_TRUE(bodies[i]->IsAsleep());
        EXPECT_NEAR(bodies[i]->Bounds().min.y, -4, 0.03f);
    }
}

TEST_F(PhysicsTest, NodesFollowTheirBodiesUnderTurnedScaledAndMirroredParents) {
    AddFloor();
    // One parent shrinks evenly and the other doubles and mirrors, which reverses the sense of
    // turning between node and world.
    for (Vec2 scale : {Vec2(0.5f), Vec2(-2, 2)}) {
        Node& parent = Stage::Scene().AddChild("parent");
        parent.SetPosition({1, 2});
        parent.SetRotation(30);
        parent.SetScale(scale);
        Body& body = Add({0, 0}, {.shape = Shape::Rectangle({1, 0.5f})}, &parent);
        body.GetNode().SetRotation(40);
        body.SetSpin(90);
        Affine before = body.GetNode().Matrix();
        Run(0.5f);
        Affine after = body.GetNode().Matrix();
        // Gravity acts in the world, so the body falls straight down although its parent is turned
        // by 30 degrees.
        EXPECT_NEAR(body.GetNode().WorldPosition().x, 1, 1e-3f);
        EXPECT_LT(body.GetNode().WorldPosition().y, 1.5f);
        // Half a second at 90 degrees a second, less the damping.
        float turned = std::atan2(after.b, after.a) - std::atan2(before.b, before.a);
        // The difference of two atan2 results can be off by a full turn, and remainder folds it
        // back to within half a turn. It must be +45 degrees in the world even under the mirrored
        // parent.
        EXPECT_NEAR(std::remainder(turned, 6.2831853f) * 57.29578f, 45, 1);
        // The first column of the matrix has the length of the x scale, so physics must write back
        // the turn without disturbing the scale.
        EXPECT_NEAR(std::hypot(after.a, after.b), std::abs(scale.x), 1e-4f);
        Run(3);
        EXPECT_TRUE(body.IsAsleep());
        EXPECT_NEAR(body.Bounds().min.y, -4, 0.03f);
        parent.Destroy();
    }
}

TEST_F(PhysicsTest, WhatCodeMovedIsSeenByTheNextQueryAndStep) {
    AddFloor();
    Body& body = Add({0, 0}, {.shape = Shape::Circle(0.5f)});
    std::vector<Body*> found;
    // No step runs between a change and the query, so the query itself has to take in what code
    // moved.
    auto isAt = [&](Vec2 point) { return Physics::OverlapPoint(point, Physics::Everything, found) == 1; };
    EXPECT_TRUE(isAt({0, 0}));
    body.GetNode().SetPosition({3, 1});
    EXPECT_FALSE(isAt({0, 0}));
    EXPECT_TRUE(isAt({3, 1}));
    body.GetNode().SetScale(3);
    // Scaled by 3, the radius is 1.5 and reaches from x = 3 to 4.5.
    EXPECT_TRUE(isAt({4.4f, 1}));
    body.GetNode().SetScale(0);
    EXPECT_FALSE(isAt({3, 1})) << "nothing is left to touch";
    body.GetNode().SetScale(1);
    // Moving an ancestor counts too: local (3, 1) under a scene at (-3, 0) is (0, 1) in the world.
    Stage::Scene().SetPosition({-3, 0});
    EXPECT_TRUE(isAt({0, 1}));
    body.SetCollides(false);
    EXPECT_FALSE(isAt({0, 1}));
    // Read while the body does not collide, and it must be the same once it does again.
    float mass = body.Mass();
    body.SetCollides(true);
    EXPECT_EQ(body.Mass(), mass);
    EXPECT_TRUE(isAt({0, 1}));

    Run(4);
    ASSERT_TRUE(body.IsAsleep());
    // Moving the node has to wake the sleeping body, or it would hang in the air at y = 1.
    body.GetNode().SetPosition({3, 1});
    Run(0.2f);
    EXPECT_LT(body.GetNode().Position().y, 1);
}

TEST_F(PhysicsTest, SleepersNoticeWhenAWallComesOrGoes) {
    Body& floor = AddFloor();
    Body& body = Add({0, -3.5f}, {.shape = Shape::Circle(0.5f)});
    Run(2);
    ASSERT_TRUE(body.IsAsleep());
    int entered = 0;
    Body& box = Add({0, 5}, {.kind = BodyKind::Static, .shape = Shape::Rectangle({3, 3}), .sensor = true});
    auto connection = box.Entered.Subscribe([&](Body&) { ++entered; });
    // The sensor now spans -4.5 to -1.5 and so covers the sleeping ball, which must be noticed
    // although it does not move itself.
    box.GetNode().SetPosition({0, -3});
    Run(0.1f);
    EXPECT_EQ(entered, 1);
    Run(2);
    ASSERT_TRUE(body.IsAsleep());
    // With its support gone the ball must wake and fall from -3.5.
    floor.GetNode().SetPosition({0, -8});
    Run(0.3f);
    EXPECT_LT(body.GetNode().Position().y, -3.6f);
}

/// Notes the events of a body.
struct Witness {
    // The handlers hold this, so a witness must stay where it was made: a copy's handlers would
    // still write to the first one.
    Witness(Body& body, const std::string& name) {
        connections.push_back(
            body.Entered.Subscribe([this, name](Body&) { heard.push_back(name + " entered"); }));
        connections.push_back(body.Left.Subscribe([this, name](Body&) { heard.push_back(name + " left"); }));
        connections.push_back(
            body.Touched.Subscribe([this, name](const Contact&) { heard.push_back(name + " touched"); }));
    }
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }
    std::vector<std::string> heard;
    // Declared after heard and so destroyed before it, which means the connections go while the
    // list that their handlers write to still exists.
    std::vector<Connection> connections;
};

TEST_F(PhysicsTest, ContactsAreToldOnceHoweverTheBodyEndsThem) {
    AddFloor();
    // Four ways to end a contact from code, outside of a step.
    const std::vector<std::pair<const char*, std::function<void(Body&)>>> ends = {
        {"switched off", [](Body& body) { body.SetEnabled(false); }},
        {"deactivated", [](Body& body) { body.GetNode().SetActive(false); }},
        {"destroyed", [](Body& body) { body.GetNode().Destroy(); }},
        {"no longer colliding", [](Body& body) { body.SetCollides(false); }}};
    for (const auto& [name, end] : ends) {
        SCOPED_TRACE(name);
        Body& box =
            Add({0, -3}, {.kind = BodyKind::Static, .shape = Shape::Rectangle({3, 2}), .sensor = true});
        Witness witness(box, "box");
        Body& body = Add({0, -3}, {.shape = Shape::Capsule({0.6f, 1.4f})});
        EXPECT_THAT(witness.Heard(), ElementsAre()) << "only a step tells";
        Run(0.1f);
        EXPECT_THAT(witness.Heard(), ElementsAre("box entered"));
        // Neither a new scale nor a new shape may tell an end and a new start, as long as the body
        // still overlaps the box.
        body.GetNode().SetScale(1.1f);
        body.SetShape(Shape::Circle(0.4f));
        Run(0.1f);
        EXPECT_THAT(witness.Heard(), ElementsAre()) << "another shape is still the same body";
        // The end is told inside this call, without waiting for a step, and the next step must not
        // tell it again.
        end(body);
        EXPECT_THAT(witness.Heard(), ElementsAre("box left"));
        Run(0.1f);
        EXPECT_THAT(witness.Heard(), ElementsAre());
        // The bodies that were only switched off stay in the scene, but they no longer collide and
        // so do not enter the box of the next round.
        box.GetNode().Destroy();
    }
}

TEST_F(PhysicsTest, HandlersOfAContactMayMergeAndDestroy) {
    AddFloor();
    int merges = 0;
    float speed = 0;
    std::vector<Connection> connections;
    std::vector<Ref<Body>> bodies;
    // Neighbours in height are 0.9 apart and 0.8 across, so no two balls touch at first and they
    // meet only by falling.
    for (int i = 0; i < 12; ++i) {
        Body& body = Add({float(i % 3) * 0.3f, float(i) * 0.9f - 3}, {.shape = Shape::Circle(0.4f)});
        bodies.push_back(&body);
        // The handler holds a reference that empties itself, because the ball may be destroyed by
        // another ball's merge.
        connections.push_back(body.Touched.Subscribe([&, self = Ref<Body>(&body)](const Contact& contact) {
            // The floor and the small rectangles left by merges are touched as well and must not
            // merge.
            if (contact.other.GetOptions().shape.kind != Shape::Kind::Circle) return;
            ++merges;
            speed = std::max(speed, contact.speed);
            Vec2 place = contact.point;
            // Both partners go and a new body arrives in the middle of telling contacts. The other
            // ball's handler must not run for the same contact afterwards, or the merge would
            // count twice.
            contact.other.GetNode().Destroy();
            self->GetNode().Destroy();
            Add(place, {.shape = Shape::Rectangle({0.2f, 0.2f})});
        }));
    }
    for (int i = 0; i < 300; ++i) {
        Physics::RunFrame(Time::FixedStep);
        Stage::Sweep();
    }
    EXPECT_GE(merges, 3);
    EXPECT_GT(speed, 0.5f);
    // Each merge empties exactly two references, so a ball that merged twice or vanished otherwise
    // would upset the balance.
    EXPECT_EQ(std::count(bodies.begin(), bodies.end(), nullptr), 2 * merges);
}

TEST_F(PhysicsTest, QueriesAnswerTheTopmostDrawnFirstAndOnlyTheirGroups) {
    Physics::SetGravity({0, 0});
    std::vector<Body*> bodies, found;
    for (int i = 0; i < 4; ++i)
        bodies.push_back(&Add({0, 0}, {.shape = Shape::Circle(1), .group = uint16_t(i == 3 ? 2 : 1)}));
    bodies[0]->GetNode().SetOrder(5);
    bodies[1]->GetNode().SetLayer(Layer::Background);
    EXPECT_EQ(Physics::OverlapPoint({0.5f, 0}, 1, found), 3);
    // The layer outranks the order: body 1 leads by its layer, body 0 follows with order 5, and
    // body 2 comes last. Moved to the pop-ups, body 2 leads.
    EXPECT_THAT(found, ElementsAre(bodies[1], bodies[0], bodies[2]));
    bodies[2]->GetNode().SetLayer(Layer::PopUps);
    // At 1.2 with radius 0.3 the circle reaches in to 0.9, inside the radius of 1. At 1.4 it ends
    // at 1.1 and misses.
    EXPECT_EQ(Physics::OverlapCircle({1.2f, 0}, 0.3f, Physics::Everything, found), 4);
    EXPECT_EQ(found[0], bodies[2]);
    EXPECT_EQ(Physics::OverlapCircle({1.4f, 0}, 0.3f, Physics::Everything, found), 0);
    // A box standing on its corner reaches further.
    EXPECT_EQ(Physics::OverlapBox({1.4f, 0}, {1, 1}, 0, 2, found), 1);
    // Half the box is 0.5, so it ends at 1.1 and misses. Turned by 45 degrees its corner reaches
    // 0.707 and comes to 0.893, inside the circle.
    EXPECT_EQ(Physics::OverlapBox({1.6f, 0}, {1, 1}, 0, 2, found), 0);
    EXPECT_EQ(Physics::OverlapBox({1.6f, 0}, {1, 1}, 45, 2, found), 1);

    // The direction has length 2, yet the distance is 4 in world units, from -5 to the edge at -1.
    // A ray of length 3 ends at -2, short of the circle.
    auto hit = Physics::RayCast({-5, 0}, {2, 0}, 10, 2);
    EXPECT_EQ(hit.body, bodies[3]);
    EXPECT_NEAR(hit.distance, 4, 1e-3f);
    EXPECT_NEAR(hit.normal.x, -1, 1e-3f);
    EXPECT_EQ(Physics::RayCast({-5, 0}, {1, 0}, 3, 2).body, nullptr);
}

TEST_F(PhysicsTest, SenselessSizesAndPlacesHarmNobody) {
    // Eleven values for size and distance, six shapes and two kinds make 1452 bodies, each
    // simulated, changed to odd values and simulated again.
    const float odd[] = {0, -1, 1e-30f, 1e-3f, 0.011f, 300, 999, 1e9f, 1e30f, INFINITY, NAN};
    for (float size : odd)
        for (float far : odd)
            for (const Shape& shape : {Shape::Circle(size, {far, 0}), Shape::Rectangle({size, 1}, {0, far}),
                                       Shape::Capsule({size, far}), Shape::Capsule({0.5f, size}, {far, far}),
                                       Shape::Rectangle({size, 0.02f}, {far, far}),
                                       Shape::Polygon({{0, 0}, {size, 0}, {far, size}, {size, far}})})
                for (auto kind : {BodyKind::Dynamic, BodyKind::Static}) {
                    Body& body = Add({100, 0}, {.kind = kind, .shape = shape});
                    Run(0.05f);
                    body.GetNode().SetScale(size);
                    body.GetNode().SetPosition({far, 50});
                    body.SetVelocity({size, far});
                    Run(0.05f);
                    // The result is not looked at, since the call only has to return.
                    body.Bounds();
                    body.GetNode().Destroy();
                }
    // An ordinary ball must still fall and rest at -4 + 0.5 = -3.5, which would fail if an odd
    // value had spread through the simulation.
    AddFloor();
    const Body& ball = Add({0, -3}, {.shape = Shape::Circle(0.5f)});
    Run(1);
    EXPECT_NEAR(ball.GetNode().WorldPosition().y, -3.5f, 0.1f);
}

TEST_F(PhysicsTest, AHeapOfStickersComesToRestAndStaysThere) {
    AddFloor();
    for (float side : {-3.3f, 3.3f})
        Add({side, 5}, {.kind = BodyKind::Static, .shape = Shape::Rectangle({1, 30})});
    std::vector<Body*> bodies;
    for (int i = 0; i < 150; ++i) {
        Shape shape = Shape::Circle(0.3f);
        // Every third body is a circle, and the others are polygons with 5 to 8 corners and
        // varying flatness. They start in rows of seven between walls whose inner faces lie at
        // -2.8 and 2.8.
        if (i % 3 != 0) {
            std::vector<Vec2> outline;
            for (int corner = 0; corner < 5 + i % 4; ++corner) {
                float angle = 6.2831853f * float(corner) / float(5 + i % 4);
                outline.push_back(
                    Vec2(std::cos(angle) * 0.36f, std::sin(angle) * (0.2f + 0.04f * float(i % 5))));
            }
            shape = Shape::Polygon(outline);
        }
        bodies.push_back(&Add({float(i % 7) * 0.8f - 2.4f, float(i / 7) * 0.8f - 3}, {.shape = shape}));
    }
    Run(15);
    std::vector<Vec2> rest;
    for (Body* body : bodies) {
        EXPECT_TRUE(body->IsAsleep());
        rest.push_back(body->GetNode().WorldPosition());
    }
    Run(1);
    for (size_t i = 0; i < bodies.size(); ++i) {
        // Compared exactly, because a sleeping body must not creep at all.
        EXPECT_EQ(bodies[i]->GetNode().WorldPosition(), rest[i]);
        EXPECT_GT(rest[i].y, -4);
    }
}

TEST_F(PhysicsTest, AShakenBoxTakesItsContentAlong) {
    Body& box =
        Add({0, -4.5f}, {.kind = BodyKind::Kinematic, .shape = Shape::Rectangle({6, 1}), .pushes = true});
    Body& wall =
        Add({-2, -3}, {.kind = BodyKind::Kinematic, .shape = Shape::Rectangle({1, 2}), .pushes = true});
    // With radius 0.3 the ball just touches the box's top at -4 and the wall's right face at -1.5.
    Body& ball = Add({-1.2f, -3.7f}, {.shape = Shape::Circle(0.3f)});
    int touches = 0;
    ball.Touching.SubscribeForever([&](Body& other) { touches += &other == &box; });
    Run(1);
    EXPECT_GT(touches, 40) << "told in every step";
    for (int i = 0; i < 60; ++i) {
        // Both are moved through their nodes by the same step, so the corner in which the ball
        // lies keeps its shape.
        for (Body* body : {&box, &wall})
            body->GetNode().SetWorldPosition(body->GetNode().WorldPosition() + Vec2(0.03f, 0.02f));
        Run(1.0f / 60);
        // The ball starts 0.8 from each centre, so it may sink in by no more than 0.05.
        ASSERT_GT(ball.GetNode().WorldPosition().y, box.GetNode().WorldPosition().y + 0.75f);
        ASSERT_GT(ball.GetNode().WorldPosition().x, wall.GetNode().WorldPosition().x + 0.75f);
    }
    // Sixty moves of 0.03 make 1.8: the box stays where code puts it, and being moved that way
    // leaves it no velocity.
    EXPECT_NEAR(box.GetNode().WorldPosition().x, 1.8f, 1e-3f);
    EXPECT_EQ(box.Velocity(), Vec2(0));
}

}  // namespace
