#include "net/websockets/TcpStream.h"

#include "base/Errors.h"
#include "net/core/HostLookup.h"

#include <netinet/in.h>
#include <netinet/tcp.h>

namespace BX::Network::WebSockets {

using Duskel::Async::Task;

TcpStream::TcpStream(int socket) : m_socket(socket) {
    const int noDelay = 1; // sends small messages without waiting for previous acknowledgements
    setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &noDelay, sizeof noDelay);
    // In milliseconds: ends a connection whose peer confirms nothing. The system's default is a quarter of an hour.
    const int timeout = 30'000;
    setsockopt(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, &timeout, sizeof timeout);
}

Task<base::Ref<TcpStream>> TcpStream::ConnectAsync(std::string host, uint16_t port, base::CancellationToken token) {
    co_await NetworkThread::Enter();
    std::exception_ptr failure;
    for (const IpAddress& address : co_await LookUpHostAsync(std::move(host), token)) {
        try {
            co_return co_await OpenAsync(address, port, token);
        } catch (const base::IOException&) { // tries the next address
            failure = std::current_exception();
        }
    }
    std::rethrow_exception(failure);
}

Task<base::Ref<TcpStream>> TcpStream::OpenAsync(IpAddress address, uint16_t port, base::CancellationToken token) {
    const auto stream = base::Make<TcpStream>(Socket::OpenTcp(address));
    const auto cancellation = token.Register([stream] { stream->Abort(); });
    stream->m_socket.Connect(address, port);
    co_await stream->m_socket.WhenWritable();
    token.ThrowIfCancellationRequested();
    stream->m_socket.CheckConnected();
    co_return stream;
}

}
