#include "net/udp/RudpTransportHost.h"

#include "base/Clock.h"
#include "base/Unhandled.h"
#include "net/core/NetExceptions.h"
#include "net/core/Uri.h"
#include "net/udp/DatagramRelay.h"
#include "net/udp/RudpDisconnectReason.h"

#include <enet/enet.h>
#include <enet/time.h>

namespace BX::Network::Rudp {

using base::Format;
using base::Ref;
using Duskel::Async::Task;

namespace {
/// How long a peer may take to answer when it is connecting, or was pinged after a gap.
constexpr base::TimeSpan AnswerLimit = std::chrono::seconds(3);

/// The reasons that Abort can send: its datagram only has room for a number, which is the index in this list.
constexpr std::string_view BriefReasons[] = {"", AbortedReason, "connect-canceled"};

uint32_t Milliseconds(base::TimeSpan time) {
    return static_cast<uint32_t>(time.Ticks() / base::TimeSpan::TicksPerMillisecond);
}

/// ENet's clock depends on the system's date. Corrects the clock if the user has changed the date.
uint32_t UpdateTime() {
    constexpr uint32_t tolerance = 100; // correcting it each time would occasionally move it back a little
    const uint32_t now = Milliseconds(base::Clock::Device().Elapsed());
    if (now - enet_time_get() + tolerance > 2 * tolerance) enet_time_set(now);
    return enet_time_get();
}

ENetAddress AddressOf(const IpAddress& address, uint16_t port) {
    ENetAddress result{.port = port};
    std::memcpy(&result.host, address.Bytes().data(), sizeof result.host);
    return result;
}

IpAddress HostOf(const ENetAddress& address) {
    char host[16];
    enet_address_get_host_ip(&address, host, sizeof host);
    return IpAddress::Parse(host);
}

/// Decrypts each datagram, and records when a peer was last heard from. ENet itself only records when the peer last
/// acknowledged something, which may be long ago. Returns 1 if ENet has to drop the datagram.
int OnDatagram(ENetHost* host, ENetEvent*) {
    if (!DatagramSeal::Open(*host)) return 1;
    for (ENetPeer& peer : std::span(host->peers, host->peerCount))
        if (peer.address.host == host->receivedAddress.host && peer.address.port == host->receivedAddress.port)
            *static_cast<uint32_t*>(peer.data) = enet_time_get();
    return 0;
}

ENetHost* OpenHost(const RudpConfiguration& configuration, const ENetAddress* address, size_t peers) {
    ENetHost* host = enet_host_create(address, peers, RudpTransport::ChannelCount, 0, 0); // 0: unlimited bandwidth
    if (!host) ThrowSocketError(errno);
    host->maximumPacketSize = NetMessageRaw::MaxReceivedSize;
    host->mtu = configuration.MaximumTransmissionUnit;
    for (ENetPeer& peer : std::span(host->peers, peers)) {
        peer.mtu = host->mtu;
        peer.roundTripTime = 100;            // an initial estimate, which determines when lost packets are sent again
        peer.packetThrottleDeceleration = 0; // otherwise ENet drops unreliable messages when the latency increases
    }
    return host;
}
}

std::string RudpTransportHost::UrlOf(const IpAddress& address, uint16_t port) {
    const std::string host = address.ToString();
    return Format(address.Bytes().size() == 4 ? "rudp://{0}:{1}/" : "rudp://[{0}]:{1}/", host, port);
}

RudpTransportHost::RudpTransportHost(const RudpConfiguration& configuration, const ENetAddress* address, size_t peers)
    : m_configuration(configuration), m_host(OpenHost(configuration, address, peers)), m_socket(m_host->socket),
      m_connections(peers) {
    for (size_t i = 0; i < peers; ++i) m_host->peers[i].data = &m_connections[i].LastReceiveTime;
    m_host->intercept = OnDatagram;
    // A server knows the secrets of all clients, a client only its own.
    if (configuration.Secrets) m_seal.emplace(m_host->socket, configuration.Purpose, configuration.Secrets);
    if (!configuration.Secret.empty()) m_seal.emplace(m_host->socket, configuration.Purpose, configuration.Secret);
}

RudpTransportHost::~RudpTransportHost() {
    if (m_relay) m_relay->Close();
    m_host->socket = ENET_SOCKET_NULL; // m_socket closes it
    enet_host_destroy(m_host);
}

// ---- Clients

Task<Ref<INetTransport>> RudpTransportHost::ConnectAsync(RudpConfiguration configuration, IpAddress address,
                                                         uint16_t port, base::CancellationToken token) {
    co_await NetworkThread::Enter();
    try {
        const auto host =
            Ref<RudpTransportHost>::Adopt(new RudpTransportHost(configuration, /*address*/ nullptr, /*peers*/ 1));
        co_return co_await host->ConnectAsync(address, port, std::move(token));
    } catch (const base::IOException& error) {
        throw NetworkConnectException(Format("Failed to connect to {0}. {1}.", UrlOf(address, port), error.Message()));
    }
}

/// Uses the server's address directly, unless it is IPv6 or a bad network is simulated.
ENetAddress RudpTransportHost::FindRoute(const IpAddress& address, uint16_t port) {
    if (address.Bytes().size() == 4 && m_configuration.SimulationOptions == SimulationOptions())
        return AddressOf(address, port);
    m_relay = DatagramRelay::Open(address, port, m_configuration.SimulationOptions);
    return AddressOf(IpAddress::Parse("127.0.0.1"), m_relay->Port());
}

Task<Ref<INetTransport>> RudpTransportHost::ConnectAsync(IpAddress address, uint16_t port,
                                                         base::CancellationToken token) {
    const ENetAddress route = FindRoute(address, port);
    ENetPeer& peer = *enet_host_connect(m_host, &route, RudpTransport::ChannelCount, 0);
    const Ref<RudpTransport> transport = Attach(peer, UrlOf(address, port));
    ServeAsync();
    try {
        co_await Duskel::Async::WithCancellation(transport->WhenAccepted(), token);
    } catch (const base::OperationCanceledException&) {
        CancelConnecting(peer);
        throw;
    }
    transport->Start();
    co_return transport;
}

/// Called when connecting is cancelled. If the server may already know of the attempt, it can only be notified after it
/// has answered.
void RudpTransportHost::CancelConnecting(ENetPeer& peer) {
    m_isAbortPending = peer.state == ENET_PEER_STATE_CONNECTING;
    if (!m_isAbortPending) return Abort(peer, "connect-canceled");
    const auto begin = ConnectionOf(peer).Begin;
    Detach(peer, "connect-canceled");
    ConnectionOf(peer).Begin = begin; // the time limit for connecting continues
}

// ---- Servers

Ref<RudpTransportHost> RudpTransportHost::Listen(const RudpConfiguration& configuration, Acceptor accept) {
    const Uri uri = Uri::Parse(configuration.Url);
    const ENetAddress address = AddressOf(IpAddress::Parse(uri.Host), uri.Port);
    const size_t peers = configuration.MaximumConnections + 1; // one more, to tell a client that the server is full
    auto host = Ref<RudpTransportHost>::Adopt(new RudpTransportHost(configuration, &address, peers));
    host->m_accept = std::move(accept);
    host->ServeAsync();
    return host;
}

std::string RudpTransportHost::Url() const { return UrlOf(HostOf(m_host->address), m_host->address.port); }

void RudpTransportHost::Stop() {
    NetworkThread::Instance()->Post([self = Ref(this)] {
        self->m_accept = nullptr;
        self->m_socket.Wake();
    });
}

void RudpTransportHost::OnClient(ENetPeer& peer) {
    if (m_isAbortPending) return Abort(peer, "connect-canceled"); // this is a client: its server has answered too late
    // Counts the free places. The new client's place is one of them, since it has no transport yet.
    const bool isFull = std::ranges::count(m_connections, nullptr, &Connection::Transport) <= 1;
    if (!m_accept || isFull) {
        RudpTransport::SendText(peer, m_accept ? "The server is full" : "The server has stopped");
        return enet_peer_disconnect_later(&peer, 0);
    }
    const Ref<RudpTransport> transport = Attach(peer, UrlOf(HostOf(peer.address), peer.address.port));
    transport->Accept();
    transport->Start();
    base::Unhandled::Run(base::UnhandledKind::Thread, [&] { m_accept(transport); });
}

// ---- Serving the port

Duskel::Async::FireAndForget RudpTransportHost::ServeAsync() {
    co_await NetworkThread::Enter();
    for (ENetEvent event; IsNeeded();) {
        UpdateTime();
        errno = 0;
        const int result = enet_host_service(m_host, m_isDelivering ? nullptr : &event, 0);
        if (result > 0) {
            Task<> delivery = Handle(event);
            if (!delivery.IsCompleted()) WaitForSpace(std::move(delivery));
            continue;
        }
        if (result < 0 && errno == 0) {
            // A datagram was too long, or many were dropped. Others may be waiting after them.
            co_await Duskel::Async::Yield();
            continue;
        }
        m_sentBytes += std::exchange(m_host->totalSentData, 0);
        for (const Connection& connection : m_connections)
            if (connection.Transport) connection.Transport->OnServed();
        CheckPeers(); // only after everything that has arrived was read, however late this thread is
        m_socket.WakeAfter(TimeToNextWork());
        co_await m_socket.WhenReadable();
    }
}

/// Waits until a received message is delivered. Until then, the host accepts no more messages, but still processes
/// acknowledgements.
Duskel::Async::FireAndForget RudpTransportHost::WaitForSpace(Task<> delivery) {
    m_isDelivering = true;
    co_await Duskel::Async::CompletionOf(std::move(delivery));
    m_isDelivering = false;
    m_socket.Wake();
}

bool RudpTransportHost::IsNeeded() const {
    return m_accept || std::ranges::any_of(std::span(m_host->peers, m_host->peerCount), [](const ENetPeer& peer) {
               return peer.state != ENET_PEER_STATE_DISCONNECTED;
           });
}

Task<> RudpTransportHost::Handle(const ENetEvent& event) {
    const Ref<RudpTransport> transport = ConnectionOf(*event.peer).Transport;
    if (event.type == ENET_EVENT_TYPE_RECEIVE) {
        const std::unique_ptr<ENetPacket, decltype(&enet_packet_destroy)> packet(event.packet, enet_packet_destroy);
        return transport ? transport->OnPacket(event.channelID, {packet->data, packet->dataLength}) : Task<>();
    }
    if (event.type == ENET_EVENT_TYPE_DISCONNECT)
        Detach(*event.peer, event.data < std::size(BriefReasons) ? BriefReasons[event.data] : "");
    else if (!transport)
        OnClient(*event.peer);
    return {};
}

/// Limits the delay before lost packets are sent again, since later packets wait for them. ENet would wait for as long
/// as the last answers took, which is long if one side was blocked, and would double the delay each time.
static void LimitRetryDelay(ENetPeer& peer) {
    constexpr uint32_t MaxDelay = 1000;
    ENetList& sent = peer.sentReliableCommands;
    for (ENetListIterator next = enet_list_begin(&sent); next != enet_list_end(&sent); next = enet_list_next(next)) {
        auto& command = *reinterpret_cast<ENetOutgoingCommand*>(next);
        command.roundTripTimeout = std::min(command.roundTripTimeout, MaxDelay);
        const uint32_t due = command.sentTime + command.roundTripTimeout;
        if (next == enet_list_begin(&sent) || ENET_TIME_LESS(due, peer.nextTimeout)) peer.nextTimeout = due;
    }
}

/// After this process was blocked, datagrams that were sent earlier may still arrive for this number of milliseconds.
/// They don't count as answers to a ping.
constexpr uint32_t LateArrivalPeriod = 1000;

/// If this process was blocked for long, the peers may have given up, and their last datagrams may have been lost
/// because the socket's buffer was full. Pings all of them: those that are still there answer at once.
void RudpTransportHost::PingAfterGap(uint32_t now) {
    const auto gap = static_cast<int32_t>(now - std::exchange(m_lastCheckTime, now).value_or(now));
    if (gap < static_cast<int32_t>(Milliseconds(m_configuration.ConnectionTimeout))) return;
    for (ENetPeer& peer : std::span(m_host->peers, m_host->peerCount)) {
        if (peer.state != ENET_PEER_STATE_CONNECTED) continue;
        enet_peer_ping(&peer);
        enet_peer_ping_interval(&peer, LateArrivalPeriod / 2); // the first answer may arrive too early to count
        Connection& connection = ConnectionOf(peer);
        connection.Begin = now;
        connection.LastReceiveTime = 0;
        connection.AwaitsPingAnswer = true;
    }
    enet_host_flush(m_host);
}

/// Ends connections that have been silent for too long.
void RudpTransportHost::CheckPeers() {
    const uint32_t now = UpdateTime();
    PingAfterGap(now);
    for (ENetPeer& peer : std::span(m_host->peers, m_host->peerCount))
        if (peer.state == ENET_PEER_STATE_DISCONNECTING) { // the peer has received everything, including the reason
            const uint32_t limit = Milliseconds(m_configuration.ConnectionTimeout);
            enet_peer_timeout(&peer, 0, limit, limit); // frees the peer even without the last acknowledgement
            Detach(peer, "");
        } else if (peer.state != ENET_PEER_STATE_DISCONNECTED) {
            LimitRetryDelay(peer);
            CheckSilence(peer, now);
        }
}

/// Returns the time until ENet has work to do even if no datagram arrives: sending lost packets again, or checking for
/// silence.
std::chrono::milliseconds RudpTransportHost::TimeToNextWork() const {
    constexpr int32_t minDelay = 10, maxDelay = 1000;
    const uint32_t now = enet_time_get();
    int32_t time = maxDelay;
    for (ENetPeer& peer : std::span(m_host->peers, m_host->peerCount)) {
        if (peer.state == ENET_PEER_STATE_DISCONNECTED) continue;
        if (peer.state != ENET_PEER_STATE_CONNECTED) return std::chrono::milliseconds(minDelay);
        const uint32_t lastReceived = m_connections[&peer - m_host->peers].LastReceiveTime;
        const uint32_t answered = peer.lastReceiveTime ? peer.lastReceiveTime : now;
        const bool isWaiting = !enet_list_empty(&peer.sentReliableCommands);
        for (const uint32_t due :
             {(lastReceived ? lastReceived : now) + Milliseconds(m_configuration.ConnectionTimeout),
              isWaiting ? peer.nextTimeout : answered + peer.pingInterval})
            time = std::min(time, static_cast<int32_t>(due - now));
    }
    return std::chrono::milliseconds(std::max(time, minDelay));
}

void RudpTransportHost::CheckSilence(ENetPeer& peer, uint32_t now) {
    Connection& connection = ConnectionOf(peer);
    if (!connection.Begin) connection.Begin = now;
    const bool isClientConnecting = peer.state == ENET_PEER_STATE_ACKNOWLEDGING_CONNECT;
    // The repeated requests of a connecting client don't extend its time limit.
    const uint32_t lastReceived =
        connection.LastReceiveTime && !isClientConnecting ? connection.LastReceiveTime : *connection.Begin;
    const auto silence = static_cast<int32_t>(now - lastReceived); // slightly negative after the clock was corrected
    if (connection.AwaitsPingAnswer &&
        static_cast<int32_t>(lastReceived - *connection.Begin) >= static_cast<int32_t>(LateArrivalPeriod)) {
        connection.AwaitsPingAnswer = false;
        enet_peer_ping_interval(&peer, Milliseconds(m_configuration.KeepAliveInterval));
    }
    const base::TimeSpan limit =
        isClientConnecting || connection.AwaitsPingAnswer ? AnswerLimit : m_configuration.ConnectionTimeout;
    if (silence >= static_cast<int32_t>(Milliseconds(limit))) Abort(peer, "Connection timed out");
}

RudpTransportHost::Connection& RudpTransportHost::ConnectionOf(const ENetPeer& peer) {
    return m_connections[&peer - m_host->peers];
}

Ref<RudpTransport> RudpTransportHost::Attach(ENetPeer& peer, std::string url) {
    constexpr uint32_t noTimeout = 3'600'000; // CheckSilence is more precise
    enet_peer_timeout(&peer, 0, noTimeout, noTimeout);
    enet_peer_ping_interval(&peer, Milliseconds(m_configuration.KeepAliveInterval));
    auto transport = base::Make<RudpTransport>(Ref(this), peer, std::move(url), m_configuration.ConnectionTimeout);
    ConnectionOf(peer) = {transport, UpdateTime()};
    return transport;
}

void RudpTransportHost::Detach(const ENetPeer& peer, std::string_view reason) {
    const Connection connection = std::exchange(ConnectionOf(peer), {});
    if (connection.Transport) connection.Transport->OnDisconnected(reason);
}

void RudpTransportHost::Abort(ENetPeer& peer, std::string_view reason) {
    UpdateTime();
    const auto* brief = std::ranges::find(BriefReasons, reason);
    enet_peer_disconnect_now(&peer, brief == std::end(BriefReasons) ? 0 : brief - BriefReasons);
    Detach(peer, reason);
    m_socket.Wake(); // this may have been the last connection
}

void RudpTransportHost::Flush() {
    UpdateTime();
    enet_host_flush(m_host);
    m_socket.WakeAfter(TimeToNextWork());
}

}
