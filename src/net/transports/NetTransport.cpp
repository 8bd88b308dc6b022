/*
 * Moves messages between two bounded queues and a connection, with one loop for each direction,
 * and controls how the connection ends. The state goes from Open to IsClosing to Closed, or to
 * Aborted from either of the first two, and is guarded by m_mutex. An orderly close sends the
 * messages still queued, then the close message, and is finished by the receiving loop. Derived
 * classes supply the actual reading and writing, such as SendAsync, FlushAsync and ReceiveAsync.
 */
#include "net/transports/NetTransport.h"

#include "base/Format.h"
#include "base/Unhandled.h"
#include "net/core/NetExceptions.h"

namespace BX::Network {

using base::Ref;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;
using Duskel::Async::Track;
using enum NetTransportStatus;

namespace {
constexpr size_t QueueSize = 64; // for each direction
}

// The timer holds a weak reference, so it doesn't keep the transport alive, and firing late does
// nothing.
NetTransport::NetTransport(std::string url, base::TimeSpan closeTimeout, const Aldermoor::Logging::AotLogger& logger)
    : m_url(std::move(url)), m_closeTimeout(closeTimeout), m_logger(logger.ForContext("TransportUrl", m_url)),
      m_sends(QueueSize), m_received(QueueSize), m_closeTimer([self = base::Weak(this)] {
          if (const auto transport = self.Lock()) transport->OnCloseTimeout();
      }) {}

void NetTransport::Start() {
    const Duskel::Async::NoAsyncContexts noContexts; // the loops don't belong to the caller
    SendMessagesAsync();
    ReceiveMessagesAsync();
}

// ---- State changes

NetTransportState NetTransport::State() const {
    std::lock_guard guard(m_mutex);
    return m_state;
}

// Only the first caller gets true, whether this side or the peer begins the close; its status and
// description are kept.
bool NetTransport::TryBeginClose(NetTransportState closing) {
    {
        std::lock_guard guard(m_mutex);
        if (m_state.Status != Open) return false;
        m_state = std::move(closing);
        m_state.Status = IsClosing;
    }
    ExpectProgress();
    // Must follow the state change: the sending loop reads the state once the queue has ended, and
    // would skip the close message if it still found Open.
    m_sends.Complete();
    return true;
}

void NetTransport::ExpectProgress() {
    std::lock_guard guard(m_mutex);
    if (m_state.Status != IsClosing) return;
    m_lastSentBytes = SentBytes();
    m_closeTimer.Start(m_closeTimeout);
}

void NetTransport::OnCloseTimeout() {
    std::unique_lock guard(m_mutex);
    // If 1000 bytes were sent when the timer started and 1400 now, the close gets another full
    // interval. If it is still 1000, the transport is aborted.
    const bool hasSent = m_lastSentBytes != SentBytes();
    // ExpectProgress and Abort lock the same mutex themselves.
    guard.unlock();
    if (hasSent) return ExpectProgress(); // the peer is only slow
    Abort(std::make_exception_ptr(base::IOException(
        base::Format("Failed to close transport -- close handshake timed out in '{0}'.", m_closeTimeout))));
}

void NetTransport::FinishClose() {
    {
        std::lock_guard guard(m_mutex);
        // An abort may have come first. This check and the one in Abort ensure that m_whenClosed
        // gets its result only once.
        if (m_state.Status != IsClosing) return;
        m_state.Status = Closed;
        m_closeTimer.Stop();
    }
    m_whenClosed.SetResult(true);
}

void NetTransport::Abort(std::exception_ptr error) {
    {
        std::lock_guard guard(m_mutex);
        if (m_state.IsClosedOrAborted()) return;
        m_state = {.Status = Aborted, .Exception = error};
        m_closeTimer.Stop();
    }
    if (!error)
        m_logger.Information("Aborted manually.");
    else if (base::ErrorAs<base::IOException>(error))
        m_logger.Warning(error, "Aborted.");
    else
        m_logger.Fatal(error, "Aborted.");
    // From here on the lock is released, so callbacks can query the state.
    AbortWire();
    base::Unhandled::Run(base::UnhandledKind::PoolJob, [&] { m_onAborted.Cancel(); });
    m_sends.Complete();
    m_received.Complete();
    m_whenClosed.SetResult(false);
}

Task<bool> NetTransport::TryClose(NetTransportCloseStatus status, std::optional<std::string> description) {
    if (!TryBeginClose({.CloseStatus = status, .LocalDescription = std::move(description)})) return false;
    // Yields true after an orderly close, and false if the transport is aborted meanwhile.
    return m_whenClosed.Task();
}

Task<> NetTransport::DisposeAsync() {
    // A repeated call returns at once, without waiting for the loops.
    if (m_isDisposed.exchange(true)) return {};
    Abort(nullptr);
    AbortWire(); // also if it was already closed
    return m_loops.WhenCompleted();
}

// ---- Sending

static Task<bool> PushLaterAsync(Ref<NetTransport> self, Task<bool> room, Ref<SendMessageTask> task) {
    co_await NetworkThread::Enter(); // space in the queue becomes available on this thread
    if (!co_await std::move(room)) co_return false;
    // Starts over, since another sender may have taken the space in the meantime.
    co_return co_await self->PushSendMessageTaskAsync(std::move(task));
}
Task<bool> NetTransport::PushSendMessageTaskAsync(Ref<SendMessageTask> task) {
    Task<bool> room = m_sends.WaitToWriteAsync();
    if (!room.IsCompleted()) return PushLaterAsync(Ref(this), std::move(room), std::move(task));
    return m_sends.TryWrite(std::move(task));
}

FireAndForget NetTransport::SendMessagesAsync() {
    // Sending is also tracked separately, because the receiving loop waits for it before it
    // finishes the close.
    const Track loop = m_loops.Track(), sending = m_sending.Track();
    try {
        co_await NetworkThread::Enter();
        co_await SendUntilClosingAsync();
    } catch (...) {
        Abort(std::current_exception());
    }
    FailUnsent();
    m_logger.Information("Finished sending messages.");
}

Task<> NetTransport::SendUntilClosingAsync() {
    while (co_await m_sends.WaitToReadAsync()) {
        if (State().Status == Aborted) co_return;
        co_await SendWaitingAsync();
    }
    const NetTransportState closing = State();
    if (closing.Status != IsClosing) co_return;
    SendClose(closing.CloseStatus, closing.LocalDescription);
    co_await FlushAsync();
    // Restarts the timeout, so the peer gets a full interval to answer the close message.
    ExpectProgress();
}

/// Sends up to a full queue of messages together, which costs hardly more system time than a single one.
Task<> NetTransport::SendWaitingAsync() {
    for (Ref<SendMessageTask> task; m_unconfirmed.size() < QueueSize && m_sends.TryRead(task);) {
        if (!task->TryCapture()) continue;
        // Added before sending, so that FailUnsent finds the message if an exception ends the
        // loop. A NetMessageSendException concerns this message alone: it is removed again, and
        // the loop goes on.
        m_unconfirmed.push_back(task);
        try {
            co_await SendAsync(std::move(task));
        } catch (const NetMessageSendException&) {
            m_unconfirmed.back()->Fail(std::current_exception());
            m_unconfirmed.pop_back();
        }
    }
    co_await FlushAsync();
    // Completed only after the flush; if that throws, the messages are still in the list and fail
    // instead.
    for (const auto& task : m_unconfirmed) task->Complete();
    m_unconfirmed.clear();
    ExpectProgress();
}

/// Fails the messages that are left after an abort.
void NetTransport::FailUnsent() {
    const std::exception_ptr reason = State().Exception;
    const auto fail = [&](SendMessageTask& task) {
        if (task.LogsTo)
            task.Complete(); // nobody waits for it, and the reason was logged
        else
            task.Fail(NetMessageSendException("Transport is aborted.", reason));
    };
    // These were captured before sending, while the queued ones below still have to be.
    for (const auto& task : m_unconfirmed) fail(*task);
    m_unconfirmed.clear();
    // Closes the queue before emptying it, so no message can slip in afterwards and wait forever.
    m_sends.Complete();
    for (Ref<SendMessageTask> task; m_sends.TryRead(task);)
        if (task->TryCapture()) fail(*task);
}

// ---- Receiving

Task<> NetTransport::Deliver(Ref<NetMessageRaw> message) {
    m_received.TryWrite(std::move(message));
    // Completes when the queue has room again, which lets a slow reader hold back the receiving
    // side.
    return m_received.WaitToWriteAsync();
}

FireAndForget NetTransport::ReceiveMessagesAsync() {
    const Track loop = m_loops.Track();
    try {
        co_await NetworkThread::Enter();
        // ReceiveAsync returns how the peer has closed. This has no effect if this side began the
        // close. Waiting for the sending loop ensures that the own close message was handled
        // before the state becomes Closed.
        TryBeginClose(co_await ReceiveAsync());
        co_await m_sending.WhenCompleted();
        FinishClose();
    } catch (...) {
        Abort(std::current_exception());
    }
    m_received.Complete();
    m_logger.Information("Finished receiving messages.");
}

}
