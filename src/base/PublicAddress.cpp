#include "base/PublicAddress.h"

#include "base/Bytes.h"

#include <ifaddrs.h>
#include <netinet/in.h>

namespace base {

namespace {
/// A range of addresses that start with the same bits.
struct Prefix {
    std::array<uint8_t, 16> Bytes;
    int Bits;

    bool Contains(ByteView address) const {
        for (int bit = 0; bit < Bits; ++bit)
            if ((Bytes[bit / 8] ^ address[bit / 8]) & 0x80 >> bit % 8) return false;
        return true;
    }
};

// From the IANA registries of special-purpose addresses.
constexpr Prefix PrivateV4[] = {
    {{0}, 8},
    {{10}, 8},
    {{100, 64}, 10},
    {{127}, 8},
    {{169, 254}, 16},
    {{172, 16}, 12},
    {{192, 0, 0}, 24},
    {{192, 0, 2}, 24},
    {{192, 88, 99}, 24},
    {{192, 168}, 16},
    {{198, 18}, 15},
    {{198, 51, 100}, 24},
    {{203, 0, 113}, 24},
    {{224}, 3},
};
constexpr Prefix PublicV6 = {{0x20}, 3};
constexpr Prefix PrivateV6[] = {
    {{0x20, 0x01, 0x00}, 23},       // special protocols, such as tunnels to other networks
    {{0x20, 0x01, 0x0d, 0xb8}, 32}, // documentation
    {{0x20, 0x02}, 16},             // tunnels to an IPv4 address
    {{0x3f, 0xff}, 20},             // documentation
};
/// The prefix under which IPv6-only networks embed IPv4 addresses.
constexpr Prefix Nat64Prefix = {{0x00, 0x64, 0xff, 0x9b}, 96};

bool IsPublicV4(ByteView address) {
    return std::ranges::none_of(PrivateV4, [=](const Prefix& prefix) { return prefix.Contains(address); });
}

bool IsPublicV6(ByteView address) {
    if (Nat64Prefix.Contains(address)) return IsPublicV4(address.last(4));
    return PublicV6.Contains(address) &&
           std::ranges::none_of(PrivateV6, [=](const Prefix& prefix) { return prefix.Contains(address); });
}

/// The bytes of an IPv4 or IPv6 address; empty for any other.
ByteView BytesOf(const sockaddr* address) {
    if (address && address->sa_family == AF_INET)
        return {reinterpret_cast<const uint8_t*>(&reinterpret_cast<const sockaddr_in*>(address)->sin_addr), 4};
    if (address && address->sa_family == AF_INET6)
        return {reinterpret_cast<const sockaddr_in6*>(address)->sin6_addr.s6_addr, 16};
    return {};
}

/// Machines in a home network have public IPv6 addresses too, with the same prefix as this machine.
bool IsLocalNetwork(ByteView address) {
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0) return false;
    const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> owner(interfaces, freeifaddrs);
    for (const ifaddrs* entry = interfaces; entry; entry = entry->ifa_next) {
        const ByteView local = BytesOf(entry->ifa_addr), mask = BytesOf(entry->ifa_netmask);
        if (local.size() != address.size() || mask.size() != address.size() || mask[0] == 0) continue;
        size_t equalBytes = 0;
        while (equalBytes < local.size() && ((local[equalBytes] ^ address[equalBytes]) & mask[equalBytes]) == 0)
            ++equalBytes;
        if (equalBytes == local.size()) return true;
    }
    return false;
}
}

bool IsPublicAddress(const sockaddr& address) {
    const ByteView bytes = BytesOf(&address);
    if (bytes.empty()) return false;
    return (bytes.size() == 4 ? IsPublicV4(bytes) : IsPublicV6(bytes)) && !IsLocalNetwork(bytes);
}

}
