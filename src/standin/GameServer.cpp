#include "standin/GameServer.h"

#include "logging/AotLog.h"
#include "protocol/core/CmdValidator.h"
#include "protocol/core/CommandBases.h"
#include "protocol/core/DisconnectService.h"

namespace StandIn {

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using Aldermoor::Logging::AotLog;
using base::Ref;
using Duskel::Async::Task;

/// One connection has one peer: of the kinds that may have sent one command, those are left that may send the next.
static CmdValidator::SenderOf ByWhatItSends() {
    return [possible = NetworkNodeType::Any](const CmdDesc& command) mutable {
        const NetworkNodeType narrowed = possible & CmdValidator::AllowedSources(command.TypeInfo());
        if (narrowed != NetworkNodeType::None) possible = narrowed;
        return possible;
    };
}

GameServer::GameServer(NetworkNodeType kind, Ref<StandIn::Store> store) : Store(std::move(store)) {
    Connection->UseMiddleware([store = Store](const Ref<CmdDesc>& message, const HandleNetMessage& next) {
        Store::Turn turn(*store);
        NetMessageHandleResult result = next(message).GetResult(); // handlers don't wait
        if (!result.IsFailed()) turn.Keep();
        if (!result.IsFailed() && !result.IsHandled()) { // clients know more than the servers of this machine
            AotLog::Warning("Nobody here takes {Message}.", message->TypeInfo().Name());
            result = NetMessageHandleResult::Handled;
        }
        return Task<NetMessageHandleResult>(std::move(result));
    });
    Connection->EventClientConnected += [kind](const NetworkConnectInfo& info) {
        // In a battle a command may be out of date when it arrives, and its sender honest.
        const bool kicksOnly = kind == NetworkNodeType::BattleHost;
        DisconnectService().UseDisconnectMiddlewareOn(*info.Connection, kicksOnly);
        CmdValidator::UseMessageValidationMiddleware(*info.Connection, kind, ByWhatItSends());
    };
    Connection->AddHandler<PingRequest>([this](PingRequest& ping) { Answer(ping, CmdDesc::Get<PingResponse>()); });
    Connection->Start();
}

/// Its messages are handled where the connection begins.
void GameServer::Accept(Ref<INetTransport> client) {
    Store->Thread->Post([connection = Connection, client = std::move(client)] { connection->Accept(client); });
}

void GameServer::Answer(CmdDesc& question, Ref<CmdDesc> answer) const {
    ICmdRequestDesc *request = question.AsRequest(), *response = answer->AsRequest();
    if (request && response) response->SetRequestID(request->RequestID());
    if (const auto client = question.ReceiveInfo().Connection.Lock())
        Store->Tell([client, answer = std::move(answer)] { client->Send(answer); });
}

Task<> GameServer::StopAsync() { return Connection->StopAsync(NetTransportCloseStatus::EndpointUnavailable); }

}
