#include "net/core/IpAddress.h"

#include "base/BinaryReader.h"
#include "base/Errors.h"
#include "base/Format.h"
#include "net/core/Uri.h"

#include <arpa/inet.h>

namespace BX::Network {

namespace {
int FamilyOf(size_t size) { return size == 4 ? AF_INET : AF_INET6; }
}

std::string IpAddress::ToString() const {
    char text[INET6_ADDRSTRLEN];
    return inet_ntop(FamilyOf(m_size), m_bytes.data(), text, sizeof text);
}

std::optional<IpAddress> IpAddress::TryParse(const std::string& text) {
    IpAddress address;
    address.m_size = text.find(':') == text.npos ? 4 : 16;
    if (inet_pton(FamilyOf(address.m_size), text.c_str(), address.m_bytes.data()) != 1) return std::nullopt;
    return address;
}

IpAddress IpAddress::Parse(std::string_view text) {
    const std::optional<IpAddress> address = TryParse(std::string(text));
    if (!address) throw base::FormatException("An invalid IP address was specified.");
    return *address;
}

void IpAddress::WriteTo(base::BinaryWriter& writer) const {
    writer.WriteCount(m_size);
    writer.WriteBytes(Bytes());
}

void IpAddress::ReadFrom(base::BinaryReader& reader) {
    const base::ByteView bytes = reader.ReadBytes(reader.ReadCount());
    if (bytes.size() != 4 && bytes.size() != 16) throw base::FormatException("An IP address has 4 or 16 bytes.");
    *this = IpAddress();
    std::ranges::copy(bytes, m_bytes.begin());
    m_size = static_cast<uint8_t>(bytes.size());
}

IpAddress IpAddressFunctions::IpAddress(const std::string& url) {
    if (const auto address = Network::IpAddress::TryParse(Uri::Parse(url).Host)) return *address;
    throw base::ArgumentException(base::Format("Host name in URL '{0}' is not ip address but 'Dns'.", url), "url");
}

}
