#include "servers/EchoHost.h"

#include "async/TaskFunctions.h"
#include "net/core/BuiltInMessages.h"

namespace GameServers {

using namespace BX::Network;
using base::Ref;

/// Wraps a received message, whatever its type, to send it back unchanged.
static Ref<SendMessageTask> SendTaskOf(Ref<NetMessageRaw> raw) {
    auto message = CmdDesc::Get<CmdPingDesc>(); // isn't sent: the task takes its delivery settings from it
    message->DeliveryMethod = raw->DeliveryMethod;
    message->SequenceChannel = raw->SequenceChannel;
    auto task = SendMessageTask::Rent(std::move(message), {});
    task->Bytes = std::move(raw);
    return task;
}

Duskel::Async::FireAndForget EchoHost::EchoAsync(Ref<INetTransport> client) {
    const Duskel::Async::Track track = m_clients.Track();
    const auto stopping = m_stopSource.Token().Register(
        [client] { Duskel::Async::Ignore(client->TryClose(NetTransportCloseStatus::EndpointUnavailable, {})); });
    auto& received = client->ReceivedMessages();
    while (co_await received.WaitToReadAsync())
        for (Ref<NetMessageRaw> raw; received.TryRead(raw);)
            co_await client->PushSendMessageTaskAsync(SendTaskOf(std::move(raw)));
    co_await client->DisposeAsync();
}

}
