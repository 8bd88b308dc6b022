#include "standin/VillageHost.h"

#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "protocol/core/CmdValidator.h"
#include "protocol/core/DisconnectService.h"

namespace StandIn {

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using base::Ref;

VillageHost::VillageHost(Ref<const Accounts> accounts) : m_accounts(std::move(accounts)) {
    Connection->EventClientConnected += Method<&VillageHost::OnConnected>(this);
    Connection->AddHandler<CmdCanConnectHostDesc>(Method<&VillageHost::OnCanConnect>(this));
    Connection->AddHandler<CmdSyncGameTimeDesc>(Method<&VillageHost::OnSyncGameTime>(this));
    Connection->Start();
}

std::optional<base::HttpResponse> VillageHost::Refuse(const base::HttpRequest& request) {
    constexpr std::string_view Bearer = "Bearer ";
    const std::string* proof = request.Headers.Find("Authorization");
    const bool isKnown =
        proof && proof->starts_with(Bearer) && m_accounts->FindByToken(std::string_view(*proof).substr(Bearer.size()));
    return isKnown ? std::nullopt : std::optional(base::HttpResponse{.Code = 401});
}

void VillageHost::OnConnected(const NetworkConnectInfo& info) {
    DisconnectService().UseDisconnectMiddlewareOn(*info.Connection, false);
    CmdValidator::UseMessageValidationMiddleware(*info.Connection, NetworkNodeType::Host, NetworkNodeType::Client);
}

CanConnectResult VillageHost::Check(const CmdCanConnectHostDesc& player) const {
    if (player.ProtocolVersion != CmdDesc::Version) return CanConnectResult::OldVersion;
    const Account* account = m_accounts->FindByToken(player.Token);
    return account && account->Info.ID == player.AccountID ? CanConnectResult::Allow : CanConnectResult::InvalidToken;
}

void VillageHost::OnCanConnect(CmdCanConnectHostDesc& player) {
    const auto connection = player.ReceiveInfo().Connection.Lock();
    if (!connection) return;
    const CanConnectResult result = Check(player);
    if (result == CanConnectResult::Allow) LetIn(player.AccountID, static_cast<ClientNetworkConnection&>(*connection));
    auto answer = CmdDesc::Get<CmdConnectHostAnswerDesc>();
    answer->CanConnect = result;
    connection->Send(std::move(answer));
    if (result != CanConnectResult::Allow)
        connection->Disconnect(NetTransportCloseStatus::PolicyViolation, base::EnumText(result));
}

void VillageHost::LetIn(int32_t accountID, ClientNetworkConnection& client) {
    const auto former = std::exchange(m_players[accountID], base::Weak(&client)).Lock();
    if (!former || former == &client) return;
    const auto always = [](auto&) { return true; };
    Duskel::Async::Ignore(DisconnectService().TryExecuteDisconnectAsync(
        former, always, DisconnectMessage::KcOtherDeviceLogined, "The player came back."));
}

void VillageHost::OnSyncGameTime(CmdSyncGameTimeDesc& question) {
    const auto connection = question.ReceiveInfo().Connection.Lock();
    if (!connection) return;
    auto answer = CmdDesc::Get<CmdSyncGameTimeHostDesc>();
    answer->HostTime = base::Clock::Device().UtcNow();
    answer->HostSlowdown = answer->HostTime - question.ReceiveInfo().Timestamp;
    answer->ClientTime = question.ClientTime;
    connection->Send(std::move(answer));
}

}
