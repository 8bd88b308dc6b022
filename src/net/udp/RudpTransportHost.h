#pragma once

#include "net/core/Socket.h"
#include "net/udp/RudpConfiguration.h"
#include "net/udp/RudpTransport.h"

struct _ENetAddress;
struct _ENetEvent;
struct _ENetHost;

namespace BX::Network::Rudp {

class DatagramRelay;

/// A UDP port and its connections. It runs as long as it listens or has connections. Only for the network thread.
class RudpTransportHost final : public NetworkObject {
public:
    /// Opens a port for a single connection to a server. Fails with NetworkConnectException, or if it is cancelled.
    /// Thread-safe.
    static Duskel::Async::Task<base::Ref<INetTransport>>
    ConnectAsync(RudpConfiguration configuration, IpAddress address, uint16_t port, base::CancellationToken token);

    /// Called on the network thread with each transport that a client opens.
    using Acceptor = std::function<void(base::Ref<INetTransport>)>;
    /// Listens at the address in the configuration; port 0 is any free one. This and the next two functions are
    /// thread-safe.
    static base::Ref<RudpTransportHost> Listen(const RudpConfiguration& configuration, Acceptor accept);
    /// Accepts no new clients. Existing connections stay open.
    void Stop();
    std::string Url() const;

    /// "rudp://127.0.0.1:40123/"
    static std::string UrlOf(const IpAddress& address, uint16_t port);

    // ---- For the transports

    /// Sends waiting packets.
    void Flush();
    /// Thread-safe.
    uint64_t SentBytes() const noexcept { return m_sentBytes; }
    /// Ends a connection immediately. The other side only gets the reason if it is one of BriefReasons.
    void Abort(_ENetPeer& peer, std::string_view reason);

private:
    struct Connection {
        base::Ref<RudpTransport> Transport; ///< null if the peer isn't accepted yet, or no longer connected
        std::optional<uint32_t> Begin;      ///< when this side began to wait for datagrams, on ENet's clock
        uint32_t LastReceiveTime = 0;       ///< when the last datagram arrived; 0 if none has arrived since Begin
        bool AwaitsPingAnswer = false;      ///< pinged after this process was blocked; no answer yet
    };

    /// Without an address, the port is only for connecting to others.
    RudpTransportHost(const RudpConfiguration& configuration, const _ENetAddress* address, size_t peers);
    ~RudpTransportHost() override;

    Duskel::Async::Task<base::Ref<INetTransport>> ConnectAsync(IpAddress address, uint16_t port,
                                                               base::CancellationToken token);
    void CancelConnecting(_ENetPeer& peer);
    _ENetAddress FindRoute(const IpAddress& address, uint16_t port);
    Duskel::Async::FireAndForget ServeAsync();
    bool IsNeeded() const;
    Duskel::Async::Task<> Handle(const _ENetEvent& event);
    Duskel::Async::FireAndForget WaitForSpace(Duskel::Async::Task<> delivery);
    void PingAfterGap(uint32_t now);
    void CheckSilence(_ENetPeer& peer, uint32_t now);
    void CheckPeers();
    std::chrono::milliseconds TimeToNextWork() const;

    void OnClient(_ENetPeer& peer);
    Connection& ConnectionOf(const _ENetPeer& peer);
    base::Ref<RudpTransport> Attach(_ENetPeer& peer, std::string url);
    void Detach(const _ENetPeer& peer, std::string_view reason);

    const RudpConfiguration m_configuration;
    _ENetHost* const m_host;
    Socket m_socket;
    std::optional<DatagramSeal> m_seal;
    std::vector<Connection> m_connections;   // by peer index
    std::optional<uint32_t> m_lastCheckTime; // when this process last checked the peers
    Acceptor m_accept;
    bool m_isDelivering = false;
    bool m_isAbortPending = false;    // connecting was cancelled; the server is notified when it answers
    base::Ref<DatagramRelay> m_relay; // null if the server is reached directly
    std::atomic<uint64_t> m_sentBytes = 0;
};

}
