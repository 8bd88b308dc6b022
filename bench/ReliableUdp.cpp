/*
 * Compares our reliable UDP client with a plain ENet client, both talking to the same kind of ENet
 * server in this process. Server runs on its own thread, greets a new client and sends back every
 * n-th message. The clients are passed to the same measuring functions, together with the CPU
 * clock of the server thread. A server is declared before its client, so that it still runs while
 * the client is destroyed.
 */
#include "Exchange.h"
#include "net/udp/RudpClient.h"

#include <enet/enet.h>
#include <pthread.h>

namespace {

using namespace BX::Network;
constexpr uint8_t OrderedChannel = 65; // the first one for ReliableOrdered, see RudpTransport.cpp

/// Serves one client, and returns only every n-th message.
class Server {
public:
    explicit Server(int every) : m_every(every) {
        // The thread starts in the body of the constructor, when all members that Serve uses are
        // initialised.
        m_thread = std::thread([this] {
            while (!m_isEnding) Serve();
        });
        pthread_getcpuclockid(m_thread.native_handle(), &CpuClock);
    }
    ~Server() {
        // The order matters: the thread must have ended before the host is destroyed, since Serve
        // uses it. Serve waits at most 10 ms for an event, so the thread soon sees the flag.
        m_isEnding = true;
        m_thread.join();
        enet_host_destroy(m_host);
    }
    uint16_t Port() const { return m_host->address.port; }
    clockid_t CpuClock{}; ///< of the server thread

private:
    static ENetHost* Open() {
        // The port stays 0, so the system chooses a free one. ENet stores it in the host's
        // address, where Port reads it.
        ENetAddress address{};
        enet_address_set_host_ip(&address, "127.0.0.1");
        return enet_host_create(&address, 1, 0, 0, 0);
    }
    void Serve() {
        ENetEvent event;
        if (enet_host_service(m_host, &event, 10) <= 0) return;
        if (event.type == ENET_EVENT_TYPE_CONNECT) // our client waits for this greeting
            enet_peer_send(event.peer, 0, enet_packet_create("bx.network", 10, ENET_PACKET_FLAG_RELIABLE));
        if (event.type != ENET_EVENT_TYPE_RECEIVE) return;
        // A packet that was sent successfully belongs to ENet. All others must be destroyed here:
        // those that aren't returned, and those whose sending failed. With m_every = 30, messages
        // 1 to 29 are destroyed and the 30th goes back on its own channel.
        if (++m_count % m_every != 0 || enet_peer_send(event.peer, event.channelID, event.packet) != 0)
            enet_packet_destroy(event.packet);
    }

    const int m_every;
    int m_count = 0;
    ENetHost* const m_host = Open();
    std::atomic<bool> m_isEnding = false;
    std::thread m_thread;
};

class EnetClient {
public:
    explicit EnetClient(uint16_t port) {
        ENetAddress address{.port = port};
        enet_address_set_host_ip(&address, "127.0.0.1");
        // Channels are counted from 0, so using channel 65 takes 66 of them.
        m_peer = enet_host_connect(m_host, &address, OrderedChannel + 1, 0);
        Receive(); // the greeting
    }
    ~EnetClient() {
        enet_peer_disconnect_now(m_peer, 0);
        enet_host_destroy(m_host);
    }
    // The count must bring the server to a multiple of its m_every, or no answer comes and Receive
    // keeps waiting. With 30 for both, the answer to the 30th message ends the exchange.
    void Exchange(int count) {
        std::array<uint8_t, LoadSize> message{};
        for (; count > 0; --count)
            enet_peer_send(m_peer, OrderedChannel,
                           enet_packet_create(message.data(), message.size(), ENET_PACKET_FLAG_RELIABLE));
        Receive();
    }
    void Frame() {
        std::array<uint8_t, LoadSize> message{};
        enet_peer_send(m_peer, OrderedChannel,
                       enet_packet_create(message.data(), message.size(), ENET_PACKET_FLAG_RELIABLE));
        // With a timeout of 0, this sends the queued message and takes the answers that have
        // already arrived, without waiting for the others.
        for (ENetEvent event; enet_host_service(m_host, &event, 0) > 0;) enet_packet_destroy(event.packet);
    }

private:
    void Receive() {
        ENetEvent event;
        // Repeats after a timeout, and also skips the event of the connection itself, which comes
        // before the greeting.
        do enet_host_service(m_host, &event, 1000);
        while (event.type != ENET_EVENT_TYPE_RECEIVE);
        enet_packet_destroy(event.packet);
    }
    ENetHost* const m_host = enet_host_create(nullptr, 1, 0, 0, 0);
    ENetPeer* m_peer;
};

template <Measure What> void MeasureOurs(benchmark::State& state) {
    const Server server(static_cast<int>(state.range(0)));
    ConnectionClient client(
        Rudp::CreateRudpClientConnection({.Url = "rudp://127.0.0.1:" + std::to_string(server.Port())}));
    MeasureExchange<What>(state, client, server.CpuClock);
}
template <Measure What> void MeasureEnet(benchmark::State& state) {
    const Server server(static_cast<int>(state.range(0)));
    EnetClient client(server.Port());
    MeasureExchange<What>(state, client, server.CpuClock);
}

void ReliableUdpBattleSecond(benchmark::State& state) {
    // Returns each message, unlike the servers above, which follow the benchmark's argument.
    const Server server(1);
    ConnectionClient client(
        Rudp::CreateRudpClientConnection({.Url = "rudp://127.0.0.1:" + std::to_string(server.Port())}));
    MeasureBattleSecond(state, client, server.CpuClock);
}
void ReliableUdpBattleSecond_vs_ENet(benchmark::State& state) {
    const Server server(1);
    EnetClient client(server.Port());
    MeasureBattleSecond(state, client, server.CpuClock);
}
BENCHMARK(ReliableUdpBattleSecond)->Iterations(1)->UseManualTime();
BENCHMARK(ReliableUdpBattleSecond_vs_ENet)->Iterations(1)->UseManualTime();

// Sends 1, 30 or 1000 messages, of which the last one comes back: a round trip, the messages of a frame, and a stream.
void ReliableUdpMessages(benchmark::State& state) { MeasureOurs<Measure::Time>(state); }
void ReliableUdpMessages_vs_ENet(benchmark::State& state) { MeasureEnet<Measure::Time>(state); }
void ReliableUdpCpuTime(benchmark::State& state) { MeasureOurs<Measure::CpuTime>(state); }
void ReliableUdpCpuTime_vs_ENet(benchmark::State& state) { MeasureEnet<Measure::CpuTime>(state); }
BENCHMARK(ReliableUdpMessages)->Arg(1)->Arg(30)->Arg(1000)->UseManualTime();
BENCHMARK(ReliableUdpMessages_vs_ENet)->Arg(1)->Arg(30)->Arg(1000)->UseManualTime();
BENCHMARK(ReliableUdpCpuTime)->Arg(1)->Arg(30)->Arg(1000)->UseManualTime();
BENCHMARK(ReliableUdpCpuTime_vs_ENet)->Arg(1)->Arg(30)->Arg(1000)->UseManualTime();

}
