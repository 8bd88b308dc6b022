#include "net/websockets/TcpStream.h"

#include "base/Errors.h"
#include "net/core/HostLookup.h"

#include <netinet/in.h>
#include <netinet/tcp.h>

namespace BX::Network::WebSockets {

using Duskel::Async::Task;

TcpStream::TcpStream(int socket) : m_socket(socket) {
    const int atOnce = 1; // a small message doesn't wait until the peer has confirmed the one before
    setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &atOnce, sizeof atOnce);
    const int patience = 30'000; // with a peer that confirms nothing; the system's own is a quarter of an hour
    setsockopt(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, &patience, sizeof patience);
}

Task<base::Ref<TcpStream>> TcpStream::ConnectAsync(std::string host, uint16_t port, base::CancellationToken token) {
    co_await NetworkThread::Enter();
    const std::vector<IpAddress> addresses = co_await LookUpHostAsync(std::move(host), token);
    for (size_t i = 0;; ++i) {
        const auto stream = base::Ref<TcpStream>::Adopt(new TcpStream(Socket::OpenTcp(addresses[i])));
        const Task<> connected = stream->OpenAsync(addresses[i], port, token);
        co_await Duskel::Async::Ended(connected);
        if (i + 1 == addresses.size() || token.IsCancellationRequested()) connected.GetResult();
        if (connected.GetStatus() == Duskel::Async::TaskCompletionCase::Succeeded) co_return stream;
    }
}

Task<> TcpStream::OpenAsync(IpAddress address, uint16_t port, base::CancellationToken token) {
    const auto cancellation = token.Register([this] { Abort(); });
    m_socket.Connect(address, port);
    co_await m_socket.WhenWritable();
    token.ThrowIfCancellationRequested();
    m_socket.CheckConnected();
}

}
