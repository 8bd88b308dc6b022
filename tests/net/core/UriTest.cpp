/*
 * Checks how URLs are split into parts and how a path is appended to them.
 */
#include "net/core/Uri.h"

#include "base/Errors.h"

#include <gtest/gtest.h>

namespace BX::Network::test {
namespace {

TEST(Uri, HasItsParts) {
    struct Case {
        std::string Text, Scheme, Host;
        uint16_t Port;
        std::string Target;
    };
    // The scheme becomes lowercase, IPv6 brackets and the fragment are dropped, a missing port is
    // 0 and a missing path is "/".
    for (const Case& c : std::vector<Case>{
             {"wss://master.example.org/a/b?c=d%20e#f", "wss", "master.example.org", 0, "/a/b?c=d%20e"},
             {"WS://10.0.0.5:8080", "ws", "10.0.0.5", 8080, "/"},
             {"rudp://[::1]:65535/", "rudp", "::1", 65535, "/"},
         }) {
        const Uri uri = Uri::Parse(c.Text);
        EXPECT_EQ(uri.Scheme, c.Scheme);
        EXPECT_EQ(uri.Host, c.Host);
        EXPECT_EQ(uri.Port, c.Port);
        EXPECT_EQ(uri.Target, c.Target);
    }
    for (const char* wrong : {"", "host", "ws://", "ws://host:65536", "ws://ho st/", "ws://host/a\r\nb: c"})
        EXPECT_THROW(Uri::Parse(wrong), base::FormatException) << wrong;
}

TEST(Uri, AppendsToThePath) {
    // One slash joins the parts, whichever side brings it, and the query and fragment stay behind
    // the path.
    EXPECT_EQ(UriFunctions::Append("https://host:8443/api/?key=1#top", "/users"),
              "https://host:8443/api/users?key=1#top");
    EXPECT_EQ(UriFunctions::Append("https://host", "users/7"), "https://host/users/7");
    EXPECT_EQ(UriFunctions::Append("https://host/api", ""), "https://host/api/");
}

}
}
