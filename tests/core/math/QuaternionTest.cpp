/*
 * Checks quaternions and direction blending against known angles, known vectors and exact bits.
 * Two ExpectNear overloads carry the approximate comparisons, while Equals and memcmp are used
 * where the result must match more strictly. The tests share no state, so their order doesn't
 * matter.
 */
#include "base/BinaryReader.h"
#include "core/math/Rotation.h"

#include <gtest/gtest.h>

namespace BX::Core {
namespace {

void ExpectNear(Quaternion a, Quaternion b) {
    // Compares component by component, so q and -q count as different here although both turn
    // points alike.
    for (const auto part : {&Quaternion::X, &Quaternion::Y, &Quaternion::Z, &Quaternion::W})
        EXPECT_NEAR(a.*part, b.*part, 1e-6f);
}
// A distance that isn't a number fails too, because NaN is not less than the limit.
void ExpectNear(Vector3f a, Vector3f b) { EXPECT_LT(Vector3f::Distance(a, b), 2e-4f) << a.ToString("F6"); }

TEST(Quaternion, TurnsPoints) {
    ExpectNear(Quaternion::AngleAxis(90, Vector3f::up) * Vector3f::forward, Vector3f::right);
    EXPECT_TRUE((Quaternion::identity * Vector3f(1, 2, 3)).Equals({1, 2, 3}));
    const Quaternion a = Quaternion::AngleAxis(30, Vector3f::up), b = Quaternion::AngleAxis(50, Vector3f::right);
    EXPECT_TRUE((Quaternion::identity * a).Equals(a));
    // A product applies its right operand first: b turns the point, then a turns the result.
    ExpectNear((a * b) * Vector3f(1, 2, 3), a * (b * Vector3f(1, 2, 3)));
    EXPECT_NEAR(Quaternion::Angle(a, Quaternion::identity), 30, 1e-4f);
}

TEST(Quaternion, LooksInEveryDirection) {
    EXPECT_TRUE(Quaternion::LookRotation(Vector3f::forward).Equals(Quaternion::identity));
    ExpectNear(Quaternion::LookRotation(Vector3f::right), {0, 0.70710678f, 0, 0.70710678f});
    // Besides ordinary directions, these include directions parallel or opposite to the up vector,
    // where up says nothing about the roll.
    const std::pair<Vector3f, Vector3f> cases[] = {
        {{0, 0, -1}, Vector3f::up},   {{0.001f, 0, -3}, Vector3f::up},     {{-1, 0, -0.01f}, Vector3f::up},
        {Vector3f::up, Vector3f::up}, {Vector3f::down, Vector3f::up},      {{0.01f, 1, -0.002f}, Vector3f::up},
        {{0, 0, -1}, Vector3f::down}, {Vector3f::forward, Vector3f::down}, {Vector3f::right, Vector3f::right},
        {{1, 0.1f, 0}, {1, 0.1f, 0}}, {{0, -1, 0}, Vector3f::forward},     {{-1, 0, 0}, {0, 0, -1}}};
    for (const auto& [forward, up] : cases) {
        const Quaternion rotation = Quaternion::LookRotation(forward, up);
        EXPECT_NEAR(rotation.Length(), 1, 1e-4f);
        ExpectNear(rotation * Vector3f::forward, forward.normalized());
        // Up can only be kept if it is perpendicular to forward. For {0.01f, 1, -0.002f} and up
        // the dot product is 1, so only the length and the forward direction are checked.
        if (std::abs(Vector3f::Dot(forward, up)) < 1e-6f) ExpectNear(rotation * Vector3f::up, up);
    }
    ExpectNear(Quaternion::LookRotation(Vector3f::up) * Vector3f::right, Vector3f::right);
    // Players on different devices must get exactly the same rotation, even for steep directions.
    const Quaternion steep = Quaternion::LookRotation({0.05f, 1, 0.02f});
    EXPECT_TRUE(steep.Equals(Quaternion(Vector3f(-0.569570839f, 0.406943202f, 0.385618269f), 0.601069331f)));
}

TEST(Quaternion, TurnsTowardsAnotherRotation) {
    const Quaternion from = Quaternion::AngleAxis(10, Vector3f::up), to = Quaternion::AngleAxis(70, Vector3f::up);
    // The limit is in degrees: 10 + 15 = 25. A limit of 100 exceeds the 60 degrees between the
    // two, so the turn stops at the goal.
    ExpectNear(Quaternion::RotateTowards(from, to, 15), Quaternion::AngleAxis(25, Vector3f::up));
    ExpectNear(Quaternion::RotateTowards(from, to, 100), to);
    // The goal with all signs flipped is the same rotation, but the result has to come back with
    // the signs of `to`.
    ExpectNear(Quaternion::RotateTowards(from, -to, 100), to);
    EXPECT_TRUE(Quaternion::RotateTowards(to, to * 2, 1).Equals(to * 2))
        << "if the start and the goal are the same rotation, the result is the goal itself";
    // Unclamped, so 1.5 goes past the goal: 10 + 1.5 * 60 = 100 degrees.
    ExpectNear(Quaternion::SLerpUnclamped(from, to, 1.5f), Quaternion::AngleAxis(100, Vector3f::up));
}

TEST(Quaternion, KeepsItsBitsInBinaryForm) {
    // Negative zero and a number too small for the normal float range would lose bits if writing
    // or reading normalized them.
    const Quaternion rotation(Vector3f(-0.0f, 1e-40f, 3), 4);
    base::BinaryWriter writer;
    writer.Write(rotation);
    const auto read = base::BinaryReader(writer.Written()).Read<Quaternion>();
    EXPECT_EQ(std::memcmp(&rotation, &read, 16), 0);
    EXPECT_EQ(std::memcmp(&rotation, writer.Written().data(), 16), 0);
}

TEST(Rotation, TurnsOneDirectionIntoAnother) {
    // Direction and length are blended separately: halfway between lengths 1 and 3 is 2, at 45
    // degrees.
    ExpectNear(Slerp(Vector3f::forward, Vector3f::right * 3, 0.5f), Vector3f(1, 0, 1).normalized() * 2);
    ExpectNear(Slerp(Vector3f::up, Vector3f::up * 2, 0.25f), Vector3f::up * 1.25f);
    EXPECT_NEAR(Slerp(Vector3f::right, -Vector3f::right, 0.5f).Y, 0, 0.001f) << "horizontal directions stay horizontal";
    // Between opposite directions many half turns are possible, so only a right angle to the start
    // and a length of 1 are required.
    for (const Vector3f from : {Vector3f::forward, Vector3f::up}) {
        const Vector3f half = Slerp(from, -from, 0.5f);
        EXPECT_NEAR(Vector3f::Dot(half, from), 0, 1e-4f);
        EXPECT_NEAR(half.magnitude(), 1, 1e-4f);
    }
}

}
}
