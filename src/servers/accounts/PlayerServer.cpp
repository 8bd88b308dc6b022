/*
 * Tracks which connection and device each logged-in account uses. AcceptClient fills
 * m_onlinePlayers, PlayerOf and ClientOf search it, and OnLoggedOut and OnDisconnected remove
 * entries and then call OnLeft. An entry must be replaced or erased before its old connection is
 * closed, so that the disconnection isn't taken for the player leaving.
 */
#include "servers/accounts/PlayerServer.h"

#include "async/TaskFunctions.h"
#include "protocol/core/ValidateException.h"
#include "protocol/login/DisconnectService.h"
#include "servers/Gateway.h"

namespace GameServers {

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using base::Ref;

// The base class is initialized before m_accounts, so it reads the parameter before the move. The
// body must use the member.
PlayerServer::PlayerServer(NetworkNodeType type, Ref<Accounts> accounts)
    : GameServer(type, accounts->Store), m_accounts(std::move(accounts)) {
    Connection->EventClientDisconnected += Method<&PlayerServer::OnDisconnected>(this);
    m_subscriptions.Add(m_accounts->EventLoggedOut, Method<&PlayerServer::OnLoggedOut>(this));
}

Duskel::Async::Task<std::optional<base::HttpResponse>> PlayerServer::GetRefusal(const base::HttpRequest& request) {
    return Store->RunTransactionAsync([accounts = m_accounts, token = BearerTokenOf(request)] {
        return accounts->FindByToken(token) ? std::nullopt : std::optional(base::HttpResponse{.Code = 401});
    });
}

CanConnectResult PlayerServer::CheckLogin(int32_t protocolVersion, int32_t account, std::string_view token) const {
    if (protocolVersion != CmdDesc::Version) return CanConnectResult::OldVersion;
    // A valid token of another account is refused too.
    return m_accounts->FindByToken(token) == account ? CanConnectResult::Allow : CanConnectResult::InvalidToken;
}

bool PlayerServer::AcceptClient(int32_t account, std::string_view token, Client& client) {
    PendingConnections.Remove(client);
    client.Data.Set(m_accounts->GetRateLimit(account));
    const Player player{base::Weak(&client), m_accounts->DeviceOf(account, token).value_or(0)};
    // Stores the new connection before the old one is kicked. OnDisconnected then finds no entry
    // for the old one and doesn't call OnLeft for a player who is still here.
    const auto previous = std::exchange(m_onlinePlayers[account], player).Connection.Lock();
    // A client that logs in again on the same connection must not kick itself.
    if (!previous || previous == &client) return false;
    KickClient(previous, DisconnectMessage::KcOtherDeviceLogined, "The player has connected again.");
    return true;
}

int32_t PlayerServer::PlayerOf(const CmdDesc& message) const {
    const auto sender = message.ReceiveInfo().Connection.Lock();
    // If one client has logged in as several players, this returns the lowest account number,
    // because the map is sorted by account.
    for (const auto& [account, player] : m_onlinePlayers)
        if (sender && player.Connection.Lock() == sender) return account;
    throw KickValidateException(message, DisconnectMessage::NeedRelogin, "the sender isn't logged in");
}

Ref<PlayerServer::Client> PlayerServer::ClientOf(int32_t account) const {
    const auto player = m_onlinePlayers.find(account);
    return player == m_onlinePlayers.end() ? nullptr : player->second.Connection.Lock();
}

void PlayerServer::OnLoggedOut(int32_t account, int64_t exceptDevice) {
    const auto player = m_onlinePlayers.find(account);
    if (player == m_onlinePlayers.end() || player->second.Device == exceptDevice) return;
    // Taken before the erase, which invalidates the iterator. With the entry gone, the later
    // disconnection can't call OnLeft a second time.
    const auto client = player->second.Connection.Lock();
    m_onlinePlayers.erase(player);
    OnLeft(account);
    if (client) KickClient(client, DisconnectMessage::NeedRelogin, "The password was changed.");
}

void PlayerServer::OnDisconnected(const NetworkDisconnectInfo& info) {
    Store::StoreTransaction transaction(*Store);
    // Loops over a copy, because erasing the current entry would invalidate the iterator of a loop
    // over the map itself.
    for (const auto& [account, player] : std::map(m_onlinePlayers)) // a client can log in as several players
        if (player.Connection == info.Connection.Get()) {           // skips players who have reconnected meanwhile
            m_onlinePlayers.erase(account);
            OnLeft(account);
        }
    transaction.Commit();
}

void PlayerServer::KickClient(const Ref<Client>& client, DisconnectMessage reason, const std::string& comment) const {
    DisconnectService().KickClient(client, reason, comment);
}

}
