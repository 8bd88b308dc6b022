#include "net/websockets/WebSocket.h"

#include "base/SecureRandom.h"
#include "base/Text.h"
#include "net/websockets/WebSocketException.h"

#include <wslay/wslay.h>

namespace BX::Network::WebSockets {

using Duskel::Async::Task;

namespace {
using PartType = WebSocketPart::Type;
constexpr size_t MaxFrameSize = 4096;
}

/// Connects the frame parser with the stream.
struct WebSocket::Callbacks {
    static ssize_t Receive(uint8_t* buffer, size_t size, int, void* self) {
        BufferedStream& stream = *static_cast<WebSocket*>(self)->m_stream;
        const base::ByteView part = stream.Received().first(std::min(size, stream.Received().size()));
        std::ranges::copy(part, buffer);
        stream.Consume(part.size());
        return part.empty() ? -1 : static_cast<ssize_t>(part.size());
    }
    static ssize_t Send(const uint8_t* bytes, size_t size, int, void* self) {
        base::Bytes& outgoing = static_cast<WebSocket*>(self)->m_stream->Outgoing;
        outgoing.insert(outgoing.end(), bytes, bytes + size);
        return static_cast<ssize_t>(size);
    }
    static int MakeMask(uint8_t* buffer, size_t size, void* self) {
        auto& [random, used] = static_cast<WebSocket*>(self)->m_masks;
        if (used == random.size()) base::FillSecurely(random), used = 0;
        std::copy_n(random.begin() + used, size, buffer);
        used += size;
        return 0;
    }
    static wslay_frame_context* Open(WebSocket* self) {
        constexpr wslay_frame_callbacks callbacks{Send, Receive, MakeMask};
        wslay_frame_context* frames = nullptr;
        if (wslay_frame_context_init(&frames, &callbacks, self) != 0) throw std::bad_alloc();
        return frames;
    }
};

WebSocket::WebSocket(base::Ref<BufferedStream> stream, Side side, base::TimeSpan keepAliveInterval)
    : m_stream(std::move(stream)), m_side(side), m_frames(Callbacks::Open(this), wslay_frame_context_free),
      m_keepAlive([self = base::Weak(this)] {
          NetworkThread::Instance()->Post([self] {
              if (const auto socket = self.Lock()) socket->Ping();
          });
      }) {
    if (keepAliveInterval > base::TimeSpan::Zero) m_keepAlive.Start(keepAliveInterval, keepAliveInterval);
}

WebSocket::~WebSocket() = default;

// ---- Sending

void WebSocket::Write(uint8_t opcode, bool isLast, base::ByteView payload) {
    wslay_frame_iocb frame{.fin = isLast,
                           .opcode = opcode,
                           .payload_length = payload.size(),
                           .mask = m_side == Side::Client,
                           .data = payload.data(),
                           .data_length = payload.size()};
    wslay_frame_send(m_frames.get(), &frame);
}

void WebSocket::Send(base::ByteView part, bool isLast) {
    do {
        const base::ByteView payload = part.first(std::min(part.size(), MaxFrameSize));
        part = part.subspan(payload.size());
        const bool isEnd = isLast && part.empty();
        Write(std::exchange(m_isSending, !isEnd) ? WSLAY_CONTINUATION_FRAME : WSLAY_BINARY_FRAME, isEnd, payload);
    } while (!part.empty());
}

void WebSocket::SendClose(uint16_t status, std::string_view reason) {
    base::Bytes payload{static_cast<uint8_t>(status >> 8), static_cast<uint8_t>(status)};
    payload.insert(payload.end(), reason.begin(), reason.end());
    Write(WSLAY_CONNECTION_CLOSE, /*isLast*/ true, payload);
}

void WebSocket::Ping() {
    if (OutgoingSize() > 0) return; // other data shows that this side is alive
    Write(WSLAY_PING, /*isLast*/ true, {});
    BeginFlush();
}

void WebSocket::BeginFlush() {
    try {
        Duskel::Async::Ignore(FlushAsync());
    } catch (const base::IOException&) {
    }
}

void WebSocket::Refuse(uint16_t status, std::string message) {
    SendClose(status, "");
    BeginFlush();
    throw WebSocketException(WebSocketError::Faulted, std::move(message));
}

// ---- Receiving

Task<> WebSocket::ReceiveMoreAsync() {
    if (!co_await m_stream->ReceiveMoreAsync())
        throw WebSocketException(
            WebSocketError::Faulted,
            "The remote party closed the WebSocket connection without completing the close handshake.");
}

std::optional<WebSocketPart> WebSocket::TryReceive() {
    for (;;) {
        wslay_frame_iocb frame{};
        const ssize_t size = wslay_frame_recv(m_frames.get(), &frame);
        if (size == WSLAY_ERR_WANT_READ) return std::nullopt;
        if (size < 0) Refuse(ProtocolError, "The remote party sent a frame that is not valid.");
        if (!m_left) OnFrameStart(frame);
        *m_left -= size;
        if (const auto part = OnPart(frame)) return part;
    }
}

void WebSocket::OnFrameStart(const wslay_frame_iocb& frame) {
    m_left = frame.payload_length;
    if (frame.rsv != 0 || frame.mask != (m_side == Side::Server) || !IsExpected(frame.opcode))
        Refuse(ProtocolError, "The remote party sent a frame that is not allowed here.");
    if (frame.opcode == WSLAY_TEXT_FRAME) m_receivedType = PartType::Text;
    if (frame.opcode == WSLAY_BINARY_FRAME) m_receivedType = PartType::Binary;
}

bool WebSocket::IsExpected(uint8_t opcode) const {
    switch (opcode) {
    case WSLAY_TEXT_FRAME:
    case WSLAY_BINARY_FRAME: return !m_receivedType;
    case WSLAY_CONTINUATION_FRAME: return m_receivedType.has_value();
    default: return opcode >= WSLAY_CONNECTION_CLOSE && opcode <= WSLAY_PONG;
    }
}

std::optional<WebSocketPart> WebSocket::OnPart(const wslay_frame_iocb& frame) {
    const bool isEnd = *m_left == 0;
    if (isEnd) m_left.reset();
    const base::ByteView bytes(frame.data, frame.data_length);
    if (!wslay_is_ctrl_frame(frame.opcode)) {
        const WebSocketPart part{.MessageType = *m_receivedType, .IsLast = isEnd && frame.fin, .Bytes = bytes};
        if (part.IsLast) m_receivedType.reset();
        return part;
    }
    m_control.insert(m_control.end(), bytes.begin(), bytes.end());
    return isEnd ? OnControl(frame.opcode) : std::nullopt;
}

std::optional<WebSocketPart> WebSocket::OnControl(uint8_t opcode) {
    m_lastControl = std::exchange(m_control, {});
    if (opcode == WSLAY_CONNECTION_CLOSE) return ParseClose(m_lastControl);
    constexpr size_t MaxOutgoingSize = 64 << 10; // a peer that sends pings but reads nothing gets no more answers
    if (opcode == WSLAY_PING && OutgoingSize() < MaxOutgoingSize) {
        Write(WSLAY_PONG, /*isLast*/ true, m_lastControl);
        BeginFlush();
    }
    return std::nullopt;
}

WebSocketPart WebSocket::ParseClose(base::ByteView payload) {
    if (payload.size() == 1) Refuse(ProtocolError, "The remote party sent an incomplete close status.");
    WebSocketPart close{.MessageType = PartType::Close, .CloseStatus = EmptyCloseStatus};
    if (payload.empty()) return close;
    close.CloseStatus = static_cast<uint16_t>(payload[0] << 8 | payload[1]);
    close.Bytes = payload.subspan(2);
    const std::string reason(base::AsText(close.Bytes));
    if (base::ToValidUtf8(reason) != reason)
        Refuse(InvalidPayload, "The remote party sent a close reason that isn't valid UTF-8.");
    return close;
}

}
