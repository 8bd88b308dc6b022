#pragma once

#include "base/Bytes.h"
#include "net/core/NetworkThread.h"

#include <optional>
#include <span>

namespace BX::Network::WebSockets {

/// A connection as a stream of bytes in both directions. All but Abort is for the network thread.
class ByteStream : public NetworkObject {
public:
    // Reading and writing never wait. They throw IOException when the connection is broken.

    /// How many bytes have come: 0 at the end, and none while there is nothing to read; then wait until it is readable.
    virtual std::optional<size_t> TryRead(std::span<uint8_t> into) = 0;
    /// How many bytes have gone, or none while there is no room; then wait until it is writable.
    virtual std::optional<size_t> TryWrite(base::ByteView bytes) = 0;
    /// These may end too early.
    virtual Duskel::Async::Task<> WhenReadable() = 0;
    virtual Duskel::Async::Task<> WhenWritable() = 0;

    /// Ends the connection: whoever waits finds it closed. Any thread.
    virtual void Abort() noexcept = 0;
};

/// A stream with what has come and wasn't taken yet, and with what waits to go out.
class BufferedStream : public base::Object {
public:
    explicit BufferedStream(base::Ref<ByteStream> stream) : m_stream(std::move(stream)) {}

    base::ByteView Received() const noexcept { return m_received; }
    void Take(size_t count) noexcept { m_received = m_received.subspan(count); }
    /// Once all that was received is taken. False at the end of the stream.
    Duskel::Async::Task<bool> ReceiveMoreAsync();

    /// Goes out with the next flush, behind what is there already.
    base::Bytes Outgoing;
    /// Ends when nothing waits any more. Several may call it at once.
    Duskel::Async::Task<> FlushAsync();
    /// All that has gone out. Any thread.
    uint64_t SentBytes() const noexcept { return m_sentBytes; }

    /// Any thread.
    void Abort() noexcept { m_stream->Abort(); }

private:
    std::optional<bool> TryReceive();
    bool TryFlush();
    Duskel::Async::Task<bool> WaitAndReceiveAsync();
    Duskel::Async::Task<> WaitAndFlushAsync();

    const base::Ref<ByteStream> m_stream;
    std::array<uint8_t, 16 << 10> m_buffer;
    base::ByteView m_received;
    size_t m_sent = 0; // of Outgoing
    std::atomic<uint64_t> m_sentBytes = 0;
    Duskel::Async::Task<> m_flushing;
};

}
