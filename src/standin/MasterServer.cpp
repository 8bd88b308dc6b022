#include "standin/MasterServer.h"

namespace StandIn {

using namespace BX::MasterServer;
using namespace BX::Network;
using namespace ZR_MultiplayerCore;

MasterServer::MasterServer(base::Ref<const Accounts> accounts)
    : GameServer(NetworkNodeType::MasterServer), m_accounts(std::move(accounts)) {
    Connection->AddHandler<CmdConnectToMasterServerDesc>(Method<&MasterServer::OnHello>(this));
    Connection->AddHandler<CmdAuthorizeDesc>(Method<&MasterServer::OnAuthorize>(this));
    Connection->AddHandler<CmdFindGameDesc>(Method<&MasterServer::OnFindGame>(this));
    Connection->AddHandler<CmdRegisterHostDesc>(Method<&MasterServer::OnRegisterHost>(this));
    Connection->AddHandler<CmdUpdateHostDesc>(Method<&MasterServer::OnUpdateHost>(this));
    Connection->AddHandler<CmdUnregisterHostDesc>(Method<&MasterServer::OnUnregisterHost>(this));
    Connection->EventClientDisconnected += Method<&MasterServer::OnGone>(this);
}

void MasterServer::OnHello(CmdConnectToMasterServerDesc& hello) {
    using enum CmdConnectedToMasterServerDesc::ResultType;
    auto answer = CmdDesc::Get<CmdConnectedToMasterServerDesc>();
    answer->ServerProtocolVersion = CmdDesc::Version;
    if (hello.ClientProtocolVersion < CmdDesc::Version) answer->Result = NeedUpdate;
    if (hello.ClientProtocolVersion > CmdDesc::Version) answer->Result = WaitForServerUpdate;
    Answer(hello, std::move(answer));
}

void MasterServer::OnAuthorize(CmdAuthorizeDesc& login) {
    auto answer = CmdDesc::Get<CmdAuthorizeAnswerDesc>();
    answer->Conf = Configuration;
    if (login.UpdateVersion != Configuration.UpdateVersion) {
        answer->Error = TextMessage::InvalidUpdateVersion;
    } else {
        const auto [error, account] = m_accounts->Check(login);
        answer->Error = error;
        if (account) answer->Result = {.AccountInfo = account->Info, .PlayerInfo = account->Player};
    }
    Answer(login, std::move(answer));
}

void MasterServer::OnFindGame(CmdFindGameDesc& search) {
    auto answer = CmdDesc::Get<CmdHostsFoundDesc>();
    answer->FindResult = FindHost();
    Answer(search, std::move(answer));
}

FindHostsResult MasterServer::FindHost() const {
    if (m_hosts.empty()) return FindHostsResult::HostsNotFound;
    const auto hasRoom = [](const auto& host) { return host.second.PlayersCount < host.second.PlayersLimit; };
    return std::ranges::any_of(m_hosts, hasRoom) ? FindHostsResult::Success : FindHostsResult::HostsBusy;
}

void MasterServer::OnRegisterHost(CmdRegisterHostDesc& host) {
    using enum CmdRegisterHostAnswerDesc::RegisterHostResult;
    auto answer = CmdDesc::Get<CmdRegisterHostAnswerDesc>();
    const bool isNew = m_hosts.try_emplace(host.ReceiveInfo().ConnectionId, *host.HostInfo).second;
    answer->RegisterHostAnswer = isNew ? Success : AlredyHost;
    Answer(host, std::move(answer));
}

void MasterServer::OnUpdateHost(CmdUpdateHostDesc& host) {
    const auto known = m_hosts.find(host.ReceiveInfo().ConnectionId);
    if (known == m_hosts.end()) return;
    known->second.PlayersCount = host.PlayersCount;
    known->second.PlayersLimit = host.PlayersLimit;
}

void MasterServer::OnUnregisterHost(CmdUnregisterHostDesc& host) { m_hosts.erase(host.ReceiveInfo().ConnectionId); }

}
