#pragma once

#include "net/transports/NetTransport.h"

struct _ENetPeer;

namespace BX::Network::Rudp {

class RudpTransportHost;

/// Sends messages over a connection of a RudpTransportHost. Each message is reliable or unreliable, as its
/// DeliveryMethod says. Those with the same method and sequence channel arrive in order.
class RudpTransport final : public NetTransport {
public:
    RudpTransport(base::Ref<RudpTransportHost> host, _ENetPeer& peer, std::string url, base::TimeSpan closeTimeout);

    // ---- For RudpTransportHost, on the network thread

    /// For clients: completes when the server accepts the connection. Fails with RudpDisconnectException if it
    /// is closed first.
    Duskel::Async::Task<> WhenAccepted() const { return m_whenAccepted.Task(); }
    /// For servers: tells the client that it is accepted.
    void Accept();
    using NetTransport::Start;

    /// Called with each received packet. Completes when there is space for the next one.
    Duskel::Async::Task<> OnPacket(uint8_t channel, base::ByteView bytes);
    /// Called when waiting packets may have been sent.
    void OnServed();
    /// If `reason` is empty, uses the one that either side gave when it started closing.
    void OnDisconnected(std::string_view reason);

    /// Sends a text to the other side's transport: that the connection is accepted, or why it ends.
    static void SendText(_ENetPeer& peer, std::string_view text);
    static constexpr size_t ChannelCount = 97; ///< one for SendText, and 32 for each delivery method

private:
    Duskel::Async::Task<> SendAsync(base::Ref<SendMessageTask> message) override;
    void SendClose(NetTransportCloseStatus status, const std::optional<std::string>& description) override;
    Duskel::Async::Task<> FlushAsync() override;
    Duskel::Async::Task<NetTransportState> ReceiveAsync() override;
    void AbortWire() noexcept override;
    uint64_t SentBytes() const noexcept override;
    bool HasUnsent() const;

    const base::Ref<RudpTransportHost> m_host;
    _ENetPeer* m_peer; // null once disconnected
    const Duskel::Async::TaskCompletionSource<> m_whenAccepted;
    const Duskel::Async::TaskCompletionSource<> m_whenDisconnected;
    std::string m_reason; // why the connection ends
    const base::Ref<Duskel::Async::EmptyLightweightTask> m_whenSent = Duskel::Async::EmptyLightweightTask::Completed();
};

}
