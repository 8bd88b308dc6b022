#include "net/core/Socket.h"

#include "net/core/NetworkThread.h"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

namespace BX::Network::test {
namespace {

TEST(Socket, GetsNoEventsAfterClosingEvenIfAnotherProcessHasItOpen) {
    int ends[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
    const int copy = dup(ends[0]); // as a child process that is just starting would have
    NetworkThread::Instance()->Send([&] { Socket socket(ends[0]); });
    EXPECT_EQ(write(ends[1], "late", 4), 4);
    NetworkThread::Instance()->Send([] {}); // waits for the thread; an event of the closed socket would crash it
    close(ends[1]);
    close(copy);
}

}
}
