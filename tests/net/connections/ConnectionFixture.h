#pragma once

#include "MainThread.h"
#include "TestConnection.h"
#include "net/connections/ClientNetworkConnection.h"

#include <gmock/gmock.h>

namespace BX::Network::test {

struct CmdAskDesc : CmdRequestDesc<CmdResponseDesc> {
    WIRE_RECORD(CmdAskDesc)
};

/// Returns the task's error, or null.
std::exception_ptr GetError(const Duskel::Async::Task<>& task);
/// Returns the type and message of the task's error, or "none".
std::string DescribeError(const Duskel::Async::Task<>& task);

/// A client's connection. Its notifications are added to MainThread::Events.
class ConnectionFixture : public MainThread, public INetworkEventsListener {
public:
    explicit ConnectionFixture(TestConnection ends);
    ~ConnectionFixture();

    void Connect();
    /// Returns the class of the next message that the server receives.
    std::string NextServerMessage() { return NextMessage(*Server)->ToString(); }

    base::Ref<ClientNetworkConnection> Connection;
    base::Ref<INetTransport> Server;

private:
    void SetNetworkHandlers(NetworkSession&) override { Events.push_back("handlers set"); }
    void RemoveNetworkHandlers(NetworkSession&) override { Events.push_back("handlers removed"); }

    const std::function<base::Ref<INetTransport>()> m_findServer;
};

/// A middleware that doesn't finish until the handling of the message is cancelled.
Duskel::Async::Task<NetMessageHandleResult> WaitUntilCancelled(base::Ref<CmdDesc> message, HandleNetMessage next);

/// Returns why the connection has ended, such as "NormalClosure bye" or "aborted".
std::string DescribeEnd(const NetTransportState& state);

}
