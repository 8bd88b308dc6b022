/*
 * Drives many clients against one counting server, with each session ended by one side or the
 * other. A request carries its session's ID and a running number, and the last one of a session
 * also names how the session ends. The server compares the number with its own count and answers,
 * then ends the connection if the message tells it to; otherwise the client does that. Afterwards
 * the client compares the answers it got with the server's count, and the test checks that the
 * number of open files has gone back.
 */
#include "ManyConnections.h"

#include "async/TaskFunctions.h"
#include "base/Describe.h"
#include "base/Wire.h"

#include <filesystem>
#include <random>

#include <gtest/gtest.h>

namespace BX::Network::test {

using base::Ref;
using Duskel::Async::CompletionOf;
using Duskel::Async::Task;

// ---- The server

ENUM(SessionEnd, uint8_t, None, ClientCloses, ClientDisposes, ServerCloses, ServerDisposes)

struct CmdCountDesc : CmdRequestDesc<CmdResponseDesc> {
    int64_t Session = 0;
    uint32_t Number = 0; ///< starts at 0
    SessionEnd End{};    ///< in the last message of a session: who ends the session, and how
    std::string Load;    ///< filler that makes some messages long
    WIRE_RECORD(CmdCountDesc)
};
DESCRIBE(CmdCountDesc, Base<CmdRequestDesc<>>, Session, Number, End, Load)
WIRE(CmdCountDesc, Base<CmdRequestDesc<>>, Session, Number, End, Load)
MESSAGE(CmdCountDesc, 130, .EventLevel = Debug)

CountingServer::CountingServer() {
    m_connection->AddHandler<CmdCountDesc>(Method<&CountingServer::OnCount>(this));
    // The handler is added before the start, so it is there for the first message.
    m_connection->Start();
}

void CountingServer::Accept(Ref<INetTransport> client) {
    const Duskel::Async::NoAsyncContexts noContexts; // the clients are served on several threads at once
    m_connection->Accept(std::move(client));
}

uint32_t CountingServer::ReceivedCount(int64_t session) const {
    std::lock_guard guard(m_mutex);
    const auto found = m_received.find(session);
    // Uses find, not [], so asking about an unknown session adds no entry and gives 0.
    return found == m_received.end() ? 0 : found->second;
}

void CountingServer::OnCount(CmdCountDesc& count) {
    {
        // The lock covers just the count and is released before anything is sent. Clients read the
        // same map through ReceivedCount from other threads.
        std::lock_guard guard(m_mutex);
        // A new session's entry starts at 0, so its first message must have number 0, the next 1.
        // If number 3 follows 1, it meets the count 2 and fails.
        EXPECT_EQ(m_received[count.Session]++, count.Number);
    }
    // The connection may be gone already. The message then stays counted but gets no answer, so
    // the count can be higher than the number of acknowledged requests.
    const auto client = count.ReceiveInfo().Connection.Lock();
    if (!client) return;
    auto answer = CmdDesc::Get<CmdResponseDesc>();
    answer->SetRequestID(count.RequestID());
    // Sent before the connection is ended below, so that even a session's last request can still
    // be acknowledged.
    client->Send(std::move(answer));
    if (count.End == SessionEnd::ServerCloses) client->Disconnect(NetTransportCloseStatus::NormalClosure);
    if (count.End == SessionEnd::ServerDisposes)
        Duskel::Async::Ignore(static_cast<ClientNetworkConnection&>(*client).DisposeAsync());
}

// ---- The clients

namespace {
using Clock = std::chrono::steady_clock;

class SoakClient : public base::Object {
public:
    // The seed is the client's index, so each client draws the same random numbers in every run,
    // though threads may interleave differently.
    SoakClient(const CountingServer& server, Ref<INetClient> net, uint32_t seed)
        : m_server(server), m_net(std::move(net)), m_random(seed) {}

