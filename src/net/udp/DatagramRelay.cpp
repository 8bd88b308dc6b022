/*
 * Runs two read loops, one per direction, between a loopback socket for the client and a connected
 * socket for the server. What a loop reads goes through TryForward, which may drop or double it,
 * and then Delay, which sends it at once or queues it by due time. Both directions share the
 * queue, the random generator and the timer without a lock, so they have to stay on the network
 * thread. Close only sets a flag and wakes the loops, which then end by themselves.
 */
#include "net/udp/DatagramRelay.h"

#include "base/Clock.h"
#include "base/Errors.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace BX::Network::Rudp {

namespace {
int OpenUdp(int family) {
    const int handle = socket(family, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (handle < 0) ThrowSocketError(errno);
    return handle;
}
}

// The loops start after Adopt, so a Ref already owns the fully constructed relay when they first
// use it.
base::Ref<DatagramRelay> DatagramRelay::Open(const IpAddress& server, uint16_t port, const SimulationOptions& options) {
    const auto relay = base::Ref<DatagramRelay>::Adopt(new DatagramRelay(server, port, options));
    relay->ForwardAsync(Direction::ToServer);
    relay->ForwardAsync(Direction::ToClient);
    return relay;
}

DatagramRelay::DatagramRelay(const IpAddress& server, uint16_t port, const SimulationOptions& options)
    : m_options(options), m_client(OpenUdp(AF_INET)),
      m_server(OpenUdp(server.Bytes().size() == 4 ? AF_INET : AF_INET6)), m_timer([self = base::Weak(this)] {
          // The queue has no lock, so the timer only posts to the network thread. The weak
          // reference keeps a pending timer from prolonging the relay's life.
          NetworkThread::Instance()->Post([self] {
              if (const auto relay = self.Lock()) relay->SendDue();
          });
      }) {
    m_server.Connect(server, port);
    // Port 0 lets the system choose a free port, which getsockname then writes into the same
    // structure.
    sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    socklen_t size = sizeof address;
    if (bind(m_client.Handle(), reinterpret_cast<const sockaddr*>(&address), size) != 0 ||
        getsockname(m_client.Handle(), reinterpret_cast<sockaddr*>(&address), &size) != 0)
        ThrowSocketError(errno);
    m_port = ntohs(address.sin_port);
}

void DatagramRelay::Close() {
    m_isClosed = true;
    m_client.Wake();
    m_server.Wake();
}

Duskel::Async::FireAndForget DatagramRelay::ForwardAsync(Direction direction) {
    co_await NetworkThread::Enter();
    Socket &from = direction == Direction::ToServer ? m_client : m_server,
           &to = direction == Direction::ToServer ? m_server : m_client;
    for (;; co_await from.WhenReadable()) {
        while (TryForward(from, to)) continue;
        if (m_isClosed) break; // the client's last datagrams were forwarded too
    }
}

/// Returns false if there is nothing to read. If a datagram can't be forwarded, it is lost, as in any network.
bool DatagramRelay::TryForward(Socket& from, Socket& to) {
    char content[4096];
    sockaddr_in sender{};
    socklen_t size = sizeof sender;
    const bool isFirst = &from == &m_client && !m_knowsClient;
    const ssize_t count = recvfrom(from.Handle(), content, sizeof content, 0,
                                   isFirst ? reinterpret_cast<sockaddr*>(&sender) : nullptr, isFirst ? &size : nullptr);
    // Other errors mean that the server or the client has refused an earlier datagram, which is lost.
    if (count < 0) return errno != EAGAIN;
    // Once connected, the socket receives only from this client, and `send` needs no address. If
    // connecting fails, the next datagram is treated as the first.
    if (isFirst) m_knowsClient = connect(m_client.Handle(), reinterpret_cast<const sockaddr*>(&sender), size) == 0;
    if (Happens(m_options.Loss)) return true;
    Delay({content, size_t(count)}, to);
    // The copy draws its own random latency, so the two can arrive at different times.
    if (Happens(m_options.DuplicatesChance)) Delay({content, size_t(count)}, to);
    return true;
}

void DatagramRelay::Delay(std::string_view content, Socket& to) {
    // With a RandomLatency of 100 ms and a draw of 0.25, this adds 25 ms; a minimum of 50 ms then
    // gives 75 ms.
    const auto extraTicks =
        static_cast<int64_t>(static_cast<float>(m_options.RandomLatency.Ticks()) * m_dice(m_random));
    const base::TimeSpan latency = m_options.MinimumLatency + base::TimeSpan(extraTicks);
    if (latency == base::TimeSpan::Zero) {
        send(to.Handle(), content.data(), content.size(), 0);
        return;
    }
    // The number breaks ties, so datagrams with equal due times leave in the order of their
    // arrival.
    m_delayedDatagrams.push({base::Clock::Device().Elapsed() + latency, ++m_lastNumber, &to, std::string(content)});
    SendDue();
}

void DatagramRelay::SendDue() {
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    for (; !m_delayedDatagrams.empty() && m_delayedDatagrams.top().Due <= now; m_delayedDatagrams.pop())
        send(m_delayedDatagrams.top().To->Handle(), m_delayedDatagrams.top().Content.data(),
             m_delayedDatagrams.top().Content.size(), 0);
    // One timer serves the whole queue. If datagrams are due at 30 and 75 ms and it is now 40, the
    // first is sent and the timer runs for 35 ms.
    if (!m_delayedDatagrams.empty()) m_timer.Start(m_delayedDatagrams.top().Due - now);
}

}
