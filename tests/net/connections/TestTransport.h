#pragma once

#include "async/TaskFunctions.h"
#include "net/connections/INetTransport.h"
#include "net/core/NetExceptions.h"
#include "net/core/NetMessageFraming.h"

namespace BX::Network::test {

/// A transport without a wire: the test is the peer.
class TestTransport : public INetTransport {
public:
    // What the peer does.
    void Deliver(const CmdDesc& message, NetMessageSendInfo sendInfo = {}) {
        auto raw = NetMessageRaw::Rent(message.DeliveryMethod, message.SequenceChannel);
        NetMessageFailure failure;
        NetMessageModule::TrySerialize(message, sendInfo, raw->Bytes, failure);
        m_received.TryWrite(std::move(raw));
    }
    void DeliverBytes(base::ByteView bytes) {
        auto raw = NetMessageRaw::Rent(DeliveryMethod::ReliableOrdered, 0);
        raw->Bytes.WriteBytes(bytes);
        m_received.TryWrite(std::move(raw));
    }
    void Close(NetTransportCloseStatus status, std::string description) {
        End({.Status = NetTransportStatus::Closed, .CloseStatus = status, .RemoteDescription = std::move(description)});
    }
    void Abort(std::exception_ptr error) {
        End({.Status = NetTransportStatus::Aborted, .Exception = std::move(error)});
    }

    /// While it is set, what is pushed waits for room.
    std::optional<Duskel::Async::TaskCompletionSource<>> Room;
    std::vector<std::string> Sent() const {
        std::lock_guard guard(m_mutex);
        return m_sent;
    }
    std::atomic<int> Disposals = 0;

    const std::string& Url() const noexcept override { return m_url; }
    NetTransportState State() const override {
        std::lock_guard guard(m_mutex);
        return m_state;
    }
    Duskel::Async::Channel<base::Ref<NetMessageRaw>>& ReceivedMessages() noexcept override { return m_received; }
    Duskel::Async::Task<bool> PushSendMessageTaskAsync(base::Ref<SendMessageTask> task) override {
        if (Room) co_await Room->Task();
        if (State().Status != NetTransportStatus::Open) co_return false;
        if (!task->TryCapture()) co_return true;
        std::unique_lock guard(m_mutex);
        m_sent.push_back(task->MessageType().ToString());
        guard.unlock();
        task->Complete();
        co_return true;
    }
    Duskel::Async::Task<bool> TryClose(NetTransportCloseStatus status,
                                       std::optional<std::string> description) override {
        return End(
            {.Status = NetTransportStatus::Closed, .CloseStatus = status, .LocalDescription = std::move(description)});
    }
    Duskel::Async::Task<> DisposeAsync() override {
        ++Disposals;
        End({.Status = NetTransportStatus::Aborted});
        return {};
    }

private:
    bool End(NetTransportState state) {
        std::unique_lock guard(m_mutex);
        if (m_state.IsClosedOrAborted()) return false;
        m_state = std::move(state);
        guard.unlock();
        m_received.Complete();
        return true;
    }

    const std::string m_url = "test://peer";
    mutable std::mutex m_mutex;
    NetTransportState m_state;
    std::vector<std::string> m_sent;
    Duskel::Async::Channel<base::Ref<NetMessageRaw>> m_received;
};

class TestClient : public INetClient {
public:
    base::Ref<TestTransport> Transport = base::Make<TestTransport>();
    /// Ends the connecting, when there is one.
    std::optional<Duskel::Async::TaskCompletionSource<>> Connecting;

    const std::string& ConnectUrl() const noexcept override { return Transport->Url(); }
    Duskel::Async::Task<base::Ref<INetTransport>> ConnectAsync(base::CancellationToken token) override {
        if (Connecting) co_await Connecting->Task();
        if (!Transport) throw NetworkConnectException("Refused.");
        co_return Transport;
    }
};

}
