/*
 * Runs HttpClient's tasks against a bare listening socket. The test plays the server by hand, so
 * it decides when an answer comes, or that none does, and can observe the connection from the
 * other end.
 */
#include "base/HttpClient.h"

#include "WebServer.h"
#include "async/TaskFunctions.h"

#include <gtest/gtest.h>

namespace base {
namespace {

/// Accepts the next request and leaves it unanswered.
int AcceptRequest(const Listener& server) {
    const int connection = accept(server.Socket, nullptr, nullptr);
    char request[1000];
    // Taking the request off the socket matters to the cancelling test, whose next read must find
    // the end of the connection and not leftover bytes.
    EXPECT_GT(read(connection, request, sizeof request), 0);
    return connection;
}

TEST(HttpClient, EndsTheTaskWithTheAnswer) {
    const Listener server;
    const auto task = HttpClient::SendAsync(HttpRequest::Get("http://127.0.0.1:" + server.Port));
    const int connection = AcceptRequest(server);
    // Nothing has been answered yet, so the task can't have ended.
    EXPECT_FALSE(task.IsCompleted());
    constexpr std::string_view Answer = "HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello";
    EXPECT_EQ(write(connection, Answer.data(), Answer.size()), ssize_t(Answer.size()));
    Wait(task);
    EXPECT_EQ(task.GetResult().Text(), "hello");
    close(connection);
}

TEST(HttpClient, ClosesTheConnectionWhenCancelled) {
    const Listener server;
    CancellationSource source;
    const auto task = HttpClient::SendAsync(HttpRequest::Get("http://127.0.0.1:" + server.Port), source.Token());
    const int connection = AcceptRequest(server);
    source.Cancel();
    char more;
    // Blocks until the client closes its end, which read reports as 0.
    EXPECT_EQ(read(connection, &more, 1), 0);
    Wait(task);
    EXPECT_THROW(task.GetResult(), OperationCanceledException);
    close(connection);
}

}
}
