#pragma once

#include "async/Channel.h"
#include "net/connections/NetTransportState.h"
#include "net/connections/SendMessageTask.h"

// Carries the messages of a connection: over WebSocket, over reliable UDP, or from a recorded battle.

namespace BX::Network {

/// Carries complete messages in both directions, and reports how it ends. It is open from the start. Its owner may
/// call it on any thread.
class INetTransport : public base::Object {
public:
    virtual const std::string& Url() const noexcept = 0;
    virtual NetTransportState State() const = 0;
    /// Cancelled when the transport is aborted. Overriding this is optional: by default, the connection checks the
    /// state when ReceivedMessages is completed.
    virtual base::CancellationToken OnAborted() const { return {}; }

    /// The number of bytes sent so far. While it grows, a closing connection keeps waiting for the peer.
    virtual uint64_t SentBytes() const noexcept { return 0; }

    /// The received messages. Completed when nothing more will arrive; by then the state is Closed or Aborted.
    virtual Duskel::Async::Channel<base::Ref<NetMessageRaw>>& ReceivedMessages() noexcept = 0;

    /// Takes over a message, waiting for space if necessary. The transport then completes the task exactly once: as
    /// sent, or as failed, for example if it is aborted. Returns false if the transport is already closing; then the
    /// task stays with the caller. Must not be called again before the returned task has completed.
    virtual Duskel::Async::Task<bool> PushSendMessageTaskAsync(base::Ref<SendMessageTask> task) = 0;

    /// Sends the remaining messages, notifies the peer, and returns true once the transport is closed. Returns false if
    /// it wasn't open or was aborted meanwhile, which happens if the peer doesn't answer in time.
    virtual Duskel::Async::Task<bool> TryClose(NetTransportCloseStatus status,
                                               std::optional<std::string> description) = 0;
    /// Aborts the transport unless it has ended, and completes when all its work has ended. Further calls have no
    /// effect.
    virtual Duskel::Async::Task<> DisposeAsync() = 0;
};

/// Opens transports to one address.
class INetClient : public base::Object {
public:
    virtual const std::string& ConnectUrl() const noexcept = 0;
    /// Fails with NetworkConnectException if the server can't be reached or refuses the connection.
    virtual Duskel::Async::Task<base::Ref<INetTransport>> ConnectAsync(base::CancellationToken token) = 0;
};

}
