/*
 * Answers a client's greeting, login, registration and changes to the account, and tells it
 * whether a village host has room. The constructor ties the messages to their handlers. A greeting
 * puts the connection into m_pendingLogins, a successful login enters it in m_players, and
 * AccountOf finds the account of later messages there. Handlers that need a password hash leave
 * the answer to a callback, which HashPasswords gets along with the passwords. OnDisconnected
 * clears what is kept by connection.
 */
#include "servers/accounts/MasterServer.h"

#include "base/Limits.h"
#include "protocol/core/ValidateException.h"

namespace GameServers {

using namespace BX::MasterServer;
using namespace BX::Network;
using namespace ZR_MultiplayerCore;

// The base class is initialized first, so accounts->Store is read before accounts is moved from.
// m_passwordAttempts in turn uses m_accounts and therefore has to be declared after it.
MasterServer::MasterServer(base::Ref<Accounts> accounts)
    : GameServer(NetworkNodeType::MasterServer, accounts->Store), m_accounts(std::move(accounts)) {
    Connection->AddHandler<CmdConnectToMasterServerDesc>(Method<&MasterServer::OnHello>(this));
    Connection->AddHandler<CmdAuthorizeDesc>(Method<&MasterServer::OnAuthorize>(this));
    Connection->AddHandler<CmdRegisterAccountDesc>(Method<&MasterServer::OnRegisterAccount>(this));
    Connection->AddHandler<CmdForgotPasswordDesc>(Method<&MasterServer::OnForgotPassword>(this));
    Connection->AddHandler<CmdResendEmailDesc>(Method<&MasterServer::OnResendEmail>(this));
    Connection->AddHandler<CmdChangeEmailDesc>(Method<&MasterServer::OnChangeEmail>(this));
    Connection->AddHandler<CmdAddToLobbyDisconnectQueueDesc>(Method<&MasterServer::OnAddToLobbyDisconnectQueue>(this));
    Connection->AddHandler<CmdFindGameDesc>(Method<&MasterServer::OnFindGame>(this));
    Connection->AddHandler<CmdRegisterHostDesc>(Method<&MasterServer::OnRegisterHost>(this));
    Connection->AddHandler<CmdUpdateHostDesc>(Method<&MasterServer::OnUpdateHost>(this));
    Connection->AddHandler<CmdUnregisterHostDesc>(Method<&MasterServer::OnUnregisterHost>(this));
    Connection->EventClientDisconnected += Method<&MasterServer::OnDisconnected>(this);
    // Checks identities of other networks before the handlers run, which lets OnAuthorize and
    // OnRegisterAccount ask GetSenderIdentity for the result.
    VerifyIdentities(*Connection);
    // With account 5 logged in from devices 1 and 2, a logout except for device 1 drops the entry
    // of device 2. That connection then counts as not logged in, as AccountOf finds nothing.
    m_subscriptions.Add(m_accounts->EventLoggedOut, [this](int32_t account, int64_t exceptDevice) {
        std::erase_if(m_players, [=](const auto& player) {
            return player.second.Account == account && player.second.Device != exceptDevice;
        });
    });
}

void MasterServer::OnHello(CmdConnectToMasterServerDesc& request) {
    using enum CmdConnectedToMasterServerDesc::ResultType;
    if (const auto client = base::As<ClientNetworkConnection>(request.ReceiveInfo().Connection.Lock())) {
        PendingConnections.Remove(*client);
        m_pendingLogins.Remove(*client); // in case the client sends its first message twice
        m_pendingLogins.Add(client);
    }
    auto answer = CmdDesc::Get<CmdConnectedToMasterServerDesc>();
    answer->ServerProtocolVersion = CmdDesc::Version;
    // Equal versions leave the default result. Against a server with version 4, a client with 3
    // gets NeedUpdate and one with 5 gets WaitForServerUpdate.
    if (request.ClientProtocolVersion < CmdDesc::Version) answer->Result = NeedUpdate;
    if (request.ClientProtocolVersion > CmdDesc::Version) answer->Result = WaitForServerUpdate;
    Answer(request, std::move(answer));
}

// ---- Accounts

void MasterServer::OnAuthorize(CmdAuthorizeDesc& login) {
    // Has to match exactly; a newer version is refused as well.
    if (login.UpdateVersion != Configuration.UpdateVersion)
        return AnswerLogin(login, {.Error = TextMessage::InvalidUpdateVersion});
    // Network is also set if the check of the identity failed. The identity then carries the
    // error, and LogIn receives it that way.
    if (const Identity identity = GetSenderIdentity(login); identity.Network)
        return AnswerLogin(login, m_accounts->LogIn(identity));
    const auto stored = m_accounts->FindPasswordHash(login);
    if (!stored) return AnswerLogin(login, m_accounts->LogIn(login)); // by token, or the account doesn't exist
    // The references keep the server and the message alive, since the callback can run after this
    // handler has returned.
    const auto answer = [self = base::Ref(this), message = base::Ref(&login)](const auto& hashed) {
        self->AnswerLogin(*message, self->m_accounts->LogIn(*message, hashed));
    };
    // A login with a password also contains the token of the device's previous login, if any.
    const int64_t device = m_accounts->DeviceOf(stored->ID, login.Token).value_or(0);
    // Unlike other messages, a login contains the password in plain text.
    m_accounts->HashPasswords(base::Ref(&login), {.StoredHash = stored, .Entered = login.Password}, answer,
                              m_passwordAttempts->WaitForTurnAsync(login, stored->ID, device));
}

void MasterServer::AnswerLogin(CmdAuthorizeDesc& login, Accounts::Login result) {
    auto answer = CmdDesc::Get<CmdAuthorizeAnswerDesc>();
    // Sent with refusals too, so a client with the wrong UpdateVersion still receives the current
    // configuration.
    answer->Conf = Configuration;
    answer->Error = result.Error;
    if (result.Error == TextMessage::None) {
        // The ID and the token are read before Info is moved into the answer below.
        const int32_t account = result.Info.ID;
        m_players[login.ReceiveInfo().ConnectionId] = {account,
                                                       m_accounts->DeviceOf(account, result.Info.Token).value_or(0)};
        if (const auto client = login.ReceiveInfo().Connection.Lock())
            client->Data.Set(m_accounts->GetRateLimit(account));
        answer->Result = {.AccountInfo = std::move(result.Info),
                          .AccountExtra = CommonAccountExtra,
                          .PlayerInfo = std::move(result.Player),
                          .BattleHostInfo = FindBattle(account, login.BattleExitToken),
                          .IsInLobbyDisconnectQueue = m_waitingForBattle.contains(account),
                          .DebugLogInterval = -1}; // negative: clients send no log
    }
    Answer(login, std::move(answer));
}

void MasterServer::OnRegisterAccount(CmdRegisterAccountDesc& message) {
    const bool hasMail = message.RegisterType == RegisterType::Email;
    if (hasMail && message.Email.empty()) return AnswerRegistration(message, {.Error = TextMessage::WrongEmailFormat});
    // The identity has to be read now: the middleware takes it off the connection after this
    // handler is done, while the callback may run later.
    const Accounts::NewAccount newAccount{.Name = message.UserName,
                                          .Password = DecryptPassword(message.Password),
                                          .Mail = hasMail ? message.Email : "",
                                          .Language = message.Language,
                                          .ExternalIdentity = GetSenderIdentity(message),
                                          .PictureUrl = message.FacebookData.FacebookAvatarURL};
    const auto answer = [self = base::Ref(this), message = base::Ref(&message), newAccount](const auto& hashed) {
        self->AnswerRegistration(*message, self->m_accounts->Register(newAccount, hashed));
    };
    m_accounts->HashPasswords(base::Ref(&message), {.NewPassword = newAccount.Password}, answer);
}

void MasterServer::AnswerRegistration(CmdRegisterAccountDesc& registration, Accounts::Login result) {
    auto answer = CmdDesc::Get<CmdRegisterAccountAnswerDesc>();
    answer->Error = result.Error;
    // Registering doesn't log the player in: m_players gets no entry, so the client still has to
    // send a login.
    if (result.Error == TextMessage::None) {
        answer->AccountInfo = std::move(result.Info);
        answer->AccountExtra = CommonAccountExtra;
    }
    Answer(registration, std::move(answer));
}

void MasterServer::OnForgotPassword(CmdForgotPasswordDesc& request) {
    auto answer = CmdDesc::Get<CmdForgotPasswordAnswerDesc>();
    answer->Error = m_accounts->ForgotPassword(request.Mail);
    answer->Mail = request.Mail;
    Answer(request, std::move(answer));
}

void MasterServer::OnChangeEmail(CmdChangeEmailDesc& change) {
    const std::string password = DecryptPassword(change.Password);
    const auto changeMail = [=, self = base::Ref(this), message = base::Ref(&change)](const auto& hashed) {
        auto answer = CmdDesc::Get<CmdChangeEmailAnswerDesc>();
        // The account is looked up again, as the player may have been logged out while the
        // password was hashed.
        answer->Error = self->m_accounts->ChangeMail(self->AccountOf(*message), message->Mail, password, hashed);
        answer->Mail = message->Mail;
        self->Answer(*message, std::move(answer));
    };
    m_accounts->HashPasswords(base::Ref(&change),
                              {.StoredHash = m_accounts->GetPasswordHash(AccountOf(change)), .Entered = password},
                              changeMail);
}

/// Nothing sends this message at the moment. It is only accepted from this process, since anybody who connects could
/// otherwise send it for any player.
void MasterServer::OnAddToLobbyDisconnectQueue(CmdAddToLobbyDisconnectQueueDesc& player) {
    if (!player.ReceiveInfo().IsLoopback)
        throw KickValidateException(player, DisconnectMessage::NotValidated, "not sent by this process's lobby");
    // Kept by account rather than by connection, so it outlasts the disconnect and the next login
    // can report it.
    if (player.IsAdded)
        m_waitingForBattle.insert(player.AccountID);
    else
        m_waitingForBattle.erase(player.AccountID);
}

int32_t MasterServer::AccountOf(const CmdDesc& message) const {
    const auto player = m_players.find(message.ReceiveInfo().ConnectionId);
    return player == m_players.end() ? -1 : player->second.Account;
}

void MasterServer::OnDisconnected(const NetworkDisconnectInfo& info) {
    m_pendingLogins.Remove(*info.Connection);
    // Erasing an ID that a map lacks does nothing, so it doesn't matter how far the client got or
    // whether it was a host.
    m_players.erase(info.Connection->Id);
    m_hosts.erase(info.Connection->Id);
}

// ---- Village hosts. At the moment, there is only one. It runs in this process and is added by AddHost. Others would
// register with messages.

void MasterServer::OnFindGame(CmdFindGameDesc& search) {
    auto answer = CmdDesc::Get<CmdHostsFoundDesc>();
    answer->FindResult = FindHost();
    Answer(search, std::move(answer));
}

FindHostsResult MasterServer::FindHost() const {
    if (m_hosts.empty()) return FindHostsResult::HostsNotFound;
    // A host with 49 of 50 players has room, one with 50 of 50 hasn't. One host with room is
    // enough for Success.
    const auto hasRoom = [](const auto& host) { return host.second.PlayersCount < host.second.PlayersLimit; };
    return std::ranges::any_of(m_hosts, hasRoom) ? FindHostsResult::Success : FindHostsResult::HostsBusy;
}

void MasterServer::OnRegisterHost(CmdRegisterHostDesc& host) {
    using enum CmdRegisterHostAnswerDesc::RegisterHostResult;
    auto answer = CmdDesc::Get<CmdRegisterHostAnswerDesc>();
    // try_emplace leaves an existing entry alone, so a second registration from the same
    // connection changes nothing and gets AlredyHost.
    const bool isNew = m_hosts.try_emplace(host.ReceiveInfo().ConnectionId, *host.HostInfo).second;
    answer->RegisterHostAnswer = isNew ? Success : AlredyHost;
    Answer(host, std::move(answer));
}

void MasterServer::OnUpdateHost(CmdUpdateHostDesc& host) {
    const auto entry = m_hosts.find(host.ReceiveInfo().ConnectionId);
    // Updates from connections that haven't registered are ignored, so they can't add a host.
    if (entry == m_hosts.end()) return;
    entry->second.PlayersCount = host.PlayersCount;
    entry->second.PlayersLimit = host.PlayersLimit;
}

void MasterServer::OnUnregisterHost(CmdUnregisterHostDesc& host) { m_hosts.erase(host.ReceiveInfo().ConnectionId); }

}
