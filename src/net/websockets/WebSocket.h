#pragma once

#include "base/Timer.h"
#include "net/websockets/ByteStream.h"

struct wslay_frame_context;
struct wslay_frame_iocb; // a frame, or the part that has arrived

namespace BX::Network::WebSockets {

/// A part of a message, or the end of the connection.
struct WebSocketPart {
    enum class Type { Text, Binary, Close };
    Type MessageType{};
    bool IsLast = true;       ///< of its message
    base::ByteView Bytes;     ///< valid until the next TryReceive; for Close, the reason
    uint16_t CloseStatus = 0; ///< only for Close
};

/// A WebSocket connection after its handshake, on either side. Answers pings, and sends its own. Only for the network
/// thread, except for Abort and SentBytes.
class WebSocket : public base::Object {
public:
    static constexpr uint16_t ProtocolError = 1002, InvalidPayload = 1007, MessageTooBig = 1009;
    static constexpr uint16_t EmptyCloseStatus = 1005; ///< returned for a Close without a status

    enum class Side { Client, Server };
    /// If the interval isn't positive, no pings are sent.
    WebSocket(base::Ref<BufferedStream> stream, Side side, base::TimeSpan keepAliveInterval);
    ~WebSocket() override;

    // Receiving and flushing throw an IOException if the connection is broken.

    /// Returns the next received part, or nullopt if ReceiveMoreAsync has to be called first. Calls Refuse if the peer
    /// violates the protocol.
    std::optional<WebSocketPart> TryReceive();
    Duskel::Async::Task<> ReceiveMoreAsync();

    // Data is sent with the next flush.

    /// Sends a part of a binary message. No other message may be sent between its parts.
    void Send(base::ByteView part, bool isLast);
    /// Must be the last message. The reason may have up to 123 bytes.
    void SendClose(uint16_t status, std::string_view reason);
    Duskel::Async::Task<> FlushAsync() { return m_stream->FlushAsync(); }
    uint64_t SentBytes() const noexcept { return m_stream->SentBytes(); }
    size_t OutgoingSize() const noexcept { return m_stream->Outgoing.size(); }

    /// Sends the status to the peer, if that is possible immediately, and throws.
    [[noreturn]] void Refuse(uint16_t status, std::string message);

    /// Ends the connection. Thread-safe.
    void Abort() noexcept { m_stream->Abort(); }

private:
    struct Callbacks;
    void Write(uint8_t opcode, bool isLast, base::ByteView payload);
    /// Flushes without waiting. Errors are reported by the receiving code.
    void BeginFlush();
    void Ping();
    void OnFrameStart(const wslay_frame_iocb& frame);
    bool IsExpected(uint8_t opcode) const;
    std::optional<WebSocketPart> OnPart(const wslay_frame_iocb& frame);
    std::optional<WebSocketPart> OnControl(uint8_t opcode);
    WebSocketPart ParseClose(base::ByteView payload);

    const base::Ref<BufferedStream> m_stream;
    const Side m_side;
    const std::unique_ptr<wslay_frame_context, void (*)(wslay_frame_context*)> m_frames;

    struct {
        std::array<uint8_t, 256> Random;
        size_t Used = sizeof Random;
    } m_masks;
    bool m_isSending = false; // a message was started but not finished

    std::optional<uint64_t> m_left;                    // how many bytes of the current frame are missing
    std::optional<WebSocketPart::Type> m_receivedType; // the type of the current message
    base::Bytes m_control, m_lastControl;              // payloads of control frames, which may interrupt a message
    base::Timer m_keepAlive;
};

}
