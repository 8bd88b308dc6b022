#pragma once

#include "net/connections/MainThread.h"
#include "net/connections/ServerNetworkConnection.h"
#include "net/connections/TestTransport.h"
#include "protocol/core/CommandBases.h"

#include <gmock/gmock.h>

namespace ZR_MultiplayerCore::test {

using BX::Network::ClientNetworkConnection;

/// A client, and a server that handles all messages that pass its checks.
class PeersTest : public testing::Test, protected BX::Network::test::MainThread {
protected:
    ~PeersTest() override {
        Client->Dispose();
        if (ServerConnection) RunUntil(ServerConnection->WhenLifetimeCompleted());
    }

    /// `prepare` gets the server's end of the connection.
    template <class F> void Connect(F prepare) {
        m_server->EventClientConnected +=
            [prepare](const BX::Network::NetworkConnectInfo& info) { prepare(*info.Connection); };
        m_server->UseMiddleware([this](auto message, auto next) -> Duskel::Async::Task<Result> {
            Result result = next(message).GetResult();
            if (result.IsFailed()) return result;
            HandledMessages.push_back(std::string(message->TypeInfo().Name()));
            return Result::Handled;
        });
        m_server->Start();
        const Duskel::Async::Task<> connecting = Client->ConnectAsync();
        RunUntil(connecting);
        ServerConnection = m_server->Accept(m_transports.Ends.second);
    }
    /// Returns when the server has handled the command or disconnected the client.
    void Send(base::Ref<CmdDesc> command) {
        const size_t handled = HandledMessages.size();
        Client->Send(std::move(command));
        RunUntil([&] { return HandledMessages.size() > handled || IsClosed(); });
    }
    template <class... M> void Send() { (Send(CmdDesc::Get<M>()), ...); }

    bool IsClosed() const { return Client->TransportState()->IsClosedOrAborted(); }
    /// Returns the reason for the disconnection that the client sees: "ProtocolError MsgNotAllowed ...".
    std::string GetDisconnectReason() {
        RunUntil(Client->WhenLifetimeCompleted());
        const auto state = *Client->TransportState();
        return base::EnumText(state.CloseStatus) + " " + state.RemoteDescription.value_or("");
    }

private:
    using Result = BX::Network::NetMessageHandleResult;
    BX::Network::test::TransportPair m_transports;
    const base::Ref<BX::Network::ServerNetworkConnection> m_server = base::Make<BX::Network::ServerNetworkConnection>();

protected:
    const base::Ref<ClientNetworkConnection> Client = base::Make<ClientNetworkConnection>(m_transports.Client);
    base::Ref<ClientNetworkConnection> ServerConnection; // the server's end of the same connection
    std::vector<std::string> HandledMessages;
};

}
