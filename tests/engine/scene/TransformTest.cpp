/*
 * Checks position, rotation and scale of scene objects that hang under one another. A test sets
 * the parent or the child through one call, in world or local space, and reads the result through
 * another, so both have to agree. The numbers rest on Z being forward, X right and Y up. The last
 * test is about boxes and needs no scene.
 */
#include "engine/Headless.h"
#include "engine/scene/Bounds.h"

namespace engine {
namespace {

// Rotations give rounded numbers, so an expected 0 may come out as a tiny value. An exact
// comparison would fail.
MATCHER_P(IsNear, expected, "") { return Vector3f::Distance(arg, expected) < 0.001f; }

struct TransformTest : Headless {
    // Parent has to be declared before Child: members are initialised in this order, and Child is
    // created with it.
    SceneObject& Parent = Scene::Create("parent");
    SceneObject& Child = Scene::Create("child", Parent);
};

TEST_F(TransformTest, AnglesArePitchYawAndRollInDegrees) {
    Child.SetEulerAngles({0, 90, 0});
    EXPECT_THAT(Child.Forward(), IsNear(Vector3f::right));
    Child.SetEulerAngles({90, 0, 0});
    EXPECT_THAT(Child.Forward(), IsNear(Vector3f::down));
    Child.SetEulerAngles({0, 0, 90});
    EXPECT_THAT(Child.Right(), IsNear(Vector3f::up));
}

// Looking straight down, yaw and roll turn about the same axis in opposite directions: 40 - 10 =
// 30. Looking straight up, they add up: 40 + 10 = 50. A pitch of 100 has passed the vertical, so
// it is read as 80 with yaw and roll at 180.
TEST_F(TransformTest, AnglesAreReadAsValuesFrom0To360) {
    // Several sets of angles describe the same rotation. The pitch is read as at most 90 degrees up or down. If it is
    // exactly that, the roll becomes part of the yaw.
    const std::pair<Vector3f, Vector3f> cases[] = {
        {{30, 40, 50}, {30, 40, 50}},  {{-30, -40, -50}, {330, 320, 310}}, {{0, 360, 0}, {0, 0, 0}},
        {{10, 0, 720}, {10, 0, 0}},    {{90, 40, 0}, {90, 40, 0}},         {{90, 40, 10}, {90, 30, 0}},
        {{-90, 40, 10}, {270, 50, 0}}, {{100, 0, 0}, {80, 180, 180}},
    };
    for (const auto& [set, read] : cases) {
        Child.SetLocalEulerAngles(set);
        EXPECT_THAT(Child.LocalEulerAngles(), IsNear(read)) << set.ToString();
    }
}

TEST_F(TransformTest, PositionsAreInWorldSpaceUnlessLocal) {
    Parent.SetPosition({10, 0, 0});
    Parent.SetEulerAngles({0, 90, 0});
    Parent.SetLocalScale({2, 2, 2});
    Child.SetLocalPosition({0, 0, 1});
    // The parent scales (0, 0, 1) to (0, 0, 2), its yaw turns that to (2, 0, 0), and its position
    // adds 10.
    EXPECT_THAT(Child.Position(), IsNear(Vector3f(12, 0, 0)));
    EXPECT_THAT(Child.PointToWorld({1, 0, 0}), IsNear(Vector3f(12, 0, -2)));
    EXPECT_THAT(Child.PointToLocal({12, 0, -2}), IsNear(Vector3f(1, 0, 0)));
    EXPECT_THAT(Child.DirectionToWorld(Vector3f::forward), IsNear(Vector3f::right));
    EXPECT_THAT(Child.Scale(), IsNear(Vector3f(2, 2, 2)));
    Child.SetPosition({0, 5, 0});
    // The same steps backwards: (0, 5, 0) minus the parent's position is (-10, 5, 0), turned back
    // (0, 5, -10), and halved (0, 2.5, -5).
    EXPECT_THAT(Child.LocalPosition(), IsNear(Vector3f(0, 2.5f, -5)));
    Child.SetRotation(Quaternion::identity);
    // To face forward in the world, the child has to undo the parent's yaw of 90. That is -90,
    // read as 270.
    EXPECT_THAT(Child.LocalEulerAngles(), IsNear(Vector3f(0, 270, 0)));
}

TEST_F(TransformTest, ANewParentKeepsTheWorldOrTheLocalPosition) {
    Parent.SetPosition({10, 0, 0});
    Parent.SetEulerAngles({0, 90, 0});
    Parent.SetLocalScale({2, 4, 2});
    SceneObject& other = Scene::Create("other");
    other.SetPosition({1, 2, 3});
    other.SetParent(Parent);
    EXPECT_THAT(other.Position(), IsNear(Vector3f(1, 2, 3)));
    EXPECT_THAT(other.EulerAngles(), IsNear(Vector3f(0, 0, 0)));
    other.SetParent(nullptr);
    EXPECT_THAT(other.LocalScale(), IsNear(Vector3f(1, 1, 1)));
    other.SetParent(Parent, Keep::LocalTransform);
    EXPECT_THAT(other.LocalPosition(), IsNear(Vector3f(1, 2, 3)));
    // The local position is now scaled to (2, 8, 6), turned to (6, 8, -2) and moved by 10.
    EXPECT_THAT(other.Position(), IsNear(Vector3f(16, 8, -2)));
}

TEST_F(TransformTest, ATemplateMovesWithItsNewParent) {
    Parent.SetPosition({10, 0, 0});
    const auto branch = base::Make<SceneObject>(), leaf = base::Make<SceneObject>();
    // Reading the position before there is a parent would reveal a remembered value that isn't
    // renewed later.
    EXPECT_THAT(leaf->Position(), IsNear(Vector3f::zero));
    branch->SetLocalPosition({0, 1, 0});
    branch->AddChild(leaf);
    EXPECT_THAT(leaf->Position(), IsNear(Vector3f(0, 1, 0)));
    Parent.AddChild(branch);
    EXPECT_THAT(leaf->Position(), IsNear(Vector3f(10, 1, 0)));
}

TEST_F(TransformTest, MovesAndTurnsFollowTheAxes) {
    Child.SetEulerAngles({0, 90, 0});
    Child.Move({0, 0, 1});
    EXPECT_THAT(Child.Position(), IsNear(Vector3f(1, 0, 0)));
    Child.Move({0, 0, 1}, Axes::World);
    EXPECT_THAT(Child.Position(), IsNear(Vector3f(1, 0, 1)));
    Child.Turn({90, 0, 0});
    EXPECT_THAT(Child.Forward(), IsNear(Vector3f::down));
    Child.SetEulerAngles({0, 90, 0});
    Child.Turn({90, 0, 0}, Axes::World);
    // The object faces along the world's X axis, so a turn about that axis leaves its direction
    // unchanged.
    EXPECT_THAT(Child.Forward(), IsNear(Vector3f::right));
    Child.RotateAround({0, 0, 1}, {0, 2, 0}, 90);
    // Seen from the centre (0, 0, 1), the object is at (1, 0, 0), which turns to (0, 0, -1). The
    // axis has a length of 2, so it needn't be normalised.
    EXPECT_THAT(Child.Position(), IsNear(Vector3f(0, 0, 0)));
    Child.LookAt({0, 0, -5});
    EXPECT_THAT(Child.Forward(), IsNear(Vector3f(0, 0, -1)));
}

TEST_F(TransformTest, VersionsChangeWithTheTransformAndTheTree) {
    const auto transformVersion = [&] { return Child.TransformVersion(); };
    const auto treeVersion = [&] { return Parent.TreeVersion(); };
    const uint32_t firstTransform = transformVersion(), firstTree = treeVersion();
    EXPECT_EQ(transformVersion(), firstTransform);
    Parent.SetPosition({1, 0, 0});
    // Moving the parent counts as a change of the child, because the child's world position
    // depends on it.
    EXPECT_NE(transformVersion(), firstTransform);
    EXPECT_EQ(treeVersion(), firstTree);
    Child.SetParent(nullptr);
    EXPECT_NE(treeVersion(), firstTree);
}

TEST(Bounds, GrowOnlyAsFarAsNeeded) {
    Bounds box = Bounds::Between({0, 0, 0}, {2, 2, 2});
    box.Enclose(Vector3f(1, 1, 1));
    EXPECT_EQ(box.Size(), Vector3f(2, 2, 2));
    box.Enclose(Bounds{{-1, 1, 5}, {1, 1, 1}}); // the centre, and half of the size
    // The second box reaches from (-2, 0, 4) to (0, 2, 6), so the union grows down in X and up in
    // Z.
    EXPECT_EQ(box.Min(), Vector3f(-2, 0, 0));
    EXPECT_EQ(box.Max(), Vector3f(2, 2, 6));
    EXPECT_TRUE(box.Contains({2, 2, 6}));
    // Each coordinate is clamped to the box on its own: 9 becomes 2, 1 stays, and -9 becomes 0.
    EXPECT_EQ(box.ClosestPoint({9, 1, -9}), Vector3f(2, 1, 0));
}

}
}
