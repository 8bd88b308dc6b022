#pragma once

#include "net/masterserver/MasterServerCommands.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/Registration.h"
#include "servers/GameServer.h"
#include "servers/accounts/Accounts.h"
#include "servers/accounts/PasswordAttempts.h"

namespace GameServers {

/// Greets clients and village hosts, logs players in, and informs them whether a village host is available. In the
/// messages, village hosts are called game hosts.
class MasterServer final : public GameServer {
public:
    static constexpr char Path[] = "/master/sessions/client-session";

    explicit MasterServer(base::Ref<Accounts> accounts = base::Make<Accounts>());

    /// If set, clients can't connect and get this response.
    std::optional<base::HttpResponse> Refusal;
    /// The version of the balance that clients must have, and how they download it. -1: none.
    ZR_MultiplayerCore::ClientRemoteConfiguration Configuration{.UpdateVersion = -1};

    /// Returns the battle to which a player has to return, if any. `exitToken` can prove that the player has left it.
    std::function<std::optional<ZR_Core::ClientBattleInfo>(int32_t account, const std::string& exitToken)> FindBattle =
        [](auto...) { return std::nullopt; };

    /// Adds a village host that runs in this process and never leaves. Must be called before the first client connects.
    /// Hosts are stored by connection ID. This one has no connection, so it gets the ID of the master server itself.
    void AddHost(const BX::MasterServer::HostInfo& host) { m_hosts.emplace(Connection->Id, host); }

    Duskel::Async::Task<std::optional<base::HttpResponse>> GetRefusal(const base::HttpRequest&) override {
        return Refusal;
    }

private:
    void OnHello(BX::MasterServer::CmdConnectToMasterServerDesc& request);
    void OnAuthorize(ZR_MultiplayerCore::CmdAuthorizeDesc& login);
    void AnswerLogin(ZR_MultiplayerCore::CmdAuthorizeDesc& login, Accounts::Login result);
    void OnRegisterAccount(ZR_MultiplayerCore::CmdRegisterAccountDesc& message);
    void AnswerRegistration(ZR_MultiplayerCore::CmdRegisterAccountDesc& registration, Accounts::Login result);
    void OnForgotPassword(ZR_MultiplayerCore::CmdForgotPasswordDesc& request);
    void OnResendEmail(ZR_MultiplayerCore::CmdResendEmailDesc& request) { m_accounts->ResendMail(AccountOf(request)); }
    void OnChangeEmail(ZR_MultiplayerCore::CmdChangeEmailDesc& change);
    void OnAddToLobbyDisconnectQueue(ZR_MultiplayerCore::CmdAddToLobbyDisconnectQueueDesc& player);
    void OnFindGame(BX::MasterServer::CmdFindGameDesc& search);
    void OnRegisterHost(BX::MasterServer::CmdRegisterHostDesc& host);
    void OnUpdateHost(BX::MasterServer::CmdUpdateHostDesc& host);
    void OnUnregisterHost(BX::MasterServer::CmdUnregisterHostDesc& host);
    void OnDisconnected(const BX::Network::NetworkDisconnectInfo& info);
    BX::MasterServer::FindHostsResult FindHost() const;
    /// Returns the account as which the sender has logged in, or -1.
    int32_t AccountOf(const BX::Network::CmdDesc& message) const;

    const base::Ref<Accounts> m_accounts;
    // Clients that have sent their greeting. They stay here until they disconnect, soon after the login.
    BX::Network::PendingConnections m_pendingLogins{base::Limits::MaxPendingConnections, base::Limits::LoginTimeout};
    std::map<int64_t, BX::MasterServer::HostInfo> m_hosts; // by connection
    struct Player {
        int32_t Account;
        int64_t Device;
    };
    std::map<int64_t, Player> m_players;  // by connection
    std::set<int32_t> m_waitingForBattle; // accounts that still wait for their battle after leaving the lobby
    const base::Ref<PasswordAttempts> m_passwordAttempts = base::Make<PasswordAttempts>(m_accounts->Store);
    Subscriptions m_subscriptions;
};

}
