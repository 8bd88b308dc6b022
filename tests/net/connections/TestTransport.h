/*
 * Replaces the network in connection tests with two ends in memory. What is pushed into one end is
 * written to the channel of received messages at the other. Each end keeps its own state under its
 * own mutex, and ending one also ends the other with a matching state. TestClient hands out the
 * first end when it connects, while the test holds the second and plays the server.
 */
#pragma once

#include "TestConnection.h"
#include "async/TaskFunctions.h"
#include "net/core/NetExceptions.h"

namespace BX::Network::test {

/// One of two connected ends in memory: each receives what the other one sends.
class TestTransport : public INetTransport {
public:
    static std::pair<base::Ref<TestTransport>, base::Ref<TestTransport>> MakePair() {
        std::pair pair(base::Make<TestTransport>(), base::Make<TestTransport>());
        // The ends refer to each other weakly, since strong references would keep both alive
        // forever.
        pair.first->m_peer = pair.second;
        pair.second->m_peer = pair.first;
        return pair;
    }

    /// While this is set, sending waits until it is completed.
    std::optional<Duskel::Async::TaskCompletionSource<>> SendPause;

    const std::string& Url() const noexcept override { return m_url; }
    NetTransportState State() const override {
        std::lock_guard guard(m_mutex);
        return m_state;
    }
    Duskel::Async::Channel<base::Ref<NetMessageRaw>>& ReceivedMessages() noexcept override { return m_received; }
    Duskel::Async::Task<bool> PushSendMessageTaskAsync(base::Ref<SendMessageTask> task) override {
        // Checked before the state, so a paused message is judged by the state at the time the
        // pause is over.
        if (SendPause) return PushLaterAsync(std::move(task));
        // False means that this end no longer takes messages. The task has not been captured or
        // completed at this point.
        if (State().Status != NetTransportStatus::Open) return false;
        if (!task->TryCapture()) return true; // cancelled
        // The bytes are moved out of the task. If the peer is gone, they are dropped and the task
        // still completes.
        if (const auto peer = m_peer.Lock()) peer->m_received.TryWrite(std::move(task->Bytes));
        task->Complete();
        return true;
    }
    Duskel::Async::Task<bool> TryClose(NetTransportCloseStatus status,
                                       std::optional<std::string> description) override {
        using enum NetTransportStatus;
        co_await Duskel::Async::OnThreadPool(Duskel::Async::Yield()); // gives other threads time
        // The description is local at this end and remote at the other. Returns false if this end
        // had already ended, and then the peer is left as it is.
        co_return End({.Status = Closed, .CloseStatus = status, .LocalDescription = description},
                      {.Status = Closed, .CloseStatus = status, .RemoteDescription = description});
    }
    // After a close this changes nothing, because the first end state stays. Otherwise both ends
    // are aborted, and the peer alone gets an exception.
    Duskel::Async::Task<> DisposeAsync() override {
        const auto cut = std::make_exception_ptr(base::IOException("cut"));
        End({.Status = NetTransportStatus::Aborted}, {.Status = NetTransportStatus::Aborted, .Exception = cut});
        return {};
    }

private:
    Duskel::Async::Task<bool> PushLaterAsync(base::Ref<SendMessageTask> task) {
        co_await SendPause->Task();
        // Must come before the second push, which would otherwise take the way through the pause
        // again.
        SendPause.reset();
        co_return co_await PushSendMessageTaskAsync(std::move(task));
    }
    // Passes the end on just once. The peer is ended with the overload for a single end, so the
    // call does not come back.
    bool End(NetTransportState state, const NetTransportState& peerState) {
        if (!End(std::move(state))) return false;
        if (const auto peer = m_peer.Lock()) peer->End(peerState);
        return true;
    }
    bool End(NetTransportState state) {
        // Check and change happen under one lock, so that of several simultaneous calls exactly
        // one wins and returns true.
        std::unique_lock guard(m_mutex);
        if (m_state.IsClosedOrAborted()) return false;
        m_state = std::move(state);
        // Completing the channel can let a reader go on, and that reader may ask for State(),
        // which takes the same mutex. The state is already set by then, so the reader finds the
        // reason.
        guard.unlock();
        m_received.Complete();
        return true;
    }

    const std::string m_url = "test://server";
    base::Weak<TestTransport> m_peer;
    mutable std::mutex m_mutex;
    // Nothing here sets Open, so sending relies on that being the default status.
    NetTransportState m_state;
    Duskel::Async::Channel<base::Ref<NetMessageRaw>> m_received;
};

class TestClient : public INetClient {
public:
    explicit TestClient(base::Ref<TestTransport> transport) : m_transport(std::move(transport)) {}
    /// If true, the server can't be reached.
    bool IsUnreachable = false;

    const std::string& ConnectUrl() const noexcept override { return m_transport->Url(); }
    Duskel::Async::Task<base::Ref<INetTransport>> ConnectAsync(base::CancellationToken token) override {
        co_await Duskel::Async::Yield();
        // Looked at after the yield, so a cancellation that comes right after the call can still
        // take effect.
        token.ThrowIfCancellationRequested();
        if (IsUnreachable) throw NetworkConnectException("Refused.");
        // The same transport each time: after it has ended, connecting again gives the ended one.
        co_return m_transport;
    }

private:
    const base::Ref<TestTransport> m_transport;
};

/// Two connected transports in memory, and a client that connects with the first one.
struct TransportPair {
    std::pair<base::Ref<TestTransport>, base::Ref<TestTransport>> Ends = TestTransport::MakePair();
    // Declared after Ends, because members are initialized in this order and the client needs the
    // first end.
    base::Ref<TestClient> Client = base::Make<TestClient>(Ends.first);
    operator TestConnection() const {
        // The lambda holds its own reference, so the server's end outlives this pair if needed.
        return {Client, [server = Ends.second] { return server; }};
    }
};

}
