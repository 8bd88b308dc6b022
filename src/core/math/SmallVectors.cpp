/*
 * Supplies hashes and text for the small vectors and lists their components for DESCRIBE and WIRE.
 * The integer vectors compare in the header; only Vector2f needs its comparison here.
 */
#include "core/math/SmallVectors.h"

#include "base/Describe.h"
#include "base/Format.h"
#include "base/Wire.h"
#include "core/math/VectorParts.h"

namespace BX::Core {

// Has no tolerance, unlike == of Vector3f.
bool Vector2f::Equals(Vector2f other) const { return AreIdentical(X, other.X) && AreIdentical(Y, other.Y); }
int32_t Vector2f::GetHashCode() const { return HashOf(X, Y); }
// Shows one decimal, so different vectors can give the same text.
std::string Vector2f::ToString() const { return base::Format("({0:F1}, {1:F1})", X, Y); }

int32_t Vector2i::GetHashCode() const { return HashOf(X, Y); }
std::string Vector2i::ToString() const { return base::Format("({0}, {1})", X, Y); }

int32_t Vector3i::GetHashCode() const { return HashOf(X, Y, Z); }
std::string Vector3i::ToString() const { return base::Format("({0}, {1}, {2})", X, Y, Z); }

DESCRIBE(Vector2f, X, Y)
WIRE(Vector2f, X, Y)
DESCRIBE(Vector2i, X, Y)
WIRE(Vector2i, X, Y)
DESCRIBE(Vector3i, X, Y, Z)
WIRE(Vector3i, X, Y, Z)

}
