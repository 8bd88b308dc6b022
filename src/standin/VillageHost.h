#pragma once

#include "protocol/login/Handshakes.h"
#include "standin/Accounts.h"
#include "standin/GameServer.h"

namespace StandIn {

/// Lets the players of the master server into their villages, each once, and tells them its time.
class VillageHost final : public GameServer {
public:
    static constexpr char Path[] = "/metagame/sessions/client-session";

    explicit VillageHost(base::Ref<const Accounts> accounts);

    /// Who has sent it. Kicks the sender if he wasn't let in.
    const Account& PlayerOf(const BX::Network::CmdDesc& message) const;

    /// Only for who proves an account: "Authorization: Bearer TOKEN".
    std::optional<base::HttpResponse> Refuse(const base::HttpRequest& request) override;

private:
    void OnCanConnect(ZR_MultiplayerCore::CmdCanConnectHostDesc& player);
    void LetIn(const Account& account, BX::Network::ClientNetworkConnection& client);
    void OnSyncGameTime(BX::Network::CmdSyncGameTimeDesc& question);
    ZR_MultiplayerCore::CanConnectResult Check(const ZR_MultiplayerCore::CmdCanConnectHostDesc& player) const;

    const base::Ref<const Accounts> m_accounts;
    std::map<const Account*, base::Weak<BX::Network::ClientNetworkConnection>> m_players;
};

}
