#include "engine/web/IcmpPing.h"

#include "WaitUntil.h"
#include "base/File.h"
#include "base/Thread.h"

#include <gtest/gtest.h>
#include <net/if.h>
#include <sys/ioctl.h>
#include <sys/socket.h>

namespace engine {
namespace {

int32_t PingHost(const std::string& host) {
    const IcmpPing ping(host);
    WaitUntil([&] { return ping.IsDone(); }, [&] { base::Thread::Sleep(std::chrono::milliseconds(1)); });
    return ping.Milliseconds();
}

void AllowPings(const char* groups) {
    base::File("/proc/sys/net/ipv4/ping_group_range", base::File::Access::Replace).Write(base::AsBytes(groups));
}

/// Runs in a network namespace with no other machines, in which the system's rules can be changed.
void TestPings() {
    ifreq loopback{};
    strcpy(loopback.ifr_name, "lo");
    loopback.ifr_flags = IFF_UP;
    ioctl(socket(AF_INET, SOCK_DGRAM, 0), SIOCSIFFLAGS, &loopback);

    AllowPings("1 0"); // an empty range of groups
    EXPECT_EQ(PingHost("127.0.0.1"), IcmpPing::None);
    AllowPings("0 100000");
    for (const char* host : {"127.0.0.1", "::1", "localhost"}) {
        EXPECT_GE(PingHost(host), 0) << host;
        EXPECT_LT(PingHost(host), 5000) << host;
    }
    EXPECT_EQ(PingHost("192.0.2.1"), IcmpPing::None);
    EXPECT_EQ(PingHost("no such host"), IcmpPing::None);
}

TEST(IcmpPingDeathTest, MeasuresTheTimeIfPingsAreAllowed) {
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // in a new process, without the threads of earlier tests
    const auto test = [] {
        if (unshare(CLONE_NEWNET) != 0) exit(0); // without the permission for that, nothing is tested
        TestPings();
        exit(testing::Test::HasFailure());
    };
    EXPECT_EXIT(test(), testing::ExitedWithCode(0), "");
}

}
}
