#pragma once

#include "net/connections/ServerNetworkConnection.h"
#include "protocol/login/Handshakes.h"
#include "standin/Accounts.h"
#include "standin/IService.h"

namespace StandIn {

/// Lets the players of the master server into their villages, each once, and tells them its time.
class VillageHost final : public IService {
public:
    static constexpr char Path[] = "/metagame/sessions/client-session";

    explicit VillageHost(base::Ref<const Accounts> accounts);

    /// For whoever answers the commands of the village.
    const base::Ref<BX::Network::ServerNetworkConnection> Connection =
        base::Make<BX::Network::ServerNetworkConnection>();

    /// Only for who proves an account: "Authorization: Bearer TOKEN".
    std::optional<base::HttpResponse> Refuse(const base::HttpRequest& request) override;
    void Accept(base::Ref<BX::Network::INetTransport> client) override { Connection->Accept(std::move(client)); }
    Duskel::Async::Task<> StopAsync() override {
        return Connection->StopAsync(BX::Network::NetTransportCloseStatus::EndpointUnavailable);
    }

private:
    void OnConnected(const BX::Network::NetworkConnectInfo& info);
    void OnCanConnect(ZR_MultiplayerCore::CmdCanConnectHostDesc& player);
    void LetIn(int32_t accountID, BX::Network::ClientNetworkConnection& client);
    void OnSyncGameTime(BX::Network::CmdSyncGameTimeDesc& question);
    ZR_MultiplayerCore::CanConnectResult Check(const ZR_MultiplayerCore::CmdCanConnectHostDesc& player) const;

    const base::Ref<const Accounts> m_accounts;
    std::map<int32_t, base::Weak<BX::Network::ClientNetworkConnection>> m_players; // by their accounts
};

}
