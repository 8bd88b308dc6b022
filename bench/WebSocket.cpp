#include "Exchange.h"
#include "net/websockets/WebSocketClient.h"

#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http/read.hpp>
#include <boost/beast/websocket.hpp>
#include <pthread.h>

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
    clockid_t CpuClock{}; ///< of its thread

private:
    Server() {
        std::thread thread([this] {
            for (;;) Serve(m_listener.accept());
        });
        pthread_getcpuclockid(thread.native_handle(), &CpuClock);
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
        std::array<uint8_t, LoadSize> message{};
        for (; count > 0; --count) m_socket.write(boost::asio::buffer(message));
        m_buffer.clear();
        m_socket.read(m_buffer);
    }

private:
    boost::asio::io_context m_context;
    BeastSocket m_socket{m_context};
    beast::flat_buffer m_buffer;
};

template <Measure What> void Ours(benchmark::State& state) {
    const std::string port = std::to_string(Server::Instance().Address().port());
    ConnectionClient client(WebSockets::CreateWebSocketClientConnection(
        {.Url = "ws://127.0.0.1:" + port + "/" + std::to_string(state.range(0))}));
    MeasureExchange<What>(state, client, Server::Instance().CpuClock);
}
template <Measure What> void Beasts(benchmark::State& state) {
    BeastClient client(static_cast<int>(state.range(0)));
    MeasureExchange<What>(state, client, Server::Instance().CpuClock);
}

// So many messages, of which the last comes back: one there and back, those of a frame, and a stream.
void WebSocketMessages(benchmark::State& state) { Ours<Measure::Time>(state); }
void WebSocketMessages_vs_Beast(benchmark::State& state) { Beasts<Measure::Time>(state); }
void WebSocketCpuTime(benchmark::State& state) { Ours<Measure::CpuTime>(state); }
void WebSocketCpuTime_vs_Beast(benchmark::State& state) { Beasts<Measure::CpuTime>(state); }
BENCHMARK(WebSocketMessages)->Arg(1)->Arg(30)->Arg(1000)->UseManualTime();
BENCHMARK(WebSocketMessages_vs_Beast)->Arg(1)->Arg(30)->Arg(1000)->UseManualTime();
BENCHMARK(WebSocketCpuTime)->Arg(1)->Arg(30)->Arg(1000)->UseManualTime();
BENCHMARK(WebSocketCpuTime_vs_Beast)->Arg(1)->Arg(30)->Arg(1000)->UseManualTime();

}
