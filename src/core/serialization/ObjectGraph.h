#pragma once

#include "base/Bytes.h"
#include "core/collections/BXList.h"

#include <string>
#include <variant>

namespace base {
class BinaryReader;
class BinaryWriter;
}

// Values that say themselves of which kind they are, in the published format MS-NRBF. Only the kinds listed here are
// written or read: data from outside never chooses a type to create.

namespace BX::Core {

using PlainObject = std::variant<std::monostate, bool, uint8_t, int8_t, int16_t, uint16_t, int32_t, uint32_t, int64_t,
                                 uint64_t, float, double, std::string, base::Bytes>;

/// With `canBeNull` a flag stands before the value, and none may be written. Otherwise none throws
/// ArgumentNullException.
void WriteObject(base::BinaryWriter& writer, const PlainObject& obj, bool canBeNull);
/// Any failure is logged, leaves `obj` empty and returns false.
bool ReadObject(base::BinaryReader& reader, PlainObject& obj, bool canBeNull);

/// A list of values, each of a kind of its own: numbers, texts and none. Throws NotSupportedException for bytes.
void WriteObjects(base::BinaryWriter& writer, const BXList<PlainObject>& objects);
/// Throws for anything else.
BXList<PlainObject> ReadObjects(base::BinaryReader& reader);

}
