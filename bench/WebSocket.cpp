#include "Allocations.h"
#include "async/ThreadSyncContext.h"
#include "base/Describe.h"
#include "base/Wire.h"
#include "net/websockets/WebSocketClient.h"

#include <benchmark/benchmark.h>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http/read.hpp>
#include <boost/beast/websocket.hpp>
#include <pthread.h>

// Our connection, with all that it does for a message, beside a client of Boost.Beast that sends the same bytes as they
// are. Both talk to the same server.

namespace {

using namespace BX::Network;
namespace beast = boost::beast;
using Tcp = boost::asio::ip::tcp;
using BeastSocket = beast::websocket::stream<Tcp::socket>;

/// Sends back one message of so many, as the path says: "/1000". One client after the other.
class Server {
public:
    static Server& Instance() {
        static auto& server = *new Server;
        return server;
    }
    Tcp::endpoint Address() const { return m_listener.local_endpoint(); }
    /// What it has used.
    std::chrono::nanoseconds CpuTime() const {
        timespec time{};
        clock_gettime(m_clock, &time);
        return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
    }

private:
    Server() {
        std::thread thread([this] {
            for (;;) Serve(m_listener.accept());
        });
        pthread_getcpuclockid(thread.native_handle(), &m_clock);
        thread.detach();
    }
    static void Serve(Tcp::socket client) {
        client.set_option(Tcp::no_delay(true));
        BeastSocket socket(std::move(client));
        beast::flat_buffer buffer;
        beast::http::request<beast::http::string_body> request;
        beast::http::read(socket.next_layer(), buffer, request);
        socket.set_option(beast::websocket::stream_base::decorator([](beast::websocket::response_type& answer) {
            answer.set(beast::http::field::sec_websocket_protocol, "bx.network");
        }));
        socket.accept(request);
        socket.binary(true);
        const int every = std::stoi(std::string(request.target().substr(1)));
        beast::error_code error;
        for (int count = 1;; ++count) {
            buffer.clear();
            socket.read(buffer, error);
            if (error) return;
            if (count % every == 0) socket.write(buffer.data());
        }
    }

    boost::asio::io_context m_context;
    Tcp::acceptor m_listener{m_context, Tcp::endpoint(boost::asio::ip::address_v4::loopback(), 0)};
    clockid_t m_clock{};
};

/// The state of a fighter.
struct CmdLoadBenchDesc : CmdDesc {
    uint32_t Uid = 0;
    float X = 0, Y = 0, Z = 0, Angle = 0;
    WIRE_RECORD(CmdLoadBenchDesc)
};
DESCRIBE(CmdLoadBenchDesc, Base<CmdDesc>, Uid, X, Y, Z, Angle)
WIRE(CmdLoadBenchDesc, Uid, X, Y, Z, Angle)
MESSAGE(CmdLoadBenchDesc, 102, .PoolSize = 256, .EventLevel = Debug)
constexpr size_t MessageSize = 26; // as we frame it

class OurClient {
public:
    explicit OurClient(int every)
        : m_connection(WebSockets::CreateWebSocketClientConnection(
              {.Url = "ws://127.0.0.1:" + std::to_string(Server::Instance().Address().port()) + "/" +
                      std::to_string(every)})) {
        m_connection->AddHandler<CmdLoadBenchDesc>([this](CmdLoadBenchDesc&) { m_answer->Complete(); });
        m_context->RunTask([this] { return m_connection->ConnectAsync(); });
    }
    ~OurClient() {
        m_connection->Dispose();
        m_context->RunTask([this] { return m_connection->WhenLifetimeCompleted(); });
    }
    /// Sends so many, of which the last comes back.
    void Exchange(int count) {
        m_answer->Reuse();
        for (; count > 0; --count) m_connection->Send(CmdDesc::Get<CmdLoadBenchDesc>());
        m_context->RunTask([this]() -> Duskel::Async::Task<> { return *m_answer; });
    }

private:
    const base::Ref<Duskel::Async::ThreadSyncContext> m_context = base::Make<Duskel::Async::ThreadSyncContext>();
    const base::SyncContextScope m_scope{m_context};
    const base::Ref<ClientNetworkConnection> m_connection;
    const base::Ref<Duskel::Async::EmptyLightweightTask> m_answer = Duskel::Async::EmptyLightweightTask::Completed();
};

class BeastClient {
public:
    explicit BeastClient(int every) {
        m_socket.next_layer().connect(Server::Instance().Address());
        m_socket.next_layer().set_option(Tcp::no_delay(true));
        m_socket.handshake("localhost", "/" + std::to_string(every));
        m_socket.binary(true);
    }
    void Exchange(int count) {
        std::array<uint8_t, MessageSize> message{};
        for (; count > 0; --count) m_socket.write(boost::asio::buffer(message));
        m_buffer.clear();
        m_socket.read(m_buffer);
    }

private:
    boost::asio::io_context m_context;
    BeastSocket m_socket{m_context};
    beast::flat_buffer m_buffer;
};

enum class Measure { Time, CpuTime };

std::chrono::nanoseconds OurCpuTime() {
    timespec time{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec) - Server::Instance().CpuTime();
}

template <class Client, Measure What> void Exchange(benchmark::State& state) {
    const int count = static_cast<int>(state.range(0));
    Client client(count);
    for (int i = 0; i < 100; ++i) client.Exchange(count); // fills the pools
    const uint64_t allocations = Allocations();
    for (auto _ : state) {
        const auto cpu = OurCpuTime();
        const auto start = std::chrono::steady_clock::now();
        client.Exchange(count);
        const std::chrono::duration<double> time =
            What == Measure::Time ? std::chrono::steady_clock::now() - start : OurCpuTime() - cpu;
        state.SetIterationTime(time.count());
    }
    // The wait for the end takes two, and now and then more are under way than the pools hold.
    const uint64_t allowed = 2 * state.iterations() + count * state.iterations() / 100;
    if (count <= 30 && Allocations() - allocations > allowed) state.SkipWithError("Messages allocate.");
}

// So many messages, of which the last comes back: one there and back, those of a frame, and a stream.
void WebSocketMessages(benchmark::State& state) { Exchange<OurClient, Measure::Time>(state); }
void WebSocketMessages_vs_Beast(benchmark::State& state) { Exchange<BeastClient, Measure::Time>(state); }
void WebSocketCpuTime(benchmark::State& state) { Exchange<OurClient, Measure::CpuTime>(state); }
void WebSocketCpuTime_vs_Beast(benchmark::State& state) { Exchange<BeastClient, Measure::CpuTime>(state); }
BENCHMARK(WebSocketMessages)->Arg(1)->Arg(30)->Arg(1000)->UseManualTime();
BENCHMARK(WebSocketMessages_vs_Beast)->Arg(1)->Arg(30)->Arg(1000)->UseManualTime();
BENCHMARK(WebSocketCpuTime)->Arg(1)->Arg(30)->Arg(1000)->UseManualTime();
BENCHMARK(WebSocketCpuTime_vs_Beast)->Arg(1)->Arg(30)->Arg(1000)->UseManualTime();

}
