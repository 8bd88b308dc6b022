#pragma once

#include "base/Timer.h"
#include "net/websockets/ByteStream.h"

struct wslay_frame_context;
struct wslay_frame_iocb; // a frame, or as much of it as has come

namespace BX::Network::WebSockets {

/// A part of a message, or the end of the connection.
struct WebSocketPart {
    enum class Type { Text, Binary, Close };
    Type MessageType{};
    bool IsLast = true;       ///< of its message
    base::ByteView Bytes;     ///< good until the next call; the reason of a Close
    uint16_t CloseStatus = 0; ///< of a Close
};

/// A WebSocket connection behind its handshake, on either side. It answers pings, and sends some itself. All but Abort
/// is for the network thread.
class WebSocket : public base::Object {
public:
    static constexpr uint16_t ProtocolError = 1002, InvalidPayload = 1007, MessageTooBig = 1009;
    static constexpr uint16_t EmptyCloseStatus = 1005; ///< stands for a Close without a status

    enum class Side { Client, Server };
    /// Without a positive interval there are no pings.
    WebSocket(base::Ref<BufferedStream> stream, Side side, base::TimeSpan keepAliveInterval);
    ~WebSocket() override;

    // Each of these throws an IOException when the connection is broken.

    /// The next part of what was received, or none; then receive more. It refuses a peer that breaks the protocol.
    std::optional<WebSocketPart> TryReceive();
    Duskel::Async::Task<> ReceiveMoreAsync();

    // What is to be sent goes out with the next flush.

    /// A part of a binary message. No other message may come between its parts.
    void Send(base::ByteView part, bool isLast);
    /// Nothing may follow it. The reason has at most 123 bytes.
    void SendClose(uint16_t status, std::string_view reason);
    Duskel::Async::Task<> FlushAsync() { return m_stream->FlushAsync(); }
    uint64_t SentBytes() const noexcept { return m_stream->SentBytes(); }
    size_t OutgoingSize() const noexcept { return m_stream->Outgoing.size(); }

    /// Tells the peer what it did wrong, if that is possible at once, and throws.
    [[noreturn]] void Refuse(uint16_t status, std::string message);

    /// Ends the connection. Any thread.
    void Abort() noexcept { m_stream->Abort(); }

private:
    struct Callbacks;
    void Write(uint8_t opcode, bool isLast, base::ByteView payload);
    void FlushUnwatched();
    void Ping();
    void OnFrame(const wslay_frame_iocb& frame);
    bool IsExpected(uint8_t opcode) const;
    std::optional<WebSocketPart> OnPart(const wslay_frame_iocb& frame);
    std::optional<WebSocketPart> OnControl(uint8_t opcode);
    WebSocketPart CloseOf(base::ByteView payload);

    const base::Ref<BufferedStream> m_stream;
    const Side m_side;
    const std::unique_ptr<wslay_frame_context, void (*)(wslay_frame_context*)> m_frames;

    struct {
        std::array<uint8_t, 256> Random;
        size_t Used = sizeof Random;
    } m_masks;
    bool m_isSending = false; // a message has begun

    std::optional<uint64_t> m_left;                    // to come of the frame that has begun
    std::optional<WebSocketPart::Type> m_receivedType; // of the message that has begun
    base::Bytes m_control, m_lastControl;              // payloads of frames between the parts of messages
    base::Timer m_keepAlive;
};

}
