#pragma once

#include "base/Bytes.h"

#include <array>
#include <optional>
#include <string>

namespace base {
class BinaryReader;
class BinaryWriter;
}

namespace BX::Network {

/// An IPv4 or IPv6 address.
class IpAddress {
public:
    /// 0.0.0.0
    constexpr IpAddress() noexcept = default;

    /// "10.0.0.5" or "2001:db8::1"
    std::string ToString() const;
    static std::optional<IpAddress> TryParse(const std::string& text);
    /// Throws FormatException for an invalid text.
    static IpAddress Parse(std::string_view text);

    /// Returns 4 or 16 bytes, in the same order as in the text.
    base::ByteView Bytes() const noexcept { return {m_bytes.data(), m_size}; }
    void WriteTo(base::BinaryWriter& writer) const;
    void ReadFrom(base::BinaryReader& reader);

    /// 255.255.255.255 means that there is no address.
    bool IsNone() const noexcept { return m_size == 4 && m_bytes[0] + m_bytes[1] + m_bytes[2] + m_bytes[3] == 4 * 255; }
    bool operator==(const IpAddress&) const = default;

private:
    std::array<uint8_t, 16> m_bytes{};
    uint8_t m_size = 4;
};

struct IpAddressFunctions {
    /// Returns the address in a URL. Throws ArgumentException if the host is a name.
    static Network::IpAddress IpAddress(const std::string& url);
};

}
