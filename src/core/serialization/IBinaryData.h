#pragma once

namespace base {
class BinaryReader;
class BinaryWriter;
}

namespace BX::Core {

/// A record that is sent or stored in binary format. No length or type precedes it, so ReadFrom must read exactly the
/// bytes that WriteTo wrote, in the same order.
struct IBinaryData {
    virtual ~IBinaryData() = default;
    virtual void WriteTo(base::BinaryWriter& writer) const = 0;
    virtual void ReadFrom(base::BinaryReader& reader) = 0;
};

}
