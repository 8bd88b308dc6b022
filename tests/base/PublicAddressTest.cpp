/*
 * Checks which IP addresses count as public, and that an HTTP request can be restricted to them.
 * The first test passes parsed addresses straight to the check. The second sends real requests to
 * a local web server under several host names, once without the restriction to prove that the
 * server answers, then with it.
 */
#include "base/PublicAddress.h"

#include "WebServer.h"
#include "base/HttpTransfer.h"

#include <arpa/inet.h>
#include <gmock/gmock.h>

namespace base {
namespace {

// Tries the text as IPv4 first and then as IPv6; text that is neither fails the expectation.
bool IsPublic(const std::string& address) {
    sockaddr_in version4{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {}, .sin_zero = {}};
    if (inet_pton(AF_INET, address.c_str(), &version4.sin_addr) == 1)
        return IsPublicAddress(reinterpret_cast<const sockaddr&>(version4));
    sockaddr_in6 version6{};
    version6.sin6_family = AF_INET6;
    EXPECT_EQ(inet_pton(AF_INET6, address.c_str(), &version6.sin6_addr), 1) << address;
    return IsPublicAddress(reinterpret_cast<const sockaddr&>(version6));
}

TEST(PublicAddress, ExcludesLocalAndPrivateAddresses) {
    for (const char* address :
         {"1.1.1.1", "172.15.0.1", "172.32.0.1", "100.128.0.1", "2a00:1450:4001:82b::200e", "64:ff9b::101:101"})
        EXPECT_TRUE(IsPublic(address)) << address;
    for (const char* address : {"0.0.0.0",
                                "10.1.2.3",
                                "100.64.0.1",
                                "127.0.0.1",
                                "127.255.1.1",
                                "169.254.169.254",
                                "172.16.0.1",
                                "172.31.255.255",
                                "192.168.1.1",
                                "224.0.0.1",
                                "255.255.255.255",
                                "::",
                                "::1",
                                "fe80::1",
                                "fc00::1",
                                "fd12::1",
                                "ff02::1",
                                "::ffff:127.0.0.1",
                                "::ffff:8.8.8.8", // IPv4 addresses in this form are never accepted
                                "::127.0.0.1",
                                "64:ff9b::7f00:1", // 127.0.0.1 through NAT64
                                "64:ff9b::c0a8:101",
                                "64:ff9b:1::a00:1",
                                "2002:7f00:1::", // 127.0.0.1 through 6to4
                                "2002:c0a8:101::1",
                                "2001::1",
                                "2001:db8::1"})
        EXPECT_FALSE(IsPublic(address)) << address;
}

/// A request that requires a public address can't reach the local machine, no matter how its URL names it.
TEST(PublicAddress, CanBeRequiredForARequest) {
    const WebServer server;
    std::ofstream(server.Folder / "secret") << "secret";
    const std::string url = server.Url("/secret"), portAndPath = url.substr(url.rfind(':'));
    const auto getStatus = [&](const std::string& host, bool publicAddressOnly) {
        HttpRequest request = HttpRequest::Get("http://" + host + portAndPath);
        request.PublicAddressOnly = publicAddressOnly;
        const HttpTransfer transfer(std::move(request));
        transfer.Wait();
        return transfer.Response().Code;
    };
    EXPECT_EQ(getStatus("127.0.0.1", false), 200); // leaves an open connection, which the next requests mustn't use
    for (const char* host : {"127.0.0.1", "localhost", "127.1", "2130706433", "0x7f.1", "0", "[::ffff:127.0.0.1]"})
        EXPECT_EQ(getStatus(host, true), 0) << host;
}

}
}
