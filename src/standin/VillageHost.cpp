/*
 * Admits players in two stages. The HTTP request must carry a token that the accounts know; then a
 * message on the open connection must show one again, with the matching account number and
 * protocol version. Whoever passes is entered in a map from accounts to connections, which
 * PlayerOf searches to tell whose message it has.
 */
#include "standin/VillageHost.h"

#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "protocol/core/DisconnectService.h"
#include "protocol/core/ValidateException.h"

namespace StandIn {

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using base::Ref;

VillageHost::VillageHost(Ref<const Accounts> accounts)
    : GameServer(NetworkNodeType::Host), m_accounts(std::move(accounts)) {
    Connection->AddHandler<CmdCanConnectHostDesc>(Method<&VillageHost::OnCanConnect>(this));
    Connection->AddHandler<CmdSyncGameTimeDesc>(Method<&VillageHost::OnSyncGameTime>(this));
}

std::optional<base::HttpResponse> VillageHost::Refuse(const base::HttpRequest& request) {
    constexpr std::string_view Bearer = "Bearer ";
    const std::string* proof = request.Headers.Find("Authorization");
    // The scheme is cut off before the search, so "Bearer abc" looks up "abc". A missing header or
    // another scheme gives 401 without a search.
    const bool isKnown =
        proof && proof->starts_with(Bearer) && m_accounts->FindByToken(std::string_view(*proof).substr(Bearer.size()));
    return isKnown ? std::nullopt : std::optional(base::HttpResponse{.Code = 401});
}

// The version is compared first, so an outdated client hears OldVersion even if its token is bad
// too.
CanConnectResult VillageHost::Check(const CmdCanConnectHostDesc& player) const {
    if (player.ProtocolVersion != CmdDesc::Version) return CanConnectResult::OldVersion;
    const Account* account = m_accounts->FindByToken(player.Token);
    return account && account->Info.ID == player.AccountID ? CanConnectResult::Allow : CanConnectResult::InvalidToken;
}

void VillageHost::OnCanConnect(CmdCanConnectHostDesc& player) {
    const auto connection = player.ReceiveInfo().Connection.Lock();
    if (!connection) return;
    const CanConnectResult result = Check(player);
    if (result == CanConnectResult::Allow)
        LetIn(*m_accounts->FindByToken(player.Token), static_cast<ClientNetworkConnection&>(*connection));
    auto answer = CmdDesc::Get<CmdConnectHostAnswerDesc>();
    answer->CanConnect = result;
    connection->Send(std::move(answer));
    if (result != CanConnectResult::Allow)
        connection->Disconnect(NetTransportCloseStatus::PolicyViolation, base::EnumText(result));
}

void VillageHost::LetIn(const Account& account, ClientNetworkConnection& client) {
    // The new connection takes the place at once, so PlayerOf no longer finds the old one while it
    // is being closed. On a first visit the former one is null, and a client that asks twice finds
    // itself here and stays.
    const auto former = std::exchange(m_players[&account], base::Weak(&client)).Lock();
    if (!former || former == &client) return;
    const auto always = [](auto&) { return true; };
    Duskel::Async::Ignore(DisconnectService().TryExecuteDisconnectAsync(
        former, always, DisconnectMessage::KcOtherDeviceLogined, "The player came back."));
}

const Account& VillageHost::PlayerOf(const CmdDesc& message) const {
    const auto sender = message.ReceiveInfo().Connection.Lock();
    // Without the test of sender, one that has vanished would match the entry of a vanished
    // client, since both lock to null.
    for (const auto& [account, client] : m_players)
        if (sender && client.Lock() == sender) return *account;
    throw KickValidateException(message, DisconnectMessage::NeedRelogin, "sent by nobody who was let in");
}

void VillageHost::OnSyncGameTime(CmdSyncGameTimeDesc& question) {
    auto answer = CmdDesc::Get<CmdSyncGameTimeHostDesc>();
    answer->HostTime = base::Clock::Device().UtcNow();
    // How long the question has waited here: stamped at 10.000 s and answered at 10.005 s, it
    // gives 5 ms.
    answer->HostSlowdown = answer->HostTime - question.ReceiveInfo().Timestamp;
    answer->ClientTime = question.ClientTime;
    Answer(question, std::move(answer));
}

}
