#pragma once

#include "async/Channel.h"
#include "net/connections/NetTransportState.h"
#include "net/connections/SendMessageTask.h"

// What carries the bytes of a connection: WebSocket, reliable UDP, or a recorded battle that is played back.

namespace BX::Network {

/// Carries whole messages both ways, and tells how it ends. It begins open. All calls come from the connection that
/// owns it, on any thread.
class INetTransport : public base::Object {
public:
    virtual const std::string& Url() const noexcept = 0;
    virtual NetTransportState State() const = 0;
    /// Cancelled when the transport is aborted. A token that can't be cancelled: the connection looks at the state when
    /// nothing more is received.
    virtual base::CancellationToken OnAborted() const { return {}; }

    /// Grows as long as the peer takes something.
    virtual uint64_t SentBytes() const noexcept { return 0; }

    /// What has arrived. Completed once nothing more will come; by then the state is Closed or Aborted.
    virtual Duskel::Async::Channel<base::Ref<NetMessageRaw>>& ReceivedMessages() noexcept = 0;

    /// Takes a message over, after a wait for room if need be. The transport then ends the task, exactly once: as sent,
    /// or failed, also when it is aborted. False when it has begun to close: the task stays with the caller. One call
    /// at a time.
    virtual Duskel::Async::Task<bool> PushSendMessageTaskAsync(base::Ref<SendMessageTask> task) = 0;

    /// Sends what was pushed, tells the peer, and gives true when the transport is closed by that. False when it wasn't
    /// open, and when it was aborted meanwhile, as happens to a peer that doesn't answer in time.
    virtual Duskel::Async::Task<bool> TryClose(NetTransportCloseStatus status,
                                               std::optional<std::string> description) = 0;
    /// Aborts it unless it has ended, and ends when nothing of it runs any more. A second call does nothing.
    virtual Duskel::Async::Task<> DisposeAsync() = 0;
};

/// Opens a transport to one address.
class INetClient : public base::Object {
public:
    virtual const std::string& ConnectUrl() const noexcept = 0;
    /// Fails with NetworkConnectException when the server can't be reached, or refuses.
    virtual Duskel::Async::Task<base::Ref<INetTransport>> ConnectAsync(base::CancellationToken token) = 0;
};

}
