#pragma once

#include "protocol/core/DisconnectMessage.h"
#include "protocol/login/Handshakes.h"
#include "standin/GameServer.h"
#include "standin/accounts/Accounts.h"

namespace StandIn {

/// A server for players who have logged in. Each is here once: who comes again takes the place of his former client.
class PlayerServer : public GameServer {
public:
    /// Only for who proves an account: "Authorization: Bearer TOKEN".
    Duskel::Async::Task<std::optional<base::HttpResponse>> Refuse(const base::HttpRequest& request) override;

    /// The account that has sent it. Kicks the sender if he wasn't let in.
    int32_t PlayerOf(const BX::Network::CmdDesc& message) const;
    /// On which the player is here.
    int64_t DeviceOf(int32_t account) const { return m_present.at(account).Device; }

protected:
    using Client = BX::Network::ClientNetworkConnection;

    PlayerServer(ZR_MultiplayerCore::NetworkNodeType kind, base::Ref<Accounts> accounts);

    /// Whether a client may play as this account.
    ZR_MultiplayerCore::CanConnectResult Check(int32_t protocolVersion, int32_t account, std::string_view token) const;
    /// Says whether he was here already.
    bool LetIn(int32_t account, std::string_view token, Client& client);
    /// None when he isn't here.
    base::Ref<Client> ClientOf(int32_t account) const;

    /// He isn't here any more: the line is broken, or he has to log in anew.
    virtual void OnLeft(int32_t account) = 0;
    virtual void ThrowOut(const base::Ref<Client>& client, ZR_MultiplayerCore::DisconnectMessage why,
                          const std::string& comment) const;

    const base::Ref<Accounts> m_accounts;

private:
    void OnLoggedOut(int32_t account, int64_t exceptDevice);
    void OnGone(const BX::Network::NetworkDisconnectInfo& info);

    struct Player {
        base::Weak<Client> Connection;
        int64_t Device = 0;
    };
    std::map<int32_t, Player> m_present; // by their accounts
    Subscriptions m_subscriptions;
};

}
