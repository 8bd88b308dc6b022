#pragma once

#include "net/connections/ServerNetworkConnection.h"
#include "net/masterserver/MasterServerCommands.h"
#include "standin/IService.h"

namespace StandIn {

/// Greets clients and game hosts, and tells who wants to play whether a host has room.
class MasterServer final : public IService {
public:
    static constexpr char Path[] = "/master/sessions/client-session";

    MasterServer();

    /// When it is set, it is the answer to clients, who don't get a connection.
    std::optional<base::HttpResponse> Refusal;
    /// For what the game's own messages ask.
    const base::Ref<BX::Network::ServerNetworkConnection> Connection =
        base::Make<BX::Network::ServerNetworkConnection>();

    std::optional<base::HttpResponse> Refuse(const base::HttpRequest&) override { return Refusal; }
    void Accept(base::Ref<BX::Network::INetTransport> client) override { Connection->Accept(std::move(client)); }
    void Stop() override { Connection->Disconnect(BX::Network::NetTransportCloseStatus::EndpointUnavailable); }

private:
    void OnHello(BX::MasterServer::CmdConnectToMasterServerDesc& hello);
    void OnFindGame(BX::MasterServer::CmdFindGameDesc& search);
    void OnRegisterHost(BX::MasterServer::CmdRegisterHostDesc& host);
    void OnUpdateHost(BX::MasterServer::CmdUpdateHostDesc& host);
    void OnUnregisterHost(BX::MasterServer::CmdUnregisterHostDesc& host);
    void OnGone(const BX::Network::NetworkDisconnectInfo& info) { m_hosts.erase(info.Connection->Id); }
    BX::MasterServer::FindHostsResult FindHost() const;

    std::map<int64_t, BX::MasterServer::HostInfo> m_hosts; // by their connections
};

}
