/*
 * Sets up a client connection for a test and turns its errors and endings into short texts that
 * can be compared. The constructor subscribes to the notifications before anything is connected,
 * so Events holds them in order from the start. Connect joins both ends, and the destructor ends
 * them and waits until the connection object is gone.
 */
#include "ConnectionFixture.h"

#include "async/TaskFunctions.h"
#include "base/Describe.h"
#include "base/Wire.h"

namespace BX::Network::test {

using base::Ref;

DESCRIBE(CmdAskDesc, Base<CmdRequestDesc<>>)
WIRE(CmdAskDesc, Base<CmdRequestDesc<>>)
MESSAGE(CmdAskDesc, 121)

std::exception_ptr GetError(const Duskel::Async::Task<>& task) {
    // GetResult throws the task's error again, which also counts as reading it.
    try {
        task.GetResult();
    } catch (...) {
        return std::current_exception();
    }
    return nullptr;
}

std::string DescribeError(const Duskel::Async::Task<>& task) {
    const std::exception_ptr failure = GetError(task);
    return failure ? base::ErrorTypeName(failure) + ": " + base::ErrorMessage(failure) : "none";
}

Duskel::Async::Task<NetMessageHandleResult> WaitUntilCancelled(Ref<CmdDesc> message, HandleNetMessage) {
    // The delay is far longer than a test, so in practice it ends by cancellation. That throws
    // here, and Handled isn't returned.
    co_await Duskel::Async::Delay(base::TimeSpan::FromHours(1), message->ReceiveInfo().CancellationToken());
    co_return NetMessageHandleResult::Handled;
}

std::string DescribeEnd(const NetTransportState& state) {
    if (state.Status == NetTransportStatus::Aborted) return "aborted";
    return base::EnumText(state.CloseStatus) + " " + state.LocalDescription.value_or("") +
           state.RemoteDescription.value_or("");
}

ConnectionFixture::ConnectionFixture(TestConnection ends)
    : Connection(base::Make<ClientNetworkConnection>(std::move(ends.Client))), m_findServer(std::move(ends.Server)) {
    Connection->AddNetworkListener(*this);
    Connection->EventConnected += [this](const NetworkConnectInfo&) { Events.push_back("connected"); };
    Connection->EventFailedToConnect += [this](const auto&) { Events.push_back("failed"); };
    Connection->EventDisconnected += [this](const NetworkDisconnectInfo& info) {
        // A close status must be present exactly when the connection was closed rather than
        // aborted.
        EXPECT_EQ(info.CloseStatus.has_value(),
                  info.Connection->TransportState()->Status != NetTransportStatus::Aborted);
        Events.push_back("disconnected " + DescribeEnd(*info.Connection->TransportState()));
    };
}

/// Checks that nothing keeps the connection alive.
ConnectionFixture::~ConnectionFixture() {
    Connection->Dispose();
    if (Server) Duskel::Async::Wait(Server->DisposeAsync());
    // The fixture gives up its own reference. The weak one expires once callbacks and tasks have
    // released theirs too, so a reference cycle would keep the wait below from ending.
    const base::Weak<ClientNetworkConnection> connection = std::exchange(Connection, nullptr);
    RunUntil([&] { return connection.HasExpired(); });
}

void ConnectionFixture::Connect() {
    const Duskel::Async::Task<> connecting = Connection->ConnectAsync();
    RunUntil(connecting);
    (void)GetError(connecting); // some tests cause an error here, and unread errors are reported
    // The server's end may turn up later than the client's, and m_findServer returns null until
    // then.
    RunUntil([&] { return (Server = m_findServer()) != nullptr; });
}

}
