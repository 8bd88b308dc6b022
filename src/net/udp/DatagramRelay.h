#pragma once

#include "base/Timer.h"
#include "net/core/NetworkThread.h"
#include "net/core/Socket.h"
#include "net/udp/RudpConfiguration.h"

#include <queue>
#include <random>

namespace BX::Network::Rudp {

/// Forwards datagrams between a client and its server: for IPv6 addresses, which ENet doesn't support, and to simulate
/// a bad network. Only for the network thread.
class DatagramRelay final : public NetworkObject {
public:
    /// Throws IOException if the address is unreachable.
    static base::Ref<DatagramRelay> Open(const IpAddress& server, uint16_t port, const SimulationOptions& options);
    /// The port for the client, on 127.0.0.1.
    uint16_t Port() const noexcept { return m_port; }
    void Close();

private:
    struct Datagram {
        base::TimeSpan Due;
        uint64_t Number;
        Socket* To;
        std::string Content;
        bool operator>(const Datagram& other) const noexcept {
            return std::tie(Due, Number) > std::tie(other.Due, other.Number);
        }
    };

    DatagramRelay(const IpAddress& server, uint16_t port, const SimulationOptions& options);
    enum class Direction : uint8_t { ToServer, ToClient };
    Duskel::Async::FireAndForget ForwardAsync(Direction direction);
    bool TryForward(Socket& from, Socket& to);
    void Delay(std::string_view content, Socket& to);
    void SendDue();
    /// Returns true with this probability.
    bool Happens(float chance) { return chance > 0 && m_dice(m_random) < chance; }

    const SimulationOptions m_options;
    Socket m_client, m_server;
    uint16_t m_port = 0;
    bool m_knowsClient = false;
    bool m_isClosed = false;

    std::mt19937 m_random{1};
    std::uniform_real_distribution<float> m_dice;
    std::priority_queue<Datagram, std::vector<Datagram>, std::greater<>> m_delayedDatagrams;
    uint64_t m_lastNumber = 0;
    base::Timer m_timer;
};

}
