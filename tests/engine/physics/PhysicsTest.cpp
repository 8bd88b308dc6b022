#include "engine/physics/Physics.h"

#include "engine/Headless.h"
#include "engine/physics/Body.h"
#include "engine/physics/CapsuleMover.h"
#include "engine/physics/DeterminismRun.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics2D.h"
#include "engine/render/Mesh.h"
#include "engine/render/SpriteRenderer.h"

#include <gmock/gmock.h>

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

MATCHER_P3(IsNear, x, y, z, "") { return Vector3f::Distance(arg, Vector3f(x, y, z)) < 0.05f; }

struct PhysicsTest : Headless {
    static SceneObject& AddBox(const char* name, Vector3f at, Vector3f size, const char* layer = "Default") {
        SceneObject& box = Scene::Create(name);
        box.SetPosition(at);
        box.SetLayer(Layers::Number(layer));
        box.Add<BoxCollider>().SetSize(size);
        return box;
    }
    static std::vector<std::string> Names(const BXList<RayHit>& hits) {
        std::vector<std::string> names;
        for (const RayHit& hit : hits) names.push_back(hit.Collider->Name());
        return names;
    }
};

TEST_F(PhysicsTest, RayHitsAreSortedAndUpToDate) {
    AddBox("far", {0, 0, 9}, {1, 1, 1}, "Terrain");
    SceneObject& near = AddBox("near", {0, 0, 5}, {1, 1, 1});
    AddBox("around", {}, {4, 4, 4});
    near.Get<BoxCollider>()->SetTrigger(true);
    const Physics::Cast ahead{{}, {0, 0, 2}};
    EXPECT_THAT(Names(Physics::CastRayAll(ahead)), ElementsAre("near", "far"))
        << "the ray starts inside the third collider";
    const auto hit = Physics::CastRay(ahead);
    EXPECT_THAT(hit->Point, IsNear(0, 0, 4.5f));
    EXPECT_THAT(hit->Normal, IsNear(0, 0, -1));
    EXPECT_FLOAT_EQ(hit->Distance, 4.5f);

    near.SetPosition({0, 0, 12});
    EXPECT_THAT(Names(Physics::CastRayAll(ahead)), ElementsAre("far", "near"))
        << "the near box was moved in this frame";
    std::array<RayHit, 1> buffer;
    EXPECT_EQ(Physics::CastRayInto(ahead, buffer), 1);
    EXPECT_EQ(buffer[0].Collider->Name(), "far") << "a full buffer keeps the nearest";
    EXPECT_THAT(Names(Physics::CastRayAll({{}, {0, 0, 1}, 8.4f})), IsEmpty());
    EXPECT_THAT(Names(Physics::CastRayAll({{}, {0, 0, 1}, 99, LayerMask::Of({"Default"})})), ElementsAre("near"));
    EXPECT_THAT(Names(Physics::CastRayAll({{}, {0, 0, 1}, 99, {~0u}, Triggers::Skipped})), ElementsAre("far"));
    // The side of the sphere touches an edge of the far box.
    EXPECT_NEAR(Physics::CastSphere({{0.9f, 0, 0}, {0, 0, 1}, 99, LayerMask::Of({"Terrain"})}, 0.5f)->Distance, 8.2f,
                0.1f);
    {
        const Physics::Suspension suspension;
        near.SetPosition({0, 0, 7});
        EXPECT_THAT(Names(Physics::CastRayAll(ahead)), ElementsAre("far", "near")) << "moves don't count yet";
    }
    near.SetActive(false);
    EXPECT_THAT(Names(Physics::CastRayAll(ahead)), ElementsAre("far"));
    EXPECT_THAT(near.Get<BoxCollider>()->Box().Center, IsNear(0, 0, 7))
        << "the box is up to date even if the object is inactive";
}

struct WalkerTest : PhysicsTest {
    WalkerTest() {
        AddBox("ground", {0, -0.5f, 0}, {40, 1, 40}, "Terrain");
        Walker.SetCenter({0, 1, 0});
        Walker.SetRadius(0.4f);
        Walker.SetHeight(2);
        Walker.GetObject().SetLayer(Layers::Number("ControllerCharacter"));
        Walker.Move({0, -0.1f, 0});
    }
    CapsuleMover& Walker = Scene::Create("walker").Add<CapsuleMover>();
    /// Moves in small steps, like a character from frame to frame. Returns the new position.
    Vector3f Walk(Vector3f offset) {
        constexpr int Steps = 40;
        for (int i = 0; i < Steps; ++i) Walker.Move(offset * (1.f / Steps) + Vector3f::down * 0.05f);
        return Walker.GetObject().Position();
    }
};

