/*
 * Checks the vector types and the Mathf helpers at their edges: tolerances, NaN, reversed limits,
 * text rounding, hashes and byte sizes. Expected values are mostly exact, because callers can
 * depend on which of two similar comparisons or clamps they use. The binary test writes two
 * vectors in a row and reads them back in the same order.
 */
#include "core/math/Vector3f.h"

#include "base/BinaryReader.h"
#include "core/math/SmallVectors.h"

#include <gtest/gtest.h>

namespace BX::Core {
namespace {

TEST(Vector3f, HasADirectionAndAngles) {
    EXPECT_TRUE(Vector3f::Normalize({0.000005f, 0, 0}).Equals(Vector3f::zero)); // too short to have a direction
    EXPECT_TRUE(Vector3f::Normalize({0.00002f, 0, 0}).Equals(Vector3f::right));
    EXPECT_EQ(Vector3f::Angle({1, 0, 0}, Vector3f::zero), 90);
    EXPECT_EQ(Vector3f::Angle({1, 0, 0}, {-2, 0, 0}), 180);
    EXPECT_EQ(Vector3f::Angle({0, 2, 0}, {0, 2, 0}), 0);
    EXPECT_EQ(Vector3f::Cross(Vector3f::up, Vector3f::forward), Vector3f::right);
}

TEST(Vector3f, IsComparedWithToleranceOrExactly) {
    // The distance from zero is about 0.0000017, which is within the tolerance of == but not equal
    // for Equals.
    const Vector3f close{0.000001f, 0.000001f, 0.000001f}, notANumber{NAN, 0, 0};
    EXPECT_TRUE(close == Vector3f::zero);
    EXPECT_FALSE(close.Equals(Vector3f::zero));
    EXPECT_TRUE(Vector3f(-0.0f, 0, 0).Equals(Vector3f::zero));
    // Equals treats -0 and 0 as the same, so their hashes must agree as well, although their bits
    // differ.
    EXPECT_EQ(Vector3f(-0.0f, 0, 0).GetHashCode(), 0);
    // Equals accepts NaN against NaN, so a vector that contains it still equals itself.
    EXPECT_TRUE(notANumber.Equals(notANumber));
    // Both operators compare the distance, which isn't a number either.
    EXPECT_FALSE(notANumber == notANumber);
    EXPECT_FALSE(notANumber != notANumber);
}

TEST(Vector3f, MovesBetweenPoints) {
    const Vector3f from{1, 2, 3}, to{2, 4, 7};
    // The position is limited to the range from 0 to 1, so 2 gives the end point and -1 the start.
    EXPECT_TRUE(Vector3f::Lerp(from, to, 2).Equals(to));
    EXPECT_TRUE(Vector3f::Lerp(from, to, -1).Equals(from));
    EXPECT_TRUE(Vector3f::Lerp(from, to, 0.5f).Equals({1.5f, 3, 5}));
    EXPECT_EQ(Vector3f::Clamp(5, 10, 0), 0); // the minimum is above the maximum
}

TEST(Vectors, HaveTextsHashesAndBytes) {
    // The default format has one decimal and rounds halves away from zero: -2.25 becomes -2.3.
    EXPECT_EQ(Vector3f(1, -2.25f, 0.04f).ToString(), "(1.0, -2.3, 0.0)");
    EXPECT_EQ(Vector3f(1, -2.25f, 0).ToString("N2"), "(1.00, -2.25, 0.00)");
    EXPECT_EQ(Vector2f(0.5f, 1).ToString(), "(0.5, 1.0)");
    EXPECT_EQ(Vector3i(1, -2, 3).ToString(), "(1, -2, 3)");
    // With these numbers the hash is -5. The shift of y keeps its sign, -2 << 2 = -8, and 9 >> 2
    // drops the remainder.
    EXPECT_EQ(Vector3i(1, -2, 9).GetHashCode(), 1 ^ -8 ^ 2); // x ^ (y << 2) ^ (z >> 2)

    base::BinaryWriter writer;
    writer.Write(Vector3f(1, 2, NAN));
    writer.Write(Vector2i(-1, 7));
    // Three floats and two integers of 4 bytes each, without any prefix: 12 + 8 = 20.
    EXPECT_EQ(writer.Size(), 20u);
    base::BinaryReader reader(writer.Written());
    EXPECT_TRUE(reader.Read<Vector3f>().Equals({1, 2, NAN}));
    EXPECT_EQ(reader.Read<Vector2i>(), Vector2i(-1, 7));
}

TEST(Mathf, ComparesClampsAndSetsBits) {
    EXPECT_EQ(Mathf::Clamp(5, 10, 0), 10); // unlike a vector's, this returns the minimum if it is above the maximum
    EXPECT_EQ(Mathf::Clamp(1.5f, 0, 1), 1);
    // The tolerance grows with the numbers: a difference of 0.5 is accepted at a million, while
    // 0.000001 is too much next to 0.
    EXPECT_TRUE(Mathf::IsNear(1000000, 1000000.5f));
    EXPECT_TRUE(Mathf::IsNear(0, 0.0000005f));
    EXPECT_FALSE(Mathf::IsNear(0, 0.000001f));
    EXPECT_FALSE(Mathf::IsNear(NAN, NAN));
    // Position 16 is 1 << 15 = 32768. Position 17 lies beyond the 16 bits, so nothing is set.
    EXPECT_EQ(Mathf::SetBit(0, 16), 32768); // the highest bit: bits are counted from 1
    EXPECT_EQ(Mathf::SetBit(0, 17), 0);
    EXPECT_EQ(Mathf::ResetBit(0xFFFF, 1), 0xFFFE);
    EXPECT_FALSE(Mathf::HasBit(0xFFFF, 0));
    // Position 33 therefore means the same bit as position 1.
    EXPECT_TRUE(Mathf::HasBit(1, 33)); // the positions repeat after 32
}

}
}
