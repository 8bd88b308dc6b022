#pragma once

#include "net/core/Socket.h"
#include "net/udp/RudpConfiguration.h"
#include "net/udp/RudpTransport.h"

struct _ENetAddress;
struct _ENetEvent;
struct _ENetHost;

namespace BX::Network::Rudp {

class DatagramRelay;

/// A UDP port, and the connections that go through it. It serves them until the last one has ended, and as long as it
/// listens. For the network thread.
class RudpTransportHost final : public NetworkObject {
public:
    /// Opens a port for one connection to a server. Fails with NetworkConnectException, or is cancelled.
    static Duskel::Async::Task<base::Ref<INetTransport>>
    ConnectAsync(RudpConfiguration configuration, IpAddress address, uint16_t port, base::CancellationToken token);

    /// Gets the transports that clients open. On the network thread.
    using Acceptor = std::function<void(base::Ref<INetTransport>)>;
    /// Listens at the address in the configuration; port 0 is any free one. Any thread, like the next two.
    static base::Ref<RudpTransportHost> Listen(const RudpConfiguration& configuration, Acceptor accept);
    /// Lets nobody in any more. Those who are in stay.
    void Stop();
    std::string Url() const;

    /// "rudp://127.0.0.1:40123/"
    static std::string UrlOf(const IpAddress& address, uint16_t port);

    // ---- For its transports

    /// Sends what waits.
    void Flush();
    /// Any thread.
    uint64_t SentBytes() const noexcept { return m_sentBytes; }
    /// Ends a connection at once. The other end learns the reason if it can be told now.
    void Abort(_ENetPeer& peer, std::string_view reason);

private:
    struct Connection {
        base::Ref<RudpTransport> Transport; ///< none for a peer that has none yet, or no longer
        std::optional<uint32_t> Begin;      ///< in the time of the library; none until somebody looks after the peer
        uint32_t Heard = 0;                 ///< when the last datagram came
        bool IsAsked = false;               ///< whether it is still there, and hasn't answered yet
    };

    /// Without an address it is a port for connecting to others.
    RudpTransportHost(const RudpConfiguration& configuration, const _ENetAddress* address, size_t peers);
    ~RudpTransportHost() override;

    Duskel::Async::Task<base::Ref<INetTransport>> ConnectAsync(IpAddress address, uint16_t port,
                                                               base::CancellationToken token);
    void Leave(_ENetPeer& peer);
    _ENetAddress FindWay(const IpAddress& address, uint16_t port);
    Duskel::Async::FireAndForget ServeAsync();
    bool IsNeeded() const;
    Duskel::Async::Task<> Handle(const _ENetEvent& event);
    Duskel::Async::FireAndForget WaitForRoom(Duskel::Async::Task<> delivery);
    void AskAfterGap(uint32_t now);
    void CheckSilence(_ENetPeer& peer, uint32_t now);
    void LookAfterPeers();
    std::chrono::milliseconds TimeToNextWork() const;

    void OnClient(_ENetPeer& peer);
    Connection& ConnectionOf(const _ENetPeer& peer);
    base::Ref<RudpTransport> Attach(_ENetPeer& peer, std::string url);
    void Detach(const _ENetPeer& peer, std::string_view reason);

    const RudpConfiguration m_configuration;
    _ENetHost* const m_host;
    Socket m_socket;
    std::optional<DatagramSeal> m_seal;
    std::vector<Connection> m_connections; // by the numbers of the peers
    std::optional<uint32_t> m_lookedAfter; // when this program last had time for them
    Acceptor m_accept;
    bool m_isDelivering = false;
    bool m_isLeaving = false;         // a client that was cancelled before it was in
    base::Ref<DatagramRelay> m_relay; // on the way to some servers
    std::atomic<uint64_t> m_sentBytes = 0;
};

}