TEST_F(WalkerTest, SlidesAlongWallsAndIntoCorners) {
    EXPECT_TRUE(Walker.IsGrounded());
    AddBox("wall", {0, 1, 3.5f}, {40, 2, 1});
    EXPECT_THAT(Walk({2, 0, 5}), IsNear(2, 0, 2.6f));
    EXPECT_EQ(Walker.Sides(), CollisionSides::Sides | CollisionSides::Below);
    AddBox("second wall", {4.5f, 1, 0}, {1, 2, 40});
    EXPECT_THAT(Walk({5, 0, 5}), IsNear(3.6f, 0, 2.6f));
    AddBox("button", {0, 1, -3}, {40, 2, 1}, "UI");
    EXPECT_THAT(Walk({-3.6f, 0, -7.6f}), IsNear(0, 0, -5)) << "nothing collides with the layer UI";
}

TEST_F(WalkerTest, ClimbsStairsAndGentleSlopes) {
    for (int i = 0; i < 6; ++i) AddBox("step", {0, i * 0.25f, 2.5f + i * 0.5f}, {4, 0.25f, 0.5f});
    EXPECT_NEAR(Walk({0, 0, 4.75f}).Y, 1.375f, 0.05f);
    Walker.GetObject().SetPosition({10, 0, 0});
    SceneObject& slope = AddBox("slope", {10, 1.5f, 4}, {4, 0.2f, 6});
    slope.SetEulerAngles({-30, 0, 0});
    EXPECT_GT(Walk({0, 0, 4}).Y, 1);
    Walker.GetObject().SetPosition({10, 0, 0});
    slope.SetEulerAngles({-60, 0, 0});
    slope.SetPosition({10, 2.6f, 4});
    EXPECT_LT(Walk({0, 0, 4}).Y, 0.3f);
    AddBox("high step", {-10, 0.3f, 2}, {4, 0.6f, 2});
    Walker.GetObject().SetPosition({-10, 0, 0});
    EXPECT_LT(Walk({0, 0, 4}).Z, 0.7f) << "too high for a step";
}

TEST_F(WalkerTest, StaysOnAHillsideWhereverItIsPlaced) {
    const auto hill = base::Make<Mesh>();
    for (const Vector3f corner : {Vector3f(-5, 0, 20), {5, 0, 20}, {5, 4, 30}, {-5, 4, 30}})
        hill->Vertices.push_back({.Position = corner});
    hill->Parts = {{0, 1, 2, 0, 2, 3}};
    SceneObject& side = Scene::Create("hillside");
    side.SetLayer(Layers::Number("Terrain"));
    side.Add<MeshCollider>().SetSurface(hill);
    for (float z = 21; z < 29; z += 0.1f) {
        const float height = (z - 20) * 0.4f;
        Walker.GetObject().SetPosition({0, height, z}); // at ground height, so its round end is in the ground
        Walker.Move({0, -0.4f, 0});
        EXPECT_NEAR(Walker.GetObject().Position().Y, height, 0.1f);
    }
    // A capsule that is pushed into another character mustn't slip into the ground either.
    AddBox("other", {0, 2, 25.6f}, {1, 4, 1});
    for (float z = 24.4f; z < 25; z += 0.01f) {
        Walker.GetObject().SetPosition({0, (z - 20) * 0.4f, z});
        for (int i = 0; i < 5; ++i) Walker.Move({0.01f, -0.4f, 0.01f});
        EXPECT_GT(Walker.GetObject().Position().Y, 1.5f) << z;
    }
}

