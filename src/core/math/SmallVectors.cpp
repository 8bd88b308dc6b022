#include "core/math/SmallVectors.h"

#include "base/Describe.h"
#include "base/Format.h"
#include "core/math/VectorParts.h"

namespace BX::Core {

bool Vector2f::Equals(Vector2f other) const { return AreSame(X, other.X) && AreSame(Y, other.Y); }
int32_t Vector2f::GetHashCode() const { return HashOf(X, Y); }
std::string Vector2f::ToString() const { return base::Format("({0:F1}, {1:F1})", X, Y); }
void Vector2f::WriteTo(base::BinaryWriter& writer) const { WriteParts(writer, X, Y); }
void Vector2f::ReadFrom(base::BinaryReader& reader) { ReadParts(reader, X, Y); }
DESCRIBE(Vector2f, X, Y)

int32_t Vector2i::GetHashCode() const { return HashOf(X, Y); }
std::string Vector2i::ToString() const { return base::Format("({0}, {1})", X, Y); }
void Vector2i::WriteTo(base::BinaryWriter& writer) const { WriteParts(writer, X, Y); }
void Vector2i::ReadFrom(base::BinaryReader& reader) { ReadParts(reader, X, Y); }
DESCRIBE(Vector2i, X, Y)

int32_t Vector3i::GetHashCode() const { return HashOf(X, Y, Z); }
std::string Vector3i::ToString() const { return base::Format("({0}, {1}, {2})", X, Y, Z); }
void Vector3i::WriteTo(base::BinaryWriter& writer) const { WriteParts(writer, X, Y, Z); }
void Vector3i::ReadFrom(base::BinaryReader& reader) { ReadParts(reader, X, Y, Z); }
DESCRIBE(Vector3i, X, Y, Z)

}
