#include "servers/GameServer.h"

#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "base/Limits.h"
#include "logging/AotLog.h"
#include "protocol/core/CmdValidator.h"
#include "protocol/core/CommandBases.h"
#include "protocol/core/MessageRateLimit.h"
#include "protocol/login/DisconnectService.h"

namespace GameServers {

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using Aldermoor::Logging::AotLog;
using base::Ref;
using Duskel::Async::Task;

/// Narrows down what kind of peer a connection has: each command leaves only those kinds that may send it.
static CmdValidator::SenderOf SenderFromCommands() {
    return [possible = NetworkNodeType::Any](const CmdDesc& command) mutable {
        const NetworkNodeType narrowed = possible & CmdValidator::AllowedSources(command.TypeInfo());
        if (narrowed != NetworkNodeType::None) possible = narrowed;
        return possible;
    };
}

namespace {
/// The time spent on a client's messages since other clients last had their turn.
struct Work : base::Object {
    base::TimeSpan Time;
};
constexpr base::TimeSpan MaxWorkTime = std::chrono::milliseconds(10);

NetMessageHandleResult Handle(Store& store, Work& work, const Ref<CmdDesc>& message, const HandleNetMessage& next) {
    // A client that has disconnected won't receive the answer.
    if (message->ReceiveInfo().OnAborted.IsCancellationRequested()) return NetMessageHandleResult::Handled;
    const base::TimeSpan begin = base::Clock::Device().Elapsed();
    Store::StoreTransaction transaction(store);
    NetMessageHandleResult result = next(message).GetResult(); // handlers complete synchronously
    if (!result.IsFailed()) transaction.Commit();
    work.Time += base::Clock::Device().Elapsed() - begin;
    if (result.IsFailed() || result.IsHandled()) return result;
    AotLog::Warning("Ignored {Message}: this server has no handler for it.", message->TypeInfo().Name());
    return NetMessageHandleResult::Handled; // clients can send messages that these servers don't support
}

/// Handles the message after those that other clients have queued.
Task<NetMessageHandleResult> HandleLater(Ref<Store> store, Ref<Work> work, Ref<CmdDesc> message,
                                         HandleNetMessage next) {
    co_await Duskel::Async::Yield();
    work->Time = {};
    co_return Handle(*store, *work, message, next);
}
}

GameServer::GameServer(NetworkNodeType type, Ref<GameServers::Store> store) : Store(std::move(store)) {
    Connection->UseMiddleware([this, store = Store](const Ref<CmdDesc>& message, const HandleNetMessage& next) {
        PendingConnections.CloseOldest();
        CheckMessageRate(*message);
        const auto sender = message->ReceiveInfo().Connection.Lock();
        const auto work = sender ? sender->Data.Get<Work>() : base::Make<Work>();
        return work->Time < MaxWorkTime ? Task<NetMessageHandleResult>(Handle(*store, *work, message, next))
                                        : HandleLater(store, work, message, next);
    });
    Connection->EventClientConnected += [this, type](const NetworkConnectInfo& info) {
        // During a battle, an honest client may send a command that is out of date when it arrives. So there, only a
        // KickValidateException kicks the client, and not every ValidateException.
        const bool toleratesInvalidMessages = type == NetworkNodeType::BattleHost;
        DisconnectService().UseDisconnectMiddlewareOn(*info.Connection, toleratesInvalidMessages);
        CmdValidator::UseMessageValidationMiddleware(*info.Connection, type, SenderFromCommands());
        PendingConnections.Add(info.Connection);
    };
    Connection->EventClientDisconnected +=
        [this](const NetworkDisconnectInfo& info) { PendingConnections.Remove(*info.Connection); };
    Connection->AddHandler<PingRequest>([this](PingRequest& ping) { Answer(ping, CmdDesc::Get<PingResponse>()); });
    Connection->Start();
}

/// VillageServer accepts larger messages, such as crash reports.
size_t GameServer::MaxMessageSize() const noexcept { return base::Limits::LoginMessage; }

/// Connections start on the store's thread because their messages are handled where they start. The posted task holds
/// only a weak reference: the server owns the thread, so the thread's queue must not own the server.
void GameServer::Accept(Ref<INetTransport> client) {
    Store->Thread->Post([connection = base::Weak(Connection.Get()), client = std::move(client)] {
        if (const auto lockedConnection = connection.Lock())
            lockedConnection->Accept(client);
        else
            Duskel::Async::Ignore(client->DisposeAsync());
    });
}

void GameServer::Answer(CmdDesc& request, Ref<CmdDesc> answer) const {
    ICmdRequestDesc *source = request.AsRequestOrAnswer(), *target = answer->AsRequestOrAnswer();
    if (source && target) target->SetRequestID(source->RequestID());
    if (const auto client = request.ReceiveInfo().Connection.Lock())
        Store->RunAfterCommit([client, answer = std::move(answer)] { client->Send(answer); });
}

Task<> GameServer::StopAsync() { return Connection->StopAsync(NetTransportCloseStatus::EndpointUnavailable); }

}