    // The time is checked between sessions, so a session that has begun is always played to its
    // end.
    Task<> TalkUntilAsync(Clock::time_point end) {
        while (Clock::now() < end) co_await TalkAsync();
    }

private:
    Task<> TalkAsync() {
        const auto connection = base::Make<ClientNetworkConnection>(m_net);
        co_await connection->ConnectAsync();
        // Skips None, which is 0. A draw of 6 gives 1 + 6 % 4 = 3, which is ServerCloses.
        const auto end = static_cast<SessionEnd>(1 + m_random() % 4);
        std::vector<Task<>> requests;
        for (uint32_t messagesLeft = 1 + m_random() % 50; messagesLeft > 0; --messagesLeft) {
            auto count = CmdDesc::Get<CmdCountDesc>();
            count->Session = connection->Id;
            // The size before the push is the message's number: 0, 1, 2 and so on, as the server
            // expects.
            count->Number = static_cast<uint32_t>(requests.size());
            // About one message in ten gets 0 to 19,999 characters, the others exactly 10.
            count->Load.resize(m_random() % 10 == 0 ? m_random() % 20'000 : 10);
            if (messagesLeft == 1) count->End = end;
            // Not awaited here, so many requests can still be open when the session ends.
            requests.push_back(connection->RequestAsync(std::move(count)));
        }
        // About half of the sessions first wait for one random request, which moves the end to
        // different points of the talk.
        if (m_random() % 2 == 0) co_await CompletionOf(requests[m_random() % requests.size()]);
        if (end == SessionEnd::ClientCloses) connection->Disconnect(NetTransportCloseStatus::NormalClosure);
        if (end == SessionEnd::ClientDisposes) co_await connection->DisposeAsync();
        // If the server ends the session, the client does nothing but wait here.
        co_await CompletionOf(connection->WhenLifetimeCompleted());
        for (const Task<>& request : requests) co_await CompletionOf(request);
        // Messages are handled in order: if a request has failed, no later one can have succeeded.
        const auto firstFailed = std::ranges::find_if_not(requests, IsAcknowledged);
        // With the results yes, yes, no, no, firstFailed is at index 2 and nothing from there on
        // may be acknowledged. If no request failed, the range is empty and the check passes.
        EXPECT_TRUE(std::none_of(firstFailed, requests.end(), IsAcknowledged));
        // Less or equal, because a message can arrive although its answer is lost. In the example
        // above the server must have counted at least 2.
        EXPECT_LE(firstFailed - requests.begin(), m_server.ReceivedCount(connection->Id));
    }
    static bool IsAcknowledged(const Task<>& request) {
        try {
            request.GetResult();
            return true;
        } catch (const base::Exception&) {
            return false;
        }
    }

    const CountingServer& m_server;
    const Ref<INetClient> m_net;
    std::mt19937 m_random;
};

// Linux lists the process's open descriptors in this directory. The one opened for the listing
// itself is counted too, but equally in each call, so the results can be compared.
ptrdiff_t CountOpenFiles() {
    return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), std::filesystem::directory_iterator());
}
}

void TestManyConnections(const CountingServer& server, const std::function<Ref<INetClient>()>& makeClient) {
    // Taken before the first client is made, so that the clients' sockets count as new.
    const ptrdiff_t openFilesBefore = CountOpenFiles();
    const char* seconds = std::getenv("SOAK");
    const auto end =
        Clock::now() + (seconds ? std::chrono::seconds(std::atoi(seconds)) : std::chrono::milliseconds(500));
    std::vector<Task<>> clients;
    for (uint32_t i = 0; i < 64; ++i)
        clients.push_back(base::Make<SoakClient>(server, makeClient(), i)->TalkUntilAsync(end));
    const Task<> all = Duskel::Async::WhenAll(clients);
    Duskel::Async::Wait(all);
    // Throws if a client has failed, which makes the test fail too.
    all.GetResult();
    // Descriptors may be closed a little after the clients have finished, so the count is polled
    // for up to 60 seconds. The loop stops as soon as it is back at the old value.
    const auto limit = Clock::now() + std::chrono::seconds(60);
    while (CountOpenFiles() > openFilesBefore && Clock::now() < limit)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_LE(CountOpenFiles(), openFilesBefore);
}

}
