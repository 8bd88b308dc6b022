#include "net/websockets/WebSocketTransport.h"

#include "async/TaskFunctions.h"
#include "base/Format.h"

namespace BX::Network::WebSockets {

using base::Ref;
using Duskel::Async::Task;

namespace {
// ---- Close reasons

constexpr std::string_view NoReason = "none";

struct CloseCode {
    NetTransportCloseStatus Status;
    uint16_t Code;
};
constexpr CloseCode CloseCodes[] = {
    {NetTransportCloseStatus::NormalClosure, 1000},       {NetTransportCloseStatus::PolicyViolation, 1008},
    {NetTransportCloseStatus::EndpointUnavailable, 1001}, {NetTransportCloseStatus::InternalError, 1011},
    {NetTransportCloseStatus::InvalidMessageType, 1003},  {NetTransportCloseStatus::ProtocolError, 1002},
};

std::string StatusCodeText(uint16_t code) {
    switch (code) {
    case WebSocket::EmptyCloseStatus: return "Empty";
    case 1007: return "InvalidPayloadData";
    case WebSocket::MessageTooBig: return "MessageTooBig";
    case 1010: return "MandatoryExtension";
    default: return std::to_string(code);
    }
}

NetTransportState StateOf(const WebSocketPart& close) {
    NetTransportState state{.CloseStatus = NetTransportCloseStatus::ProtocolError};
    if (const std::string_view reason = base::AsText(close.Bytes); !reason.empty() && reason != NoReason)
        state.RemoteDescription = reason;
    const auto* row = std::ranges::find(CloseCodes, close.CloseStatus, &CloseCode::Code);
    if (row != std::end(CloseCodes))
        state.CloseStatus = row->Status;
    else
        state.LocalDescription =
            base::Format("WebSocketTransport received close status '{0}' which is not allowed in subprotocol '{1}'.",
                         StatusCodeText(close.CloseStatus), WebSocketTransport::Subprotocol);
    return state;
}
}

void WebSocketTransport::SendClose(NetTransportCloseStatus status, const std::optional<std::string>& description) {
    const auto* row = std::ranges::find(CloseCodes, status, &CloseCode::Status);
    if (row == std::end(CloseCodes))
        throw base::InvalidOperationException(base::Format("A connection can't be closed with status {0}.", status));
    m_socket->SendClose(row->Code, description ? *description : NoReason);
}

// ---- Messages

WebSocketTransport::WebSocketTransport(Ref<WebSocket> socket, std::string url, base::TimeSpan closeTimeout,
                                       size_t maxMessageSize)
    : NetTransport(std::move(url), closeTimeout, Aldermoor::Logging::AotLog::ForContext<WebSocketTransport>()),
      m_socket(std::move(socket)), m_maxMessageSize(maxMessageSize) {}

Ref<INetTransport> WebSocketTransport::Open(Ref<WebSocket> socket, std::string url, base::TimeSpan closeTimeout,
                                            size_t maxMessageSize) {
    const auto transport = Ref<WebSocketTransport>::Adopt(
        new WebSocketTransport(std::move(socket), std::move(url), closeTimeout, maxMessageSize));
    transport->Start();
    return transport;
}

/// Larger messages are sent in parts, so that the socket's buffer never holds a copy of the whole message.
static constexpr size_t PartSize = 64 << 10;

Task<> WebSocketTransport::SendAsync(Ref<SendMessageTask> message) {
    const base::ByteView bytes = message->Bytes->Bytes.Written();
    if (bytes.size() > PartSize) return SendInPartsAsync(std::move(message));
    m_socket->Send(bytes, /*isLast*/ true);
    return {};
}

Task<> WebSocketTransport::SendInPartsAsync(Ref<SendMessageTask> message) {
    for (base::ByteView left = message->Bytes->Bytes.Written(); !left.empty();) {
        const base::ByteView part = left.first(std::min(left.size(), PartSize));
        left = left.subspan(part.size());
        m_socket->Send(part, left.empty());
        co_await m_socket->FlushAsync();
    }
}

Task<NetTransportState> WebSocketTransport::ReceiveAsync() {
    for (Ref<NetMessageRaw> message;;) {
        while (const auto part = m_socket->TryReceive()) {
            if (part->MessageType == WebSocketPart::Type::Close) co_return StateOf(*part);
            if (part->MessageType == WebSocketPart::Type::Text) {
                Duskel::Async::Ignore(TryClose(NetTransportCloseStatus::ProtocolError, "WsMsgNotSupported Text"));
                continue;
            }
            if (!message) message = NetMessageRaw::Rent(DeliveryMethod::ReliableOrdered, /*sequenceChannel*/ 0);
            Append(*message, part->Bytes);
            if (part->IsLast) co_await Deliver(std::move(message));
        }
        co_await m_socket->ReceiveMoreAsync();
    }
}

void WebSocketTransport::Append(NetMessageRaw& message, base::ByteView part) {
    if (part.size() > m_maxMessageSize - message.Bytes.Size())
        m_socket->Refuse(WebSocket::MessageTooBig, "The remote party sent a message that is too big."); // throws
    message.Bytes.WriteBytes(part);
}

}