/// Where two triangles of a wall meet, the capsule's round end can mistake it for a slope.
TEST_F(WalkerTest, NeverClimbsAWallThatItSlidesAlong) {
    const auto face = base::Make<Mesh>();
    for (const Vector3f corner : {Vector3f(-8, -1, 2), {8, -1, 2}, {8, 3, 2}, {-8, 3, 2}})
        face->Vertices.push_back({.Position = corner});
    face->Parts = {{0, 2, 1, 0, 3, 2}};
    SceneObject& wall = Scene::Create("wall");
    wall.SetLayer(Layers::Number("Location"));
    wall.Add<MeshCollider>().SetSurface(face);
    wall.SetEulerAngles({0, 7, 0});
    for (float step = 0.1f; step < 2; step += 0.1f)
        for (const float side : {-1.f, 1.f}) {
            Walker.GetObject().SetPosition({-5 * side, 0, 0});
            float highest = 0;
            for (float distance = 0; distance < 10; distance += step) {
                Walker.Move({step * side, -0.2f, step});
                highest = std::max(highest, Walker.GetObject().Position().Y);
            }
            EXPECT_LT(highest, 0.2f) << step << " " << side;
        }
}

TEST(PhysicsAndNavigation, TheSameInputGivesTheSameMovementToTheBit) {
    // The Walkers benchmark checks the same in a release build.
    EXPECT_EQ(DeterminismRun::Run(), DeterminismRun::ExpectedHash);
}

struct TriggerLogger : Component, ITriggerListener, IContactListener {
    void OnTriggerEnter(Collider& other) override { CallLog::Add(Name() + " enter " + other.Name()); }
    void OnTriggerExit(Collider& other) override { CallLog::Add(Name() + " exit " + other.Name()); }
    void OnContact(const Contact& contact) override {
        CallLog::Add(Name() + " hits " + contact.Other.Name() + (contact.Normal.Y > 0.9f ? " from above" : ""));
    }
    RECORD(TriggerLogger)
};
DESCRIBE(TriggerLogger, Base<Component>)

TEST_F(WalkerTest, TriggersNoticeWalkersThatEnterAndLeave) {
    SceneObject& gate = AddBox("gate", {0, 1, 4}, {2, 2, 2});
    gate.Get<BoxCollider>()->SetTrigger(true);
    gate.Add<TriggerLogger>();
    App->Step(0.02);
    Walk({0, 0, 4});
    App->Step(0.02);
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("gate enter walker"));
    Walk({0, 0, 4});
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("gate exit walker"));
    Walk({0, 0, -4});
    App->Step(0.02);
    Walker.SetOn(false);
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("gate enter walker"))
        << "deactivated colliders don't raise exit events";
}

TEST_F(PhysicsTest, AnEnabledTriggerFindsObjectsInsideIt) {
    SceneObject& camp = AddBox("camp", {9, 1, 0}, {3, 2, 3});
    camp.Get<BoxCollider>()->SetTrigger(true);
    camp.Add<TriggerLogger>();
    camp.SetActive(false);
    AddBox("tent", {9, 1, 1}, {1, 1, 1}); // never moves, so triggers ignore it
    for (const char* name : {"c", "a", "b"}) {
        SceneObject& guard = Scene::Create(name);
        guard.SetPosition({9, 1, 0});
        guard.Add<CapsuleMover>();
    }
    App->Step(0.02);
    camp.SetActive(true);
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("camp enter c", "camp enter a", "camp enter b")) << "the oldest first";
}

TEST_F(PhysicsTest, BodiesFallAndReportCollisions) {
    AddBox("ground", {0, -0.5f, 0}, {40, 1, 40}, "Terrain");
    SceneObject& head = AddBox("head", {0, 2, 0}, {0.4f, 0.4f, 0.4f});
    auto& body = head.Add<Body>();
    head.Add<TriggerLogger>();
    for (int i = 0; i < 25; ++i) App->Step(0.02);
    EXPECT_NEAR(head.Position().Y, 2 - 9.81f / 8, 0.1f);
    for (int i = 0; i < 75; ++i) App->Step(0.02);
    EXPECT_NEAR(head.Position().Y, 0.2f, 0.05f);
    EXPECT_THAT(CallLog::PopLines(), testing::Contains("head hits ground from above"));
    body.AddImpulse({0, 5, 0});
    EXPECT_NEAR(body.Velocity().Y, 5, 0.3f);
    body.SetKinematic(true);
    const Vector3f fixedPosition = head.Position();
    for (int i = 0; i < 10; ++i) App->Step(0.02);
    EXPECT_EQ(head.Position(), fixedPosition);
    EXPECT_TRUE(Physics::CastRay({{0, 9, 0}, Vector3f::down})->Collider->Name() == "head") << "raycasts hit it";
}

