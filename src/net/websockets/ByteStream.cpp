#include "net/websockets/ByteStream.h"

namespace BX::Network::WebSockets {

using Duskel::Async::Task;

std::optional<bool> BufferedStream::TryReceive() {
    const std::optional<size_t> count = m_stream->TryRead(m_buffer);
    if (!count) return std::nullopt;
    m_received = base::ByteView(m_buffer).first(*count);
    return *count > 0;
}

Task<bool> BufferedStream::ReceiveMoreAsync() {
    if (const std::optional<bool> received = TryReceive()) return *received;
    return WaitAndReceiveAsync();
}

Task<bool> BufferedStream::WaitAndReceiveAsync() {
    for (;;) {
        co_await m_stream->WhenReadable();
        if (const std::optional<bool> received = TryReceive()) co_return *received;
    }
}

bool BufferedStream::TryFlush() {
    while (m_flushedSize < Outgoing.size()) {
        const std::optional<size_t> count = m_stream->TryWrite(base::ByteView(Outgoing).subspan(m_flushedSize));
        if (!count) return false;
        m_flushedSize += *count;
        m_sentBytes += *count;
    }
    constexpr size_t UsualCapacity = 64 << 10; // larger buffers are freed, since clients may stay connected for hours
    if (Outgoing.capacity() > UsualCapacity) Outgoing = base::Bytes();
    Outgoing.clear();
    m_flushedSize = 0;
    return true;
}

Task<> BufferedStream::FlushAsync() {
    if (m_flushTask.IsCompleted()) {
        if (TryFlush()) return {};
        m_flushTask = WaitAndFlushAsync();
    }
    return m_flushTask;
}

Task<> BufferedStream::WaitAndFlushAsync() {
    do co_await m_stream->WhenWritable();
    while (!TryFlush());
}

}
