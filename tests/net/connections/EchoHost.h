/*
 * Runs one coroutine per client, which sends back what it receives until there is nothing more to
 * read. StopAsync cancels a token that the coroutines share; the callback that each has registered
 * then closes its transport, which ends the reading loop. The returned task completes when the
 * tracker has no client left.
 */
#pragma once

#include "async/TaskFunctions.h"
#include "async/Tracker.h"
#include "net/core/BuiltInMessages.h"
#include "servers/IService.h"

namespace BX::Network::test {

/// Sends every message back unchanged.
class EchoHost final : public GameServers::IService {
public:
    void Accept(base::Ref<INetTransport> client) override { EchoAsync(std::move(client)); }
    Duskel::Async::Task<> StopAsync() override {
        m_stopSource.Cancel();
        return m_clients.WhenCompleted();
    }

private:
    Duskel::Async::FireAndForget EchoAsync(base::Ref<INetTransport> client) {
        // Lives as long as the coroutine, so StopAsync also waits for the disposal of the
        // transport at the end.
        const Duskel::Async::Track track = m_clients.Track();
        const auto stopping = m_stopSource.Token().Register(
            [client] { Duskel::Async::Ignore(client->TryClose(NetTransportCloseStatus::EndpointUnavailable, {})); });
        auto& received = client->ReceivedMessages();
        while (co_await received.WaitToReadAsync())
            for (base::Ref<NetMessageRaw> raw; received.TryRead(raw);)
                co_await client->PushSendMessageTaskAsync(WrapAgain(std::move(raw)));
        co_await client->DisposeAsync();
    }
    static base::Ref<SendMessageTask> WrapAgain(base::Ref<NetMessageRaw> raw) {
        auto message = CmdDesc::Get<CmdPingDesc>(); // isn't sent: the task takes its delivery settings from it
        message->DeliveryMethod = raw->DeliveryMethod;
        message->SequenceChannel = raw->SequenceChannel;
        auto task = SendMessageTask::Rent(std::move(message), {});
        // The received bytes go out as they are, without being decoded, so the class of the
        // message doesn't matter.
        task->Bytes = std::move(raw);
        return task;
    }

    base::CancellationSource m_stopSource;
    Duskel::Async::Tracker m_clients;
};

}
