/*
 * Serves a game client from its login to the requests that change its village. The constructor
 * attaches the message handlers; only with a realm does it also register the village requests and
 * the news check. A client passes OnCanConnect first, then OnGetVillage enters the player into the
 * realm, and only after that does HandleRequest accept requests from them. Messages to players and
 * disconnects wait for the store's commit, so they don't run ahead of data that could still be
 * rolled back.
 */
#include "servers/village/VillageServer.h"

#include "base/Clock.h"
#include "base/Limits.h"
#include "protocol/core/MessageRateLimit.h"
#include "protocol/core/ValidateException.h"
#include "protocol/metagame/VillageData.h"
#include "protocol/services/NewsCommands.h"
#include "servers/village/AllVillageRequests.h"
#include "servers/village/News.h"

namespace GameServers {

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using base::Ref;

VillageServer::VillageServer(Ref<Accounts> accounts, Ref<GameServers::StoredVillages> villages, Bulletin bulletin,
                             Ref<GameServers::Realm> realm)
    : PlayerServer(NetworkNodeType::Host, std::move(accounts)), m_villages(std::move(villages)),
      m_bulletin(std::move(bulletin)), m_realm(std::move(realm)) {
    Connection->AddHandler<CmdCanConnectHostDesc>(Method<&VillageServer::OnCanConnect>(this));
    Connection->AddHandler<CmdSyncGameTimeDesc>(Method<&VillageServer::OnSyncGameTime>(this));
    Connection->AddHandler<CmdGetVillageDesc>(Method<&VillageServer::OnGetVillage>(this));
    Connection->AddHandler<CmdChangeLanguageDesc>(Method<&VillageServer::OnChangeLanguage>(this));
    VerifyIdentities(*Connection);
    // Without a realm, the handlers above are all that the server offers. The code below uses
    // m_realm without checking it again, as do HandleRequest and NotifyNews, which depend on this
    // early return.
    if (!m_realm) return;
    for (const VillageRequestHandler& row : AllVillageRequests()) row.Register(*this);
    // The lambda holds a plain pointer to this server, which is why the destructor has to replace
    // it.
    m_realm->OnlinePlayers->Send = [this](int32_t account, Ref<CmdDesc> message) { Send(account, std::move(message)); };
    m_subscriptions.Add(m_realm->EventTicked, Method<&VillageServer::NotifyNews>(this));
}
VillageServer::~VillageServer() {
    // The realm is shared and can outlive this server. From here on, its messages are dropped
    // instead of reaching a destroyed object.
    if (m_realm) m_realm->OnlinePlayers->Send = [](auto...) {};
}

// Passes no bulletin and no realm, so the main constructor returns before it registers village
// requests or the news check.
VillageServer::VillageServer(const Ref<Accounts>& accounts)
    : VillageServer(accounts,
                    base::Make<GameServers::StoredVillages>(
                        accounts, base::Make<Friends>(accounts, base::Make<Players>(accounts)),
                        base::Make<Clans>(accounts->Store, base::Make<Players>(accounts)), VillageSessionDesc())) {}

/// The largest messages that clients send here are crash reports.
size_t VillageServer::MaxMessageSize() const noexcept { return base::Limits::VillageMessage; }

void VillageServer::OnCanConnect(CmdCanConnectHostDesc& player) {
    const Ref client(dynamic_cast<ClientNetworkConnection*>(player.ReceiveInfo().Connection.Lock().Get()));
    if (!client) return;
    auto answer = CmdDesc::Get<CmdConnectHostAnswerDesc>();
    // The result is kept in a variable of its own because the answer is moved away before the
    // result is checked.
    const CanConnectResult result = answer->CanConnect =
        CheckLogin(player.ProtocolVersion, player.AccountID, player.Token);
    answer->LobbyServerAvailable = m_realm && m_realm->BattlePlayersCount; // the count isn't set without a lobby
    // The count is only dereferenced if the line above found both a realm and a count; otherwise 0
    // is sent.
    answer->BattlePlayersCount = answer->LobbyServerAvailable ? *m_realm->BattlePlayersCount : 0;
    answer->CommunicationServerAvailable = bool(m_realm); // without a realm, there is no chat
    Answer(player, std::move(answer));
    // A refused client still gets its answer, with the reason in CanConnect, and is then
    // disconnected. The lambda holds its own reference to the client, because it runs after this
    // method has returned. The account isn't marked as online in this case.
    if (result != CanConnectResult::Allow)
        return Store->RunAfterCommit(
            [client, result] { client->Disconnect(NetTransportCloseStatus::PolicyViolation, base::EnumText(result)); });
    m_accounts->Online.insert(player.AccountID);
    const bool wasConnected = AcceptClient(player.AccountID, player.Token, *client);
    if (wasConnected && m_realm) m_realm->Leave(player.AccountID); // the new client hasn't requested the village yet
}

void VillageServer::OnLeft(int32_t account) {
    m_accounts->Online.erase(account);
    if (m_realm) m_realm->Leave(account);
}

void VillageServer::OnGetVillage(CmdGetVillageDesc& request) {
    const int32_t player = PlayerOf(request);
    CheckMessageRate(request, base::Limits::VillageCost);
    // NotifyNews reads the language from the account later, when there is no request that could
    // supply it.
    m_accounts->Change(player, [&](Account& account) {
        account.Player.Language = request.Language;
        account.Player.TimeZoneOffset = request.TimeZoneOffset;
    });
    auto answer = CmdDesc::Get<CmdGetVillageAnswerDesc>();
    // Both the realm and the balance are needed to play. If either is missing, the village is only
    // copied into the answer and the player isn't entered into the realm.
    const bool hasRules = m_realm && LoadedVillages::HasRules();
    if (hasRules)
        m_realm->Enter(player, *answer);
    else
        static_cast<VillageSessionDesc&>(*answer) = m_villages->Load(player);
    // GetNews reads AccountInfo from the answer, so this has to follow the branch that fills the
    // answer.
    answer->News = GetNews(request.Language, m_bulletin.News, answer->AccountInfo);
    if (m_bulletin.DataLosses) answer->News.AddRange(GetNews(request.Language, m_bulletin.DataLosses->News()));
    answer->BattleHosts = m_bulletin.BattleHosts;
    Answer(request, std::move(answer));
    // Comes after the answer, so that the player has the village before notifications about it
    // start.
    if (hasRules) m_realm->StartNotifying(player);
}

/// Notifies players of news that has just begun or ended.
void VillageServer::NotifyNews() {
    // Each check covers the time since the previous one. With checks at 10:00 and 10:05, an item
    // that starts at exactly 10:05 is reported now, and not again by the next check, since last <
    // StartTime is then false. An item that ends at exactly 10:05 still counts as running and is
    // reported as ended by the next check.
    const base::DateTime now = base::Clock::Device().UtcNow(), last = std::exchange(m_lastNewsCheck, now);
    std::vector<ZR_Core::NewsDesc> startedNews;
    BXList<int32_t> endedNews;
    for (const ZR_Core::NewsDesc& item : m_bulletin.News) {
        if (last < item.StartTime && item.StartTime <= now) startedNews.push_back(item);
        if (last <= item.EndTime && item.EndTime < now) endedNews.Add(item.ID);
    }
    if (startedNews.empty() && endedNews.empty()) return;
    for (const int32_t player : m_realm->OnlinePlayers->GetAccounts()) {
        // If the account isn't found, the player gets the news for a default account.
        const Account account = m_accounts->Find(player).value_or(Account());
        m_realm->OnlinePlayers->Notify<CmdNewsLocalizedNotificationDesc>(player, [&](auto& message) {
            // The added news depends on the player's language and account, so it is built for each
            // player. The IDs of ended news are the same for everyone.
            message.AddedNews = GetNews(account.Player.Language, startedNews, account.Info);
            message.DeletedNewsIdentifiers = endedNews;
        });
    }
}

void VillageServer::OnChangeLanguage(CmdChangeLanguageDesc& change) {
    // Checked before anything is stored. The exception kicks the player.
    if (change.Language.size() > base::Limits::Language)
        throw KickValidateException(change, DisconnectMessage::NotValidated, "the language name is too long");
    const int32_t player = PlayerOf(change);
    // While the player is in their village, the change goes through the realm's villages like any
    // other change to it; otherwise it is written to the account directly.
    if (m_realm && m_realm->OnlinePlayers->IsInVillage(player))
        m_realm->Villages->Modify(player, [&](HostVillage& village) { village.Language() = change.Language; });
    else
        m_accounts->Change(player, [&](Account& account) { account.Player.Language = change.Language; });
}

/// Executes the request. If it isn't allowed at the server's time, tries it again at the client's time.
void VillageServer::ExecuteByEitherClock(int32_t player, CmdDesc& request,
                                         const std::function<void(const VillageRequest&)>& action) const {
    // This can run twice for one request, so an action must not have effects that a rollback
    // doesn't undo.
    const auto execute = [&](HostVillage& village) {
        const bool haveMailsArrived = base::Clock::Device().Elapsed() - village.LastMailTime > MaxMessageDelay;
        if (haveMailsArrived)
            village.ServerData.Mails.Clear(); // the client has received them, or its connection would be dead
        action({*this, *m_realm, village, request});
    };
    try {
        // If Modify throws, the transaction is destroyed without a commit, which undoes the first
        // attempt. On success, the return skips the second attempt.
        Store::StoreTransaction transaction(*Store);
        m_realm->Villages->Modify(player, execute);
        return transaction.Commit();
    } catch (const std::exception&) { // everything was rolled back
    }
    // Stands outside the try block, so a failure of the second attempt reaches HandleRequest and
    // kicks the player. The error of the first attempt is dropped.
    m_realm->Villages->UpdateAtClientTime(player, execute);
}

void VillageServer::HandleRequest(CmdDesc& request, const std::function<void(const VillageRequest&)>& action) const {
    if (!LoadedVillages::HasRules()) return; // without the balance, villages are read-only
    const int32_t player = PlayerOf(request);
    try {
        // Thrown inside the try block, so this too becomes a kick that asks for a new login.
        if (!m_realm->OnlinePlayers->IsInVillage(player))
            throw base::InvalidOperationException("The player hasn't received their village yet.");
        ExecuteByEitherClock(player, request, action);
    } catch (const KickValidateException&) {
        // Passed on unchanged, to keep the disconnect message that the action chose. The handler
        // below would replace it with NeedRelogin.
        throw;
    } catch (const std::exception& error) { // for example, the message refers to something that doesn't exist
        throw KickValidateException(request, DisconnectMessage::NeedRelogin, error.what(), player);
    }
}

// Does nothing if the account has no client here. Because the message waits for the commit, a
// player isn't told of a change that is then rolled back.
void VillageServer::Send(int32_t account, Ref<CmdDesc> message) const {
    if (const auto client = ClientOf(account))
        Store->RunAfterCommit([client, message = std::move(message)] { client->Send(message); });
}

void VillageServer::OnSyncGameTime(CmdSyncGameTimeDesc& request) {
    auto answer = CmdDesc::Get<CmdSyncGameTimeHostDesc>();
    answer->HostTime = m_accounts->Time->UtcNow();
    // The time that the request has waited on this server: if it was received at 12:00:00.000 and
    // is handled at 12:00:00.040, this is 40 ms. It is measured with the device clock, while
    // HostTime comes from the accounts' clock.
    answer->HostSlowdown = base::Clock::Device().UtcNow() - request.ReceiveInfo().Timestamp;
    answer->ClientTime = request.ClientTime;
    Answer(request, std::move(answer));
}

}
