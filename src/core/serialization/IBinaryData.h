#pragma once

namespace base {
class BinaryReader;
class BinaryWriter;
}

namespace BX::Core {

/// A record that travels or is stored in binary form. It has no length or type before it, so ReadFrom takes exactly
/// the bytes that WriteTo wrote, in the same order.
struct IBinaryData {
    virtual ~IBinaryData() = default;
    virtual void WriteTo(base::BinaryWriter& writer) const = 0;
    virtual void ReadFrom(base::BinaryReader& reader) = 0;
};

}