TEST_F(PhysicsTest, JointsHoldLimbsAndRespectTheirLimits) {
    SceneObject& trunk = AddBox("trunk", {0, 3, 0}, {0.3f, 0.5f, 0.3f}, "Ragdoll");
    trunk.Add<Body>().SetKinematic(true);
    const auto addLimb = [](SceneObject& holder, Vector3f at) -> SceneObject& {
        SceneObject& limb = Scene::Create("limb", holder);
        limb.SetLocalPosition(at);
        limb.SetLayer(Layers::Number("Ragdoll"));
        auto& bone = limb.Add<BoxCollider>();
        bone.SetCenter({0, 0, 0.2f});
        bone.SetSize({0.1f, 0.1f, 0.4f});
        limb.Add<Body>();
        auto& joint = limb.Add<Joint>();
        joint.Lowest = {-10, 0, 0};
        joint.Highest = {60, 0, 0};
        return limb;
    };
    SceneObject& arm = addLimb(trunk, {0, 0.2f, 0.1f});
    SceneObject& hand = addLimb(arm, {0, 0, 0.4f});
    for (int i = 0; i < 200; ++i) App->Step(0.02);
    EXPECT_THAT(arm.Position(), IsNear(0, 3.2f, 0.1f)) << "the joint holds the arm";
    EXPECT_NEAR(Vector3f::Angle(arm.Forward(), Vector3f::forward), 60, 3) << "its own weight pulls it down";
    EXPECT_LT(arm.Forward().Y, 0);
    EXPECT_NEAR(Vector3f::Distance(hand.Position(), arm.Position()), 0.4f, 0.02f);

    trunk.SetEulerAngles({180, 0, 0});
    for (int i = 0; i < 200; ++i) App->Step(0.02);
    EXPECT_NEAR(Vector3f::Angle(arm.Forward(), trunk.Forward()), 10, 3)
        << "the joint bends less in the other direction";

    arm.Get<Body>()->SetOn(false);
    hand.Get<Body>()->AddVelocity({0, 0, 1});
    for (int i = 0; i < 50; ++i) App->Step(0.02);
    EXPECT_LT(hand.Position().Y, 2) << "the joint is gone";
}

TEST_F(PhysicsTest, FingersHitTheFrontmostFlatColliderFirst) {
    const auto add = [](const char* name, float z, int32_t order) -> SceneObject& {
        SceneObject& object = Scene::Create(name);
        object.SetPosition({1, 0, z});
        object.SetLayer(Layers::Number("UI"));
        object.Add<BoxCollider2D>().Size = {2, 2};
        object.Add<SpriteRenderer>().SortingOrder = order;
        return object;
    };
    add("back", 5, 9);
    add("low", 1, 0);
    add("high", 1, 1);
    std::array<RayHit2D, 15> hits;
    const auto findAt = [&](Vector2f point) {
        std::vector<std::string> names;
        const int32_t count = Physics2D::PointInto(point, LayerMask::Of({"UI"}), hits);
        for (int32_t i = 0; i < count; ++i) names.push_back(hits[i].Collider->Name());
        return names;
    };
    EXPECT_THAT(findAt({1.9f, 0}), ElementsAre("high", "low", "back"));
    EXPECT_THAT(findAt({2.1f, 0}), IsEmpty());
    SceneObject& star = Scene::Create("star");
    star.SetLayer(Layers::Number("UI"));
    star.SetEulerAngles({0, 0, 90});
    star.Add<PolygonCollider2D>().Points = {{0, 0}, {4, 0}, {0, 1}};
    EXPECT_THAT(findAt({-0.1f, 3}), ElementsAre("star"));
    EXPECT_THAT(findAt({-0.5f, 3}), IsEmpty());
    star.Get<PolygonCollider2D>()->SetOn(false);
    auto& circle = star.Add<CircleCollider2D>();
    circle.Offset = {0, -8}; // moves the circle 8 to the right, since the object is rotated
    EXPECT_EQ(Physics2D::RayInto({5, 0}, {1, 0}, 9, LayerMask::Of({"UI"}), hits), 1);
    EXPECT_NEAR(hits[0].Point.X, 7.5f, 0.001f);
    EXPECT_THAT(circle.Box().Center, IsNear(8, 0, 0));
}

}
}
