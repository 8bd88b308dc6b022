#pragma once

#include "base/Bytes.h"
#include "net/core/NetworkThread.h"

#include <optional>
#include <span>

namespace BX::Network::WebSockets {

/// A connection as a stream of bytes in both directions. Only for the network thread, except for Abort.
class ByteStream : public NetworkObject {
public:
    // Reading and writing never block. They throw IOException if the connection is broken.

    /// Returns the number of bytes read, or 0 at the end of the stream. If nothing has arrived yet, returns nullopt:
    /// await WhenReadable, and try again.
    virtual std::optional<size_t> TryRead(std::span<uint8_t> buffer) = 0;
    /// Returns the number of bytes written. If the buffer is full, returns nullopt: await WhenWritable, and try again.
    virtual std::optional<size_t> TryWrite(base::ByteView bytes) = 0;
    /// These may complete too early.
    virtual Duskel::Async::Task<> WhenReadable() = 0;
    virtual Duskel::Async::Task<> WhenWritable() = 0;

    /// Ends the connection and all waits. Thread-safe.
    virtual void Abort() noexcept = 0;
};

/// A stream with buffers for received data that wasn't used yet, and for data that still has to be sent.
class BufferedStream : public base::Object {
public:
    explicit BufferedStream(base::Ref<ByteStream> stream) : m_stream(std::move(stream)) {}

    base::ByteView Received() const noexcept { return m_received; }
    void Consume(size_t count) noexcept { m_received = m_received.subspan(count); }
    /// Call this when all received data is used. Returns false at the end of the stream.
    Duskel::Async::Task<bool> ReceiveMoreAsync();

    /// The data to send with the next flush. Add new data at the end.
    base::Bytes Outgoing;
    /// Completes when everything is sent. May be called several times at once.
    Duskel::Async::Task<> FlushAsync();
    /// The total number of sent bytes. Thread-safe.
    uint64_t SentBytes() const noexcept { return m_sentBytes; }

    /// Thread-safe.
    void Abort() noexcept { m_stream->Abort(); }

private:
    std::optional<bool> TryReceive();
    bool TryFlush();
    Duskel::Async::Task<bool> WaitAndReceiveAsync();
    Duskel::Async::Task<> WaitAndFlushAsync();

    const base::Ref<ByteStream> m_stream;
    std::array<uint8_t, 16 << 10> m_buffer;
    base::ByteView m_received;
    size_t m_flushedSize = 0; // the part of Outgoing that was sent
    std::atomic<uint64_t> m_sentBytes = 0;
    Duskel::Async::Task<> m_flushTask;
};

}
