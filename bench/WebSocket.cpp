/*
 * Compares the project's WebSocket client with Boost.Beast over loopback, in elapsed time and in
 * CPU time. Both talk to the same Beast server, which starts on first use and runs on its own
 * thread. Each benchmark connects a client with a path that sets how often the server answers,
 * then hands the client and the clock of the server thread to a shared measuring function. The
 * server stays with one connection until it ends, so a client must be gone before the next one can
 * finish its handshake.
 */
#include "Exchange.h"
#include "net/websockets/WebSocketClient.h"

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/buffers_range.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http/read.hpp>
#include <boost/beast/websocket.hpp>
#include <pthread.h>

namespace {

using namespace BX::Network;
namespace beast = boost::beast;
using Tcp = boost::asio::ip::tcp;
using BeastSocket = beast::websocket::stream<Tcp::socket>;

/// Sends buffered data only when a response is read, so that Beast's messages are sent together, like ours.
class BatchingSocket {
public:
    using executor_type = Tcp::socket::executor_type;

    explicit BatchingSocket(boost::asio::io_context& context) : Socket(context) {}
    executor_type get_executor() { return Socket.get_executor(); }

    // Copies the bytes and reports them all as written, so Beast sees a complete write although
    // nothing has reached the network yet.
    size_t write_some(const auto& buffers) {
        const size_t before = m_written.size();
        for (const boost::asio::const_buffer buffer : beast::buffers_range_ref(buffers))
            m_written.append(static_cast<const char*>(buffer.data()), buffer.size());
        return m_written.size() - before;
    }
    size_t write_some(const auto& buffers, beast::error_code& error) {
        error = {};
        return write_some(buffers);
    }
    // Beast reads when it waits for an answer, so everything collected so far must go out first,
    // or the server would have nothing to answer. This also sends the handshake request.
    size_t read_some(const auto& buffers, beast::error_code& error) {
        boost::asio::write(Socket, boost::asio::buffer(m_written));
        m_written.clear();
        return Socket.read_some(buffers, error);
    }
    size_t read_some(const auto& buffers) {
        beast::error_code error;
        return read_some(buffers, error);
    }
    // Beast finds this by argument-dependent lookup when it shuts the connection down. It needs an
    // overload for a stream type that it doesn't know.
    friend void teardown(beast::role_type, BatchingSocket& socket, beast::error_code& error) {
        socket.Socket.close(error);
    }

    Tcp::socket Socket;

private:
    // Bytes that Beast considers sent. They stay here until the next read.
    std::string m_written;
};

/// Returns only every n-th message, where n is given by the path: "/1000". Serves one client after the other.
class Server {
public:
    static Server& Instance() {
        // Never deleted, since the detached thread uses m_listener until the process ends.
        static auto& server = *new Server;
        return server;
    }
    Tcp::endpoint Address() const { return m_listener.local_endpoint(); }
    clockid_t CpuClock{}; ///< of the server thread

private:
    // The members are initialized before this body runs, so the thread can accept at once.
    Server() {
        std::thread thread([this] {
            for (;;) Serve(m_listener.accept());
        });
        // Must come before detach(), after which the handle no longer belongs to the thread
        // object.
        pthread_getcpuclockid(thread.native_handle(), &CpuClock);
        thread.detach();
    }
    static void Serve(Tcp::socket client) {
        client.set_option(Tcp::no_delay(true));
        BeastSocket socket(std::move(client));
        beast::flat_buffer buffer;
        beast::http::request<beast::http::string_body> request;
        // The request is read separately from the handshake because its path is needed below.
        beast::http::read(socket.next_layer(), buffer, request);
        // Must be set before accept(), which builds and sends the answer.
        socket.set_option(beast::websocket::stream_base::decorator([](beast::websocket::response_type& answer) {
            answer.set(beast::http::field::sec_websocket_protocol, "bx.network");
        }));
        socket.accept(request);
        socket.binary(true);
        // Drops the slash, so "/30" gives 30. The path must hold a positive number, as it becomes
        // a divisor.
        const int every = std::stoi(std::string(request.target().substr(1)));
        beast::error_code error;
        for (int count = 1;; ++count) {
            buffer.clear();
            socket.read(buffer, error);
            // The end of a connection also arrives as an error. Returning lets the thread accept
            // the next client.
            if (error) return;
            // For "/30", messages 1 to 29 are only read, and the 30th is sent back.
            if (count % every == 0) socket.write(buffer.data());
        }
    }

