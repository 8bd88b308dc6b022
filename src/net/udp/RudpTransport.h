#pragma once

#include "net/transports/NetTransport.h"

struct _ENetPeer;

namespace BX::Network::Rudp {

class RudpTransportHost;

/// Carries each message as one of a connection of its host, which sees to it that it arrives as it was sent: reliably
/// or not, and in order with those of its sequence channel.
class RudpTransport final : public NetTransport {
public:
    RudpTransport(base::Ref<RudpTransportHost> host, _ENetPeer& peer, std::string url, base::TimeSpan closeTimeout);

    // ---- For the host, on the network thread

    /// At the client: ends when the server lets it in. Fails with RudpDisconnectException when the connection ends
    /// before.
    Duskel::Async::Task<> WhenLetIn() const { return m_whenLetIn.Task(); }
    /// At the server: tells the client that it is in.
    void LetIn();
    using NetTransport::Start;

    /// Ends when there is room for more.
    Duskel::Async::Task<> OnPacket(uint8_t channel, base::ByteView bytes);
    /// The packets that waited may have gone out.
    void OnServed();
    /// Without a reason it is the one that either end gave when it began to close.
    void OnDisconnected(std::string_view reason);

    /// Sends a text that is for the other end's transport.
    static void SendText(_ENetPeer& peer, std::string_view text);
    static constexpr size_t ChannelCount = 97;

private:
    Duskel::Async::Task<> SendAsync(base::Ref<SendMessageTask> message) override;
    void SendClose(NetTransportCloseStatus status, const std::optional<std::string>& description) override;
    Duskel::Async::Task<> FlushAsync() override;
    Duskel::Async::Task<NetTransportState> ReceiveAsync() override;
    void Cut() noexcept override;
    uint64_t SentBytes() const noexcept override;
    bool HasUnsent() const;

    const base::Ref<RudpTransportHost> m_host;
    _ENetPeer* m_peer; // none once it is disconnected
    const Duskel::Async::TaskCompletionSource<> m_whenLetIn;
    const Duskel::Async::TaskCompletionSource<> m_whenDisconnected;
    std::string m_reason; // the last text, from either end
    const base::Ref<Duskel::Async::EmptyLightweightTask> m_whenSent = Duskel::Async::EmptyLightweightTask::Completed();
};

}
