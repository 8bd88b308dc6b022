#include "engine/Headless.h"

#include <random>

namespace engine {
namespace {

struct Places : Headless {
    SceneObject& Parent = Scene::Create("parent");
    SceneObject& Child = Scene::Create("child", Parent);
};

TEST_F(Places, AYawTurnsForwardToTheRight) {
    Parent.SetPosition({1, 0, 0});
    Parent.SetEulerAngles({0, 90, 0});
    Parent.SetLocalScale({2, 2, 2});
    Child.SetLocalPosition({0, 0, 3});
    EXPECT_EQ(Parent.Forward(), Vector3f::right);
    EXPECT_EQ(Child.Position(), (Vector3f{7, 0, 0}));
    EXPECT_EQ(Child.Scale(), (Vector3f{2, 2, 2}));
    EXPECT_EQ(Child.PointToLocal({7, 0, -4}), (Vector3f{2, 0, 0}));
    EXPECT_EQ(Child.PointToWorld({2, 0, 0}), (Vector3f{7, 0, -4}));
    EXPECT_EQ(Child.DirectionToLocal(Vector3f::right), Vector3f::forward);
    Child.SetPosition({1, 5, 0});
    EXPECT_EQ(Child.LocalPosition(), (Vector3f{0, 2.5f, 0}));
}

TEST_F(Places, EulerAnglesReadBackWhereverTheyPoint) {
    std::mt19937 random(7);
    std::uniform_real_distribution<float> angle(0, 360);
    for (int i = 0; i < 200; ++i) {
        const Quaternion rotation = FromEulerAngles({angle(random), angle(random), angle(random)});
        const Vector3f read = ToEulerAngles(rotation);
        EXPECT_LT(Quaternion::Angle(FromEulerAngles(read), rotation), 0.1f);
        for (const float part : {read.X, read.Y, read.Z}) EXPECT_TRUE(part >= 0 && part < 360) << part;
    }
    const auto expectSame = [](Vector3f degrees) {
        EXPECT_LT((ToEulerAngles(FromEulerAngles(degrees)) - degrees).magnitude(), 0.001f) << degrees.ToString();
    };
    expectSame({10, 350, 20});
    expectSame({340, 0, 0});
    expectSame({90, 30, 0});
    expectSame({270, 30, 0});
    EXPECT_EQ(FromEulerAngles({90, 0, 90}) * Vector3f::right, (Vector3f{0, 0, 1})) << "first about z, then about x";
}

TEST_F(Places, ANewParentLeavesThePlaceInTheWorldUnlessToldOtherwise) {
    Parent.SetPosition({5, 0, 0});
    Parent.SetEulerAngles({0, 90, 0});
    Parent.SetLocalScale({4, 4, 4});
    Child.SetLocalPosition({1, 0, 0});
    const Vector3f position = Child.Position();
    Child.SetParent(nullptr);
    EXPECT_EQ(Child.Position(), position);
    EXPECT_EQ(Child.LocalScale(), (Vector3f{4, 4, 4}));
    EXPECT_EQ(Child.Forward(), Vector3f::right);
    Child.SetParent(Parent);
    EXPECT_EQ(Child.LocalPosition(), (Vector3f{1, 0, 0}));
    Child.SetParent(nullptr, Keep::LocalPlace);
    EXPECT_EQ(Child.Position(), (Vector3f{1, 0, 0}));
}

TEST_F(Places, MovesAndTurnsFollowTheChosenAxes) {
    Parent.SetEulerAngles({0, 90, 0});
    Parent.Move(Vector3f::forward);
    Parent.Move(Vector3f::forward, Axes::World);
    EXPECT_EQ(Parent.Position(), (Vector3f{1, 0, 1}));
    Parent.Turn({90, 0, 0});
    EXPECT_EQ(Parent.Forward(), Vector3f::down);
    Parent.Turn({0, 0, 90}, Axes::World);
    EXPECT_EQ(Parent.Forward(), Vector3f::right);
    Parent.TurnAbout({0, 0, 1}, {0, 2, 0}, 90);
    EXPECT_EQ(Parent.Position(), (Vector3f{0, 0, 0}));
    EXPECT_EQ(Parent.Forward(), -Vector3f::forward);
    Parent.LookAt({0, 0, 9});
    EXPECT_EQ(Parent.Forward(), Vector3f::forward);
}

TEST_F(Places, TheMarkOfAMoveComesFromAboveToo) {
    Child.ClearMoved();
    EXPECT_FALSE(Child.HasMoved());
    Parent.SetPosition({1, 0, 0});
    Child.ClearMoved();
    Parent.SetPosition({2, 0, 0});
    EXPECT_TRUE(Child.HasMoved());
}

TEST_F(Places, ATreeRefusesWhatWouldBreakIt) {
    EXPECT_THROW(Parent.SetParent(Child), base::ArgumentException);
    const auto part = base::Make<SceneObject>();
    EXPECT_THROW(Child.SetParent(*part), base::ArgumentException);
    EXPECT_THROW(Parent.Child(1), base::ArgumentOutOfRangeException);
    SceneObject& second = Scene::Create("second", Parent);
    second.SetSiblingIndex(0);
    EXPECT_EQ(Handle(Parent.Child(0)), Handle(second));
    EXPECT_EQ(Child.SiblingIndex(), 1);
    EXPECT_TRUE(Child.IsBelow(Parent));
    Parent.DetachChildren();
    EXPECT_EQ(Parent.ChildCount(), 0);
    EXPECT_EQ(second.SiblingIndex(), 1);
}

}
}
