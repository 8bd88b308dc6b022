#pragma once

#include "async/Tracker.h"
#include "base/Timer.h"
#include "logging/AotLog.h"
#include "net/connections/INetTransport.h"
#include "net/core/NetworkThread.h"

#include <vector>

namespace BX::Network {

/// A transport to a peer, without what it travels on: the queues of both directions, and every way to its end. A
/// derived class is the wire: it moves messages and closes, one call at a time in each direction, and begins with
/// Start.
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
    /// While it closes, something must happen within the time-out: bytes go out, or the peer's close comes in.
    /// The logger names the derived class.
    NetTransport(std::string url, base::TimeSpan closeTimeout, const Aldermoor::Logging::AotLogger& logger);
    /// Begins to send and to receive, elsewhere.
    void Start();

    // ---- The wire, on the network thread. An error that leaves these functions aborts the transport.

    /// Takes a message, which may stay behind until the next Flush. A NetMessageSendException fails this message only.
    virtual Duskel::Async::Task<> SendAsync(base::Ref<SendMessageTask> message) = 0;
    /// Takes the last thing to send: the reason of this side to close, or its answer to the peer's close.
    virtual void SendClose(NetTransportCloseStatus status, const std::optional<std::string>& description) = 0;
    /// Ends when all that was taken is out.
    virtual Duskel::Async::Task<> FlushAsync() = 0;
    /// Hands on every message with Deliver, until the peer's close comes: it is the result, as the state that follows
    /// if this side hasn't begun to close itself.
    virtual Duskel::Async::Task<NetTransportState> ReceiveAsync() = 0;
    /// Ends it at once: the functions above come to their end, by an error if need be. Any thread, and more than once.
    virtual void Cut() noexcept = 0;

    /// Hands a message on, and ends when there is room for the next one, or the transport has ended.
    Duskel::Async::Task<> Deliver(base::Ref<NetMessageRaw> message);
    const Aldermoor::Logging::AotLogger& Logger() const noexcept { return m_logger; }

private:
    bool TryBeginClose(NetTransportState closing);
    void ExpectProgress();
    void OnCloseLimit();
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
    Duskel::Async::TaskCompletionSource<bool> m_whenClosed; // false: it was aborted
    base::CancellationSource m_onAborted;
    std::atomic<bool> m_isDisposed = false;

    Duskel::Async::Channel<base::Ref<SendMessageTask>> m_sends;
    std::vector<base::Ref<SendMessageTask>> m_taken; // by the wire, and not known to be out
    Duskel::Async::Channel<base::Ref<NetMessageRaw>> m_received;
    Duskel::Async::Tracker m_sending, m_loops;
    base::Timer m_closeLimit;
    uint64_t m_sentBefore = 0; // when the limit was set
};

}
