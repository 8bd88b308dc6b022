#pragma once

#include "protocol/core/DisconnectMessage.h"
#include "protocol/login/Handshakes.h"
#include "servers/GameServer.h"
#include "servers/accounts/Accounts.h"

namespace GameServers {

/// A server for players who have logged in. Each player has one connection here: a new connection replaces it.
class PlayerServer : public GameServer {
public:
    /// Rejects clients that don't send a valid token: "Authorization: Bearer TOKEN".
    Duskel::Async::Task<std::optional<base::HttpResponse>> GetRefusal(const base::HttpRequest& request) override;

    /// Returns the account of the sender. Throws KickValidateException if AcceptClient hasn't accepted the sender.
    int32_t PlayerOf(const BX::Network::CmdDesc& message) const;
    /// The device on which the player is connected.
    int64_t DeviceOf(int32_t account) const { return m_onlinePlayers.at(account).Device; }

protected:
    using Client = BX::Network::ClientNetworkConnection;

    PlayerServer(ZR_MultiplayerCore::NetworkNodeType type, base::Ref<Accounts> accounts);

    /// Returns whether a client may play as this account.
    ZR_MultiplayerCore::CanConnectResult CheckLogin(int32_t protocolVersion, int32_t account,
                                                    std::string_view token) const;
    /// Makes `client` the player's only connection. Returns true if another one had to be closed for that.
    bool AcceptClient(int32_t account, std::string_view token, Client& client);
    /// Returns null if the player isn't connected.
    base::Ref<Client> ClientOf(int32_t account) const;

    /// Called when the player is no longer connected because the connection was lost or the player has to log in again.
    virtual void OnLeft(int32_t account) = 0;
    virtual void KickClient(const base::Ref<Client>& client, ZR_MultiplayerCore::DisconnectMessage reason,
                            const std::string& comment) const;

    const base::Ref<Accounts> m_accounts;

private:
    void OnLoggedOut(int32_t account, int64_t exceptDevice);
    void OnDisconnected(const BX::Network::NetworkDisconnectInfo& info);

    struct Player {
        base::Weak<Client> Connection;
        int64_t Device = 0;
    };
    std::map<int32_t, Player> m_onlinePlayers; // by account
    Subscriptions m_subscriptions;
};

}
