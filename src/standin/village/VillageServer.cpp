/*
 * Answers what clients of the village server send: it checks and lets them in, hands out villages
 * with their news, and runs each request of the village tables. A client first connects, then asks
 * for its village, which enters it into the realm; requests from a player who isn't there are
 * refused by kicking him. Those requests go from Serve to DoByEitherClock and on to a function of
 * the tables. Without a realm, connecting, the time, the language and reading villages still work.
 */
#include "standin/village/VillageServer.h"

#include "base/Clock.h"
#include "base/Limits.h"
#include "protocol/core/Allowance.h"
#include "protocol/core/ValidateException.h"
#include "protocol/metagame/VillageData.h"
#include "protocol/services/NewsCommands.h"
#include "standin/village/News.h"
#include "standin/village/VillageRows.h"

namespace StandIn {

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using base::Ref;

VillageServer::VillageServer(Ref<Accounts> accounts, Ref<StandIn::StoredVillages> villages, Bulletin bulletin,
                             Ref<StandIn::Realm> realm)
    : PlayerServer(NetworkNodeType::Host, std::move(accounts)), m_villages(std::move(villages)),
      m_bulletin(std::move(bulletin)), m_realm(std::move(realm)) {
    Connection->AddHandler<CmdCanConnectHostDesc>(Method<&VillageServer::OnCanConnect>(this));
    Connection->AddHandler<CmdSyncGameTimeDesc>(Method<&VillageServer::OnSyncGameTime>(this));
    Connection->AddHandler<CmdGetVillageDesc>(Method<&VillageServer::OnGetVillage>(this));
    Connection->AddHandler<CmdChangeLanguageDesc>(Method<&VillageServer::OnChangeLanguage>(this));
    ConfirmIdentities(*Connection);
    // Serve and TellNews use the realm without checking it, so their handlers are added below this
    // line.
    if (!m_realm) return;
    for (const VillageRow& row : VillageRows()) row.AddTo(*this);
    m_realm->Clients->Send = [this](int32_t account, Ref<CmdDesc> message) { Send(account, std::move(message)); };
    m_subscriptions.Add(m_realm->EventTicked, Method<&VillageServer::TellNews>(this));
}
// The realm is shared and may outlive this server, while its Send function holds a pointer to it.
// Replacing that with a function that does nothing keeps later messages from reaching a destroyed
// server.
VillageServer::~VillageServer() {
    if (m_realm) m_realm->Clients->Send = [](auto...) {};
}

VillageServer::VillageServer(const Ref<Accounts>& accounts)
    : VillageServer(accounts,
                    base::Make<StandIn::StoredVillages>(
                        accounts, base::Make<Friends>(accounts, base::Make<Players>(accounts)),
                        base::Make<Clans>(accounts->Store, base::Make<Players>(accounts)), VillageSessionDesc())) {}

/// Clients send their crash reports to this server.
size_t VillageServer::LargestMessage() const noexcept { return base::Limits::Deed; }

void VillageServer::OnCanConnect(CmdCanConnectHostDesc& player) {
    const Ref client(dynamic_cast<ClientNetworkConnection*>(player.ReceiveInfo().Connection.Lock().Get()));
    if (!client) return;
    auto answer = CmdDesc::Get<CmdConnectHostAnswerDesc>();
    const CanConnectResult result = answer->CanConnect = Check(player.ProtocolVersion, player.AccountID, player.Token);
    // PlayersInBattles can be null even with a realm. The count below is read after this test and
    // is 0 otherwise.
    answer->LobbyServerAvailable = m_realm && m_realm->PlayersInBattles;
    answer->BattlePlayersCount = answer->LobbyServerAvailable ? *m_realm->PlayersInBattles : 0;
    answer->CommunicationServerAvailable = bool(m_realm); // otherwise nobody could write messages
    Answer(player, std::move(answer));
    // A refused client still gets its answer with the result before the connection is closed, and
    // is never marked as online.
    if (result != CanConnectResult::Allow)
        return Store->Tell(
            [client, result] { client->Disconnect(NetTransportCloseStatus::PolicyViolation, base::EnumText(result)); });
    m_accounts->Online.insert(player.AccountID);
    const bool wasHere = LetIn(player.AccountID, player.Token, *client);
    if (wasHere && m_realm) m_realm->Leave(player.AccountID); // the new client hasn't requested the village yet
}

void VillageServer::OnLeft(int32_t account) {
    m_accounts->Online.erase(account);
    if (m_realm) m_realm->Leave(account);
}

void VillageServer::OnGetVillage(CmdGetVillageDesc& question) {
    const int32_t player = PlayerOf(question);
    RequireAllowance(question, base::Limits::VillageCost);
    // Stored before the village is loaded or entered, since loading takes such data from the
    // account.
    m_accounts->Change(player, [&](Account& account) {
        account.Player.Language = question.Language;
        account.Player.TimeZoneOffset = question.TimeZoneOffset;
    });
    auto answer = CmdDesc::Get<CmdGetVillageAnswerDesc>();
    const bool hasRules = m_realm && OpenVillages::HaveRules();
    if (hasRules)
        m_realm->Enter(player, *answer);
    else
        static_cast<VillageSessionDesc&>(*answer) = m_villages->Load(player);
    // Needs the answer's AccountInfo, so it must follow the filling of the village above.
    answer->News = NewsIn(question.Language, m_bulletin.News, answer->AccountInfo);
    if (m_bulletin.Losses) answer->News.AddRange(NewsIn(question.Language, m_bulletin.Losses->News()));
    answer->BattleHosts = m_bulletin.BattleHosts;
    Answer(question, std::move(answer));
    // Comes after the answer, so that the client has its village before it is told of changes to
    // it.
    if (hasRules) m_realm->BeginToTell(player);
}

/// Notifies players of news that have just begun or ended.
void VillageServer::TellNews() {
    // The first call finds nothing, because m_lastNews starts at the greatest date: no start lies
    // after it, and no end lies between it and now. It just sets the mark for the next call.
    const base::DateTime now = base::Clock::Device().UtcNow(), last = std::exchange(m_lastNews, now);
    std::vector<ZR_Core::NewsDesc> begun;
    BXList<int32_t> ended;
    for (const ZR_Core::NewsDesc& item : m_bulletin.News) {
        // The bounds differ so that neighbouring calls neither miss nor repeat an item, and an
        // item still counts at its exact end. With calls at 10:00, 10:01 and 10:02, a start at
        // 10:01 is reported at 10:01, but an end at 10:01 is reported at 10:02.
        if (last < item.StartTime && item.StartTime <= now) begun.push_back(item);
        if (last <= item.EndTime && item.EndTime < now) ended.Add(item.ID);
    }
    if (begun.empty() && ended.empty()) return;
    for (const int32_t player : m_realm->Clients->Present()) {
        const Account account = m_accounts->Find(player).value_or(Account());
        m_realm->Clients->Tell<CmdNewsLocalizedNotificationDesc>(player, [&](auto& message) {
            message.AddedNews = NewsIn(account.Player.Language, begun, account.Info);
            message.DeletedNewsIdentifiers = ended;
        });
    }
}

void VillageServer::OnChangeLanguage(CmdChangeLanguageDesc& change) {
    if (change.Language.size() > base::Limits::Language)
        throw KickValidateException(change, DisconnectMessage::NotValidated, "too long");
    const int32_t player = PlayerOf(change);
    // A player whose village is open gets the language changed there, any other in the stored
    // account.
    if (m_realm && m_realm->Clients->IsHere(player))
        m_realm->Villages->In(player, [&](HostVillage& village) { village.Language() = change.Language; });
    else
        m_accounts->Change(player, [&](Account& account) { account.Player.Language = change.Language; });
}

/// Executes the request by the client's clock if it isn't allowed by ours.
void VillageServer::DoByEitherClock(int32_t player, CmdDesc& wish,
                                    const std::function<void(const Visit&)>& deed) const {
    // May run twice for one request, so a deed must not have effects that a rollback leaves
    // behind.
    const auto grant = [&](HostVillage& village) {
        const bool hasHadTime = base::Clock::Device().Elapsed() - village.LastMail > LongestWay;
        if (hasHadTime) village.Notes.Mails.Clear(); // the client has received them, or its connection would be dead
        deed({*this, *m_realm, village, wish});
    };
    try {
        Store::Turn turn(*Store);
        m_realm->Villages->In(player, grant);
        // Without Keep, leaving the block undoes the first attempt. If a building is finished by
        // the client's clock but needs two more seconds by ours, this attempt fails and the one
        // below can succeed. The first error is dropped; Serve sees that of the second.
        return turn.Keep();
    } catch (const std::exception&) { // everything was rolled back
    }
    m_realm->Villages->InHisTime(player, grant);
}

void VillageServer::Serve(CmdDesc& wish, const std::function<void(const Visit&)>& deed) const {
    if (!OpenVillages::HaveRules()) return;
    const int32_t player = PlayerOf(wish);
    try {
        if (!m_realm->Clients->IsHere(player)) throw base::InvalidOperationException("He hasn't got his village.");
        // A kick raised by the deed passes through unchanged with its own reason, and other
        // exceptions become a kick that asks for a new login.
        DoByEitherClock(player, wish, deed);
    } catch (const KickValidateException&) {
        throw;
    } catch (const std::exception& error) { // the message refers to something that doesn't exist
        throw KickValidateException(wish, DisconnectMessage::NeedRelogin, error.what(), player);
    }
}

void VillageServer::Send(int32_t account, Ref<CmdDesc> message) const {
    // A message to a player who isn't connected is dropped. The function holds the client and the
    // message itself, so it doesn't depend on this call's variables.
    if (const auto client = ClientOf(account))
        Store->Tell([client, message = std::move(message)] { client->Send(message); });
}

void VillageServer::OnSyncGameTime(CmdSyncGameTimeDesc& question) {
    auto answer = CmdDesc::Get<CmdSyncGameTimeHostDesc>();
    answer->HostTime = m_accounts->Time->UtcNow();
    // How long the question has waited here: received at 12:00:00.000 and answered at
    // 12:00:00.040, it gives 40 ms. Both times come from the device's clock, because the accounts'
    // time above may differ from it.
    answer->HostSlowdown = base::Clock::Device().UtcNow() - question.ReceiveInfo().Timestamp;
    answer->ClientTime = question.ClientTime;
    Answer(question, std::move(answer));
}

}
