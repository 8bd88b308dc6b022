#pragma once

#include "base/Bytes.h"
#include "core/collections/BXList.h"

#include <string>
#include <variant>

namespace base {
class BinaryReader;
class BinaryWriter;
}

// Values with their type, in the published format MS-NRBF. Only the types listed here are written or read, so external
// data can never choose a type to instantiate.

namespace BX::Core {

using PlainObject = std::variant<std::monostate, bool, uint8_t, int8_t, int16_t, uint16_t, int32_t, uint32_t, int64_t,
                                 uint64_t, float, double, std::string, base::Bytes>;

/// With `canBeNull`, a flag precedes the value, and null is allowed. Otherwise null throws ArgumentNullException.
void WriteObject(base::BinaryWriter& writer, const PlainObject& obj, bool canBeNull);
/// On failure, logs the error, leaves `obj` empty and returns false.
bool ReadObject(base::BinaryReader& reader, PlainObject& obj, bool canBeNull);

/// Writes a list whose values can have different types. Throws NotSupportedException for bytes.
void WriteObjects(base::BinaryWriter& writer, const BXList<PlainObject>& objects);
/// Throws if the data is anything but such a list.
BXList<PlainObject> ReadObjects(base::BinaryReader& reader);

}
