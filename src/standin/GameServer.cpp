#include "standin/GameServer.h"

#include "protocol/core/CmdValidator.h"
#include "protocol/core/CommandBases.h"
#include "protocol/core/DisconnectService.h"

namespace StandIn {

using namespace BX::Network;
using namespace ZR_MultiplayerCore;

/// One connection has one peer: of the kinds that may have sent one command, those are left that may send the next.
static CmdValidator::SenderOf ByWhatItSends() {
    return [possible = NetworkNodeType::Any](const CmdDesc& command) mutable {
        const NetworkNodeType narrowed = possible & CmdValidator::AllowedSources(command.TypeInfo());
        if (narrowed != NetworkNodeType::None) possible = narrowed;
        return possible;
    };
}

GameServer::GameServer(NetworkNodeType kind) {
    Connection->EventClientConnected += [kind](const NetworkConnectInfo& info) {
        // In a battle a command may be out of date when it arrives, and its sender honest.
        const bool kicksOnly = kind == NetworkNodeType::BattleHost;
        DisconnectService().UseDisconnectMiddlewareOn(*info.Connection, kicksOnly);
        CmdValidator::UseMessageValidationMiddleware(*info.Connection, kind, ByWhatItSends());
    };
    Connection->AddHandler<PingRequest>([](PingRequest& ping) { Answer(ping, CmdDesc::Get<PingResponse>()); });
    Connection->Start();
}

void GameServer::Answer(CmdDesc& question, base::Ref<CmdDesc> answer) {
    ICmdRequestDesc *request = question.AsRequest(), *response = answer->AsRequest();
    if (request && response) response->SetRequestID(request->RequestID());
    if (const auto client = question.ReceiveInfo().Connection.Lock()) client->Send(std::move(answer));
}

Duskel::Async::Task<> GameServer::StopAsync() {
    return Connection->StopAsync(NetTransportCloseStatus::EndpointUnavailable);
}

}
