#pragma once

#include "Line.h"
#include "MainThread.h"
#include "net/connections/ClientNetworkConnection.h"

#include <gmock/gmock.h>

namespace BX::Network::test {

struct CmdAskDesc : CmdRequestDesc<CmdResponseDesc> {
    WIRE_RECORD(CmdAskDesc)
};

/// What the task has failed with, or null.
std::exception_ptr FailureOf(const Duskel::Async::Task<>& task);
/// The type and message of a task's error, or "none".
std::string ErrorOf(const Duskel::Async::Task<>& task);

/// A connection, and in Events all that its user is told.
class Scene : public MainThread, public INetworkEventsListener {
public:
    explicit Scene(Line line);
    ~Scene();

    void Connect();
    /// The class of the next message that the server receives.
    std::string NextAtServer() { return NextMessage(*Server)->ToString(); }

    base::Ref<ClientNetworkConnection> Connection;
    base::Ref<INetTransport> Server;

private:
    void SetNetworkHandlers(NetworkSession&) override { Events.push_back("handlers set"); }
    void RemoveNetworkHandlers(NetworkSession&) override { Events.push_back("handlers removed"); }

    const std::function<base::Ref<INetTransport>()> m_findServer;
};

/// A middleware that lets go of the message only when its handling is cancelled.
Duskel::Async::Task<NetMessageHandleResult> WaitUntilCancelled(base::Ref<CmdDesc> message, HandleNetMessage next);

/// "NormalClosure bye", or "aborted": the same for both ends.
std::string ReasonOf(const NetTransportState& state);

}
