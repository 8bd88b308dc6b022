/*
 * Measures echoes to the local machine and to hosts that can't answer, once with the system
 * forbidding them to this process and once with it allowing them. The test changes network
 * settings, so it runs in a child process with its own network namespace, and reports back through
 * the exit code.
 */
#include "engine/web/Echo.h"

#include "WaitUntil.h"
#include "base/File.h"
#include "base/Thread.h"

#include <gtest/gtest.h>
#include <net/if.h>
#include <sys/ioctl.h>
#include <sys/socket.h>

namespace engine {
namespace {

int32_t Ask(const std::string& host) {
    const Echo echo(host);
    WaitUntil([&] { return echo.IsDone(); }, [&] { base::Thread::Sleep(std::chrono::milliseconds(1)); });
    return echo.Milliseconds();
}

void AllowEchoes(const char* groups) {
    base::File("/proc/sys/net/ipv4/ping_group_range", base::File::Access::Replace).Write(base::AsBytes(groups));
}

/// Runs in a network namespace with no other machines, in which the system's rules can be changed.
void TestEchoes() {
    ifreq loopback{};
    strcpy(loopback.ifr_name, "lo");
    loopback.ifr_flags = IFF_UP;
    // The loopback interface of a new network namespace is down, and without it even local hosts
    // would be unreachable.
    ioctl(socket(AF_INET, SOCK_DGRAM, 0), SIOCSIFFLAGS, &loopback);

    // The lowest group is above the highest, so no group may send echoes.
    AllowEchoes("1 0");
    EXPECT_EQ(Ask("127.0.0.1"), Echo::None);
    AllowEchoes("0 100000");
    for (const char* host : {"127.0.0.1", "::1", "localhost"}) {
        EXPECT_GE(Ask(host), 0) << host;
        EXPECT_LT(Ask(host), 5000) << host;
    }
    EXPECT_EQ(Ask("192.0.2.1"), Echo::None);
    EXPECT_EQ(Ask("no such host"), Echo::None);
}

TEST(EchoDeathTest, TakesTheTimeWhereItMay) {
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // in a separate process
    const auto test = [] {
        if (unshare(CLONE_NEWNET) != 0) exit(0);
        TestEchoes();
        // Failed expectations in the child are unknown to the parent process, so they are turned
        // into exit code 1.
        exit(testing::Test::HasFailure());
    };
    EXPECT_EXIT(test(), testing::ExitedWithCode(0), "");
}

}
}
