#pragma once

#include "async/Tracker.h"
#include "base/Timer.h"
#include "logging/AotLog.h"
#include "net/connections/INetTransport.h"
#include "net/core/NetworkThread.h"

#include <vector>

namespace BX::Network {

/// The common part of all transports: the queues of both directions, and all ways to close. A derived class implements
/// the wire: it transfers messages and each side's close, and has to call Start.
///
///   Open ---- TryClose, or the peer's close ----> IsClosing ---- both have sent their close ----> Closed
///     \------------------ an error, no answer to a close, disposal ------------------> Aborted
class NetTransport : public INetTransport {
public:
    const std::string& Url() const noexcept final { return m_url; }
    NetTransportState State() const final;
    base::CancellationToken OnAborted() const final { return m_onAborted.Token(); }
    Duskel::Async::Channel<base::Ref<NetMessageRaw>>& ReceivedMessages() noexcept final { return m_received; }

    Duskel::Async::Task<bool> PushSendMessageTaskAsync(base::Ref<SendMessageTask> task) final;
    Duskel::Async::Task<bool> TryClose(NetTransportCloseStatus status, std::optional<std::string> description) final;
    Duskel::Async::Task<> DisposeAsync() final;

protected:
    /// While closing, there must be some progress within `closeTimeout`: bytes are sent, or the peer's close arrives.
    /// `logger` contains the name of the derived class.
    NetTransport(std::string url, base::TimeSpan closeTimeout, const Aldermoor::Logging::AotLogger& logger);
    /// Starts sending and receiving on the network thread.
    void Start();

    // ---- The wire, on the network thread. Exceptions from these functions abort the transport. The functions for
    // sending never run at the same time.

    /// Sends a message, or buffers it until the next Flush. A NetMessageSendException only fails this message.
    virtual Duskel::Async::Task<> SendAsync(base::Ref<SendMessageTask> message) = 0;
    /// Sends the last message: this side's reason to close, or its answer to the peer's close.
    virtual void SendClose(NetTransportCloseStatus status, const std::optional<std::string>& description) = 0;
    /// Completes when all buffered data was sent.
    virtual Duskel::Async::Task<> FlushAsync() = 0;
    /// Passes every received message to Deliver until the peer closes. Returns the resulting state, which is ignored if
    /// this side is already closing.
    virtual Duskel::Async::Task<NetTransportState> ReceiveAsync() = 0;
    /// Ends the connection immediately, which makes the functions above complete or fail. Thread-safe; may be called
    /// repeatedly.
    virtual void AbortWire() noexcept = 0;

    /// Queues a received message. Completes when there is space for the next one, or the transport has ended.
    Duskel::Async::Task<> Deliver(base::Ref<NetMessageRaw> message);
    const Aldermoor::Logging::AotLogger& Logger() const noexcept { return m_logger; }

private:
    bool TryBeginClose(NetTransportState closing);
    void ExpectProgress();
    void OnCloseTimeout();
    void FinishClose();
    void Abort(std::exception_ptr error);

    Duskel::Async::FireAndForget SendMessagesAsync();
    Duskel::Async::Task<> SendUntilClosingAsync();
    Duskel::Async::Task<> SendWaitingAsync();
    void FailUnsent();
    Duskel::Async::FireAndForget ReceiveMessagesAsync();

    const std::string m_url;
    const base::TimeSpan m_closeTimeout;
    const Aldermoor::Logging::AotLogger m_logger;

    mutable std::mutex m_mutex;
    NetTransportState m_state;
    Duskel::Async::TaskCompletionSource<bool> m_whenClosed; // false if it was aborted
    base::CancellationSource m_onAborted;
    std::atomic<bool> m_isDisposed = false;

    Duskel::Async::Channel<base::Ref<SendMessageTask>> m_sends;
    std::vector<base::Ref<SendMessageTask>> m_unconfirmed; // passed to the wire, but not confirmed as sent
    Duskel::Async::Channel<base::Ref<NetMessageRaw>> m_received;
    Duskel::Async::Tracker m_sending, m_loops;
    base::Timer m_closeTimer;
    uint64_t m_lastSentBytes = 0; // when m_closeTimer was started
};

}
