#pragma once

#include "net/core/Socket.h"
#include "net/websockets/ByteStream.h"

namespace BX::Network::WebSockets {

class TcpStream : public ByteStream {
public:
    /// Tries the addresses of the host one after the other. If all fail, fails with the IOException of the last one.
    static Duskel::Async::Task<base::Ref<TcpStream>> ConnectAsync(std::string host, uint16_t port,
                                                                  base::CancellationToken token);
    /// Takes over an open connection.
    explicit TcpStream(int socket);

    int Handle() const noexcept { return m_socket.Handle(); }
    std::optional<size_t> TryRead(std::span<uint8_t> buffer) override { return m_socket.TryRead(buffer); }
    std::optional<size_t> TryWrite(base::ByteView bytes) override { return m_socket.TryWrite(bytes); }
    Duskel::Async::Task<> WhenReadable() override { return m_socket.WhenReadable(); }
    Duskel::Async::Task<> WhenWritable() override { return m_socket.WhenWritable(); }
    void Abort() noexcept override { m_socket.Abort(); }

private:
    static Duskel::Async::Task<base::Ref<TcpStream>> OpenAsync(IpAddress address, uint16_t port,
                                                               base::CancellationToken token);

    Socket m_socket;
};

}
