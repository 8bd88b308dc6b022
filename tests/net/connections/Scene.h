#pragma once

#include "../../async/TestContext.h"
#include "Line.h"
#include "net/connections/ClientNetworkConnection.h"

#include <gmock/gmock.h>

namespace BX::Network::test {

struct CmdAskDesc : CmdRequestDesc<CmdResponseDesc> {
    WIRE_RECORD(CmdAskDesc)
};

/// What the task has failed with, or null.
std::exception_ptr FailureOf(const Duskel::Async::Task<>& task);
/// Its type and message, or "none".
std::string ErrorOf(const Duskel::Async::Task<>& task);

/// A connection, the context that stands for the main thread, and in Events all that its user is told.
class Scene : public INetworkEventsListener {
public:
    explicit Scene(Line line);
    ~Scene();

    /// Runs the context meanwhile. The loops of the connection run on other threads.
    template <std::predicate F> void RunUntil(F done) {
        const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!done()) {
            ASSERT_LT(std::chrono::steady_clock::now(), limit);
            RunContext();
            std::this_thread::yield();
        }
    }
    void RunUntil(const Duskel::Async::Task<>& task) {
        RunUntil([&] { return task.IsCompleted(); });
    }
    void Connect();
    /// The class of the next message that the server receives.
    std::string NextAtServer();

    base::Ref<ClientNetworkConnection> Connection;
    base::Ref<INetTransport> Server;
    std::vector<std::string> Events;

private:
    void RunContext();
    void SetNetworkHandlers(NetworkSession&) override { Events.push_back("handlers set"); }
    void RemoveNetworkHandlers(NetworkSession&) override { Events.push_back("handlers removed"); }

    Duskel::Async::TestContext m_context;
    const std::function<base::Ref<INetTransport>()> m_findServer;
};

/// A middleware that lets go of the message only when its handling is cancelled.
Duskel::Async::Task<NetMessageHandleResult> WaitUntilCancelled(base::Ref<CmdDesc> message, HandleNetMessage next);

/// "NormalClosure bye", or "aborted": the same for both ends.
std::string ReasonOf(const NetTransportState& state);

}