    boost::asio::io_context m_context;
    // Port 0 lets the system choose a free port, which Address() then reports. The listener needs
    // m_context, which must therefore be declared first.
    Tcp::acceptor m_listener{m_context, Tcp::endpoint(boost::asio::ip::address_v4::loopback(), 0)};
};

class BeastClient {
public:
    explicit BeastClient(int every) {
        m_socket.next_layer().Socket.connect(Server::Instance().Address());
        m_socket.next_layer().Socket.set_option(Tcp::no_delay(true));
        m_socket.handshake("localhost", "/" + std::to_string(every));
        m_socket.binary(true);
    }
    // The writes only fill the buffer of BatchingSocket, and the read sends them together. The
    // messages must reach a multiple of the number in the path, or the read waits forever: with
    // "/1000", 1000 messages bring one response.
    void Exchange(int count) {
        std::array<uint8_t, LoadSize> message{};
        for (; count > 0; --count) m_socket.write(boost::asio::buffer(message));
        // Beast appends to the buffer, so without this the responses would pile up.
        m_buffer.clear();
        m_socket.read(m_buffer);
    }
    void Frame() { Exchange(1); } // unlike ConnectionClient, waits for the response: it arrives at once

private:
    boost::asio::io_context m_context;
    beast::websocket::stream<BatchingSocket> m_socket{m_context};
    beast::flat_buffer m_buffer;
};

template <Measure What> void MeasureOurs(benchmark::State& state) {
    const std::string port = std::to_string(Server::Instance().Address().port());
    ConnectionClient client(WebSockets::CreateWebSocketClientConnection(
        {.Url = "ws://127.0.0.1:" + port + "/" + std::to_string(state.range(0))}));
    MeasureExchange<What>(state, client, Server::Instance().CpuClock);
}
template <Measure What> void MeasureBeast(benchmark::State& state) {
    BeastClient client(static_cast<int>(state.range(0)));
    MeasureExchange<What>(state, client, Server::Instance().CpuClock);
}

void WebSocketBattleSecond(benchmark::State& state) {
    ConnectionClient client(WebSockets::CreateWebSocketClientConnection(
        {.Url = "ws://127.0.0.1:" + std::to_string(Server::Instance().Address().port()) + "/1"}));
    MeasureBattleSecond(state, client, Server::Instance().CpuClock);
}
void WebSocketBattleSecond_vs_Beast(benchmark::State& state) {
    // With 1, the server answers every message, which Frame() relies on because it waits after a
    // single one.
    BeastClient client(1);
    MeasureBattleSecond(state, client, Server::Instance().CpuClock);
}
// Runs the body once. With manual time, the result is the time that the measuring code reports,
// not that of the library's own timer.
BENCHMARK(WebSocketBattleSecond)->Iterations(1)->UseManualTime();
BENCHMARK(WebSocketBattleSecond_vs_Beast)->Iterations(1)->UseManualTime();

// Sends 1, 30 or 1000 messages, of which the last one comes back: a round trip, the messages of a frame, and a stream.
void WebSocketMessages(benchmark::State& state) { MeasureOurs<Measure::Time>(state); }
void WebSocketMessages_vs_Beast(benchmark::State& state) { MeasureBeast<Measure::Time>(state); }
void WebSocketCpuTime(benchmark::State& state) { MeasureOurs<Measure::CpuTime>(state); }
void WebSocketCpuTime_vs_Beast(benchmark::State& state) { MeasureBeast<Measure::CpuTime>(state); }
BENCHMARK(WebSocketMessages)->Arg(1)->Arg(30)->Arg(1000)->UseManualTime();
BENCHMARK(WebSocketMessages_vs_Beast)->Arg(1)->Arg(30)->Arg(1000)->UseManualTime();
BENCHMARK(WebSocketCpuTime)->Arg(1)->Arg(30)->Arg(1000)->UseManualTime();
BENCHMARK(WebSocketCpuTime_vs_Beast)->Arg(1)->Arg(30)->Arg(1000)->UseManualTime();

}
