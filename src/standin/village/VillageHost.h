#pragma once

#include "protocol/login/Handshakes.h"
#include "standin/GameServer.h"
#include "standin/accounts/Accounts.h"

namespace StandIn {

/// Lets the players of the master server into their villages, each once, and tells them its time.
class VillageHost final : public GameServer {
public:
    static constexpr char Path[] = "/metagame/sessions/client-session";

    explicit VillageHost(base::Ref<Accounts> accounts);

    /// The account that has sent it. Kicks the sender if he wasn't let in.
    int32_t PlayerOf(const BX::Network::CmdDesc& message) const;

    /// Only for who proves an account: "Authorization: Bearer TOKEN".
    Duskel::Async::Task<std::optional<base::HttpResponse>> Refuse(const base::HttpRequest& request) override;

private:
    void OnCanConnect(ZR_MultiplayerCore::CmdCanConnectHostDesc& player);
    void LetIn(int32_t account, BX::Network::ClientNetworkConnection& client);
    void OnGone(const BX::Network::NetworkDisconnectInfo& info);
    void OnSyncGameTime(BX::Network::CmdSyncGameTimeDesc& question);
    ZR_MultiplayerCore::CanConnectResult Check(const ZR_MultiplayerCore::CmdCanConnectHostDesc& player) const;

    const base::Ref<Accounts> m_accounts;
    std::map<int32_t, base::Weak<BX::Network::ClientNetworkConnection>> m_players; // by their accounts
};

}
