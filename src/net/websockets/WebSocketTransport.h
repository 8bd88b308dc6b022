#pragma once

#include "net/transports/NetTransport.h"
#include "net/websockets/WebSocket.h"

namespace BX::Network::WebSockets {

/// Sends each message as a binary message of a WebSocket connection. For clients and servers.
class WebSocketTransport final : public NetTransport {
public:
    /// Both sides have to agree on it in the handshake.
    static constexpr char Subprotocol[] = "bx.network";

    /// Takes over an open connection and starts receiving. Disconnects peers that send a message above the maximum
    /// size.
    static base::Ref<INetTransport> Open(base::Ref<WebSocket> socket, std::string url, base::TimeSpan closeTimeout,
                                         size_t maxMessageSize = NetMessageRaw::MaxReceivedSize);

private:
    WebSocketTransport(base::Ref<WebSocket> socket, std::string url, base::TimeSpan closeTimeout,
                       size_t maxMessageSize);

    Duskel::Async::Task<> SendAsync(base::Ref<SendMessageTask> message) override;
    Duskel::Async::Task<> SendInPartsAsync(base::Ref<SendMessageTask> message);
    void SendClose(NetTransportCloseStatus status, const std::optional<std::string>& description) override;
    Duskel::Async::Task<> FlushAsync() override { return m_socket->FlushAsync(); }
    Duskel::Async::Task<NetTransportState> ReceiveAsync() override;
    void Append(NetMessageRaw& message, base::ByteView part);
    void AbortWire() noexcept override { m_socket->Abort(); }
    uint64_t SentBytes() const noexcept override { return m_socket->SentBytes(); }

    const base::Ref<WebSocket> m_socket;
    const size_t m_maxMessageSize;
};

}
