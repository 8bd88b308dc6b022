/*
 * Plays the part of a message bus on a local socket, to check when DesktopBus treats the bus as
 * unresponsive: not when there is none, but when it accepts connections without answering. While a
 * DesktopBus object exists, the address in the environment is replaced; afterwards it is restored.
 */
#include "engine/app/DesktopBus.h"

#include "TempFolder.h"

#include <thread>

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace engine {
namespace {

TEST(DesktopBusTest, IsUnresponsiveWhileItDoesNotAnswer) {
    const TempFolder folder;
    const std::string path = folder / "bus", address = "unix:path=" + path + ",guid=7";
    setenv("DBUS_SESSION_BUS_ADDRESS", address.c_str(), true);
    EXPECT_FALSE(DesktopBus::IsUnresponsive()) << "there is no message bus";
    sockaddr_un name{.sun_family = AF_UNIX};
    // Leaves at least one zero byte at the end of the path, since the rest of the structure is
    // zero.
    path.copy(name.sun_path, sizeof name.sun_path - 1);
    const int bus = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    ASSERT_EQ(bind(bus, reinterpret_cast<sockaddr*>(&name), sizeof name), 0);
    ASSERT_EQ(listen(bus, 5), 0);
    { // the bus accepts connections, but doesn't answer, so its address is hidden from libraries
        const DesktopBus hidden;
        EXPECT_STRNE(getenv("DBUS_SESSION_BUS_ADDRESS"), address.c_str());
    }
    EXPECT_EQ(getenv("DBUS_SESSION_BUS_ADDRESS"), address);

    close(accept(bus, nullptr, nullptr)); // the connection that got no answer
    std::jthread answers([bus] {
        for (int client; (client = accept(bus, nullptr, nullptr)) >= 0; close(client))
            send(client, "REJECTED EXTERNAL\r\n", 19, MSG_NOSIGNAL); // may be too late on a busy machine
    });
    bool hasAnswered = false;
    for (int tries = 0; tries < 100 && !hasAnswered; ++tries) hasAnswered = !DesktopBus::IsUnresponsive();
    EXPECT_TRUE(hasAnswered);
    // Wakes the thread that waits in accept, whose failure ends the loop. The socket is closed
    // only after join, so the thread never uses a closed descriptor.
    shutdown(bus, SHUT_RDWR);
    answers.join();
    close(bus);
    unsetenv("DBUS_SESSION_BUS_ADDRESS");
}

}
}
