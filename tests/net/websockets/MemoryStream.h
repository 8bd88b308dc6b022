#pragma once

#include "net/websockets/ByteStream.h"

namespace BX::Network::WebSockets {

/// A connection whose incoming data is already complete. It arrives in pieces, and no operation blocks.
class MemoryStream : public ByteStream {
public:
    explicit MemoryStream(base::ByteView incoming, size_t pieceSize = SIZE_MAX)
        : m_incoming(base::ToBytes(incoming)), m_pieceSize(pieceSize) {}

    base::Bytes Sent;

    std::optional<size_t> TryRead(std::span<uint8_t> into) override {
        const auto rest = base::ByteView(m_incoming).subspan(m_readSize);
        const size_t size = std::min({rest.size(), into.size(), m_pieceSize});
        std::ranges::copy(rest.first(size), into.begin());
        m_readSize += size;
        return size;
    }
    std::optional<size_t> TryWrite(base::ByteView bytes) override {
        Sent.insert(Sent.end(), bytes.begin(), bytes.end());
        return bytes.size();
    }
    Duskel::Async::Task<> WhenReadable() override { return {}; }
    Duskel::Async::Task<> WhenWritable() override { return {}; }
    void Abort() noexcept override {}

private:
    void OnUnreferenced() const noexcept override { delete this; }
    const base::Bytes m_incoming;
    const size_t m_pieceSize;
    size_t m_readSize = 0;
};

}
