#include "standin/village/VillageServer.h"

#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "base/Limits.h"
#include "protocol/core/Allowance.h"
#include "protocol/core/ValidateException.h"
#include "protocol/login/DisconnectService.h"
#include "protocol/metagame/VillageData.h"
#include "standin/Gateway.h"
#include "standin/village/News.h"
#include "standin/village/VillageRows.h"

namespace StandIn {

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using base::Ref;

VillageServer::VillageServer(Ref<Accounts> accounts, Ref<StandIn::Villages> villages, Bulletin bulletin,
                             Ref<StandIn::Realm> realm)
    : GameServer(NetworkNodeType::Host, accounts->Store), m_accounts(std::move(accounts)),
      m_villages(std::move(villages)), m_bulletin(std::move(bulletin)), m_realm(std::move(realm)) {
    Connection->AddHandler<CmdCanConnectHostDesc>(Method<&VillageServer::OnCanConnect>(this));
    Connection->AddHandler<CmdSyncGameTimeDesc>(Method<&VillageServer::OnSyncGameTime>(this));
    Connection->AddHandler<CmdGetVillageDesc>(Method<&VillageServer::OnGetVillage>(this));
    Connection->AddHandler<CmdChangeLanguageDesc>(Method<&VillageServer::OnChangeLanguage>(this));
    Connection->EventClientDisconnected += Method<&VillageServer::OnGone>(this);
    ConfirmIdentities(*Connection);
    m_subscriptions.Add(m_accounts->EventLoggedOut, Method<&VillageServer::OnLoggedOut>(this));
    if (!m_realm) return;
    for (const VillageRow& row : VillageRows()) row.AddTo(*this);
    m_realm->Clients->Send = [this](int32_t account, Ref<CmdDesc> message) { Send(account, std::move(message)); };
}
VillageServer::~VillageServer() {
    if (m_realm) m_realm->Clients->Send = [](auto...) {};
}

VillageServer::VillageServer(const Ref<Accounts>& accounts)
    : VillageServer(accounts,
                    base::Make<StandIn::Villages>(
                        accounts, base::Make<Friends>(accounts, base::Make<Players>(accounts)),
                        base::Make<Clans>(accounts->Store, base::Make<Players>(accounts)), VillageSessionDesc())) {}

Duskel::Async::Task<std::optional<base::HttpResponse>> VillageServer::Refuse(const base::HttpRequest& request) {
    return Store->AskAsync([accounts = m_accounts, token = BearerTokenOf(request)] {
        return accounts->FindByToken(token) ? std::nullopt : std::optional(base::HttpResponse{.Code = 401});
    });
}

/// Clients send their crash reports here.
size_t VillageServer::LargestMessage() const noexcept { return base::Limits::Deed; }

CanConnectResult VillageServer::Check(const CmdCanConnectHostDesc& player) const {
    if (player.ProtocolVersion != CmdDesc::Version) return CanConnectResult::OldVersion;
    return m_accounts->FindByToken(player.Token) == player.AccountID ? CanConnectResult::Allow
                                                                     : CanConnectResult::InvalidToken;
}

void VillageServer::OnCanConnect(CmdCanConnectHostDesc& player) {
    const Ref client(dynamic_cast<ClientNetworkConnection*>(player.ReceiveInfo().Connection.Lock().Get()));
    if (!client) return;
    auto answer = CmdDesc::Get<CmdConnectHostAnswerDesc>();
    const CanConnectResult result = answer->CanConnect = Check(player);
    answer->LobbyServerAvailable = m_realm && m_realm->PlayersInBattles;
    answer->BattlePlayersCount = answer->LobbyServerAvailable ? *m_realm->PlayersInBattles : 0;
    answer->CommunicationServerAvailable = bool(m_realm); // or nobody could write
    Answer(player, std::move(answer));
    if (result == CanConnectResult::Allow)
        LetIn(player, *client);
    else
        Store->Tell(
            [client, result] { client->Disconnect(NetTransportCloseStatus::PolicyViolation, base::EnumText(result)); });
}

void VillageServer::LetIn(const CmdCanConnectHostDesc& player, ClientNetworkConnection& client) {
    const int32_t account = player.AccountID;
    Strangers.Remove(client);
    client.Data.Set(m_accounts->AllowanceOf(account));
    m_accounts->Online.insert(account);
    const Player present{base::Weak(&client), m_accounts->DeviceOf(account, player.Token).value_or(0)};
    const auto former = std::exchange(m_players[account], present).Client.Lock();
    if (!former || former == &client) return;
    if (m_realm) m_realm->Leave(account); // this client has no village yet, and must hear of nothing before
    DisconnectService().ThrowOut(former, DisconnectMessage::KcOtherDeviceLogined, "The player came back.");
}

void VillageServer::Forget(int32_t account) {
    m_players.erase(account);
    m_accounts->Online.erase(account);
    if (m_realm) m_realm->Leave(account);
}

void VillageServer::OnLoggedOut(int32_t account, int64_t exceptDevice) {
    const auto player = m_players.find(account);
    if (player == m_players.end() || player->second.Device == exceptDevice) return;
    const auto client = player->second.Client.Lock();
    Forget(account);
    if (client) DisconnectService().ThrowOut(client, DisconnectMessage::NeedRelogin, "He has another password.");
}

void VillageServer::OnGone(const NetworkDisconnectInfo& info) {
    Store::Turn turn(*Store);
    for (const auto& [account, player] : std::map(m_players)) // not who has come back meanwhile
        if (player.Client == info.Connection.Get()) Forget(account);
    turn.Keep();
}

int32_t VillageServer::PlayerOf(const CmdDesc& message) const {
    const auto sender = message.ReceiveInfo().Connection.Lock();
    for (const auto& [account, player] : m_players)
        if (sender && player.Client.Lock() == sender) return account;
    throw KickValidateException(message, DisconnectMessage::NeedRelogin, "sent by nobody who was let in");
}

void VillageServer::OnGetVillage(CmdGetVillageDesc& question) {
    const int32_t player = PlayerOf(question);
    RequireAllowance(question, base::Limits::VillageCost);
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
    answer->News = NewsIn(question.Language, m_bulletin.News);
    if (m_bulletin.Losses) answer->News.AddRange(NewsIn(question.Language, m_bulletin.Losses->News()));
    answer->BattleHosts = m_bulletin.BattleHosts;
    Answer(question, std::move(answer));
    if (hasRules) m_realm->BeginToTell(player);
}

void VillageServer::OnChangeLanguage(CmdChangeLanguageDesc& change) {
    if (change.Language.size() > base::Limits::Language)
        throw KickValidateException(change, DisconnectMessage::NotValidated, "too long");
    const int32_t player = PlayerOf(change);
    if (m_realm && m_realm->Clients->IsHere(player))
        m_realm->Villages->In(player, [&](HostVillage& village) { village.Language() = change.Language; });
    else
        m_accounts->Change(player, [&](Account& account) { account.Player.Language = change.Language; });
}

/// What isn't allowed by our clock may be so by his.
void VillageServer::DoByEitherClock(int32_t player, CmdDesc& wish,
                                    const std::function<void(const Visit&)>& deed) const {
    const auto grant = [&](HostVillage& village) { deed({*this, *m_realm, village, wish}); };
    try {
        Store::Turn turn(*Store);
        m_realm->Villages->In(player, grant);
        return turn.Keep();
    } catch (const std::exception&) { // nothing of it is left
    }
    m_realm->Villages->InHisTime(player, grant);
}

void VillageServer::Serve(CmdDesc& wish, const std::function<void(const Visit&)>& deed) const {
    if (!OpenVillages::HaveRules()) return;
    const int32_t player = PlayerOf(wish);
    try {
        if (!m_realm->Clients->IsHere(player)) throw base::InvalidOperationException("He hasn't got his village.");
        DoByEitherClock(player, wish, deed);
    } catch (const KickValidateException&) {
        throw;
    } catch (const std::exception& error) { // he speaks of what there isn't
        throw KickValidateException(wish, DisconnectMessage::NeedRelogin, error.what(), player);
    }
}

void VillageServer::Send(int32_t account, Ref<CmdDesc> message) const {
    const auto found = m_players.find(account);
    if (const auto client = found == m_players.end() ? nullptr : found->second.Client.Lock())
        Store->Tell([client, message = std::move(message)] { client->Send(message); });
}

void VillageServer::OnSyncGameTime(CmdSyncGameTimeDesc& question) {
    auto answer = CmdDesc::Get<CmdSyncGameTimeHostDesc>();
    answer->HostTime = m_accounts->Time->UtcNow();
    answer->HostSlowdown = base::Clock::Device().UtcNow() - question.ReceiveInfo().Timestamp;
    answer->ClientTime = question.ClientTime;
    Answer(question, std::move(answer));
}

}
