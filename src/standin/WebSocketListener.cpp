/*
 * Accepts TCP connections on the loopback interface, answers the HTTP request of each, and hands
 * those it grants to the service at the requested path as WebSockets. The constructor starts the
 * accept loop, which starts a coroutine for each client. Closing cancels m_closed, which both
 * kinds of coroutine heed, waits until m_atWork has none of them left, and then stops the
 * services.
 */
#include "standin/WebSocketListener.h"

#include "net/core/Socket.h"
#include "net/websockets/Handshake.h"
#include "net/websockets/TcpStream.h"
#include "net/websockets/WebSocketTransport.h"

#include <netinet/in.h>
#include <sys/socket.h>

namespace StandIn {

using namespace BX::Network;
using namespace BX::Network::WebSockets;
using base::Ref;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;
using Duskel::Async::Track;

namespace {
int Listen() {
    const int handle = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    const sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}}; // any free port
    if (bind(handle, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 || listen(handle, 128) != 0)
        ThrowSocketError(errno);
    return handle;
}

std::string UrlOf(const Socket& socket) {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    // The socket was bound to port 0, so the system has chosen one, which has to be asked for. It
    // comes in network byte order: the bytes 9C BB are port 40123.
    getsockname(socket.Handle(), reinterpret_cast<sockaddr*>(&address), &size);
    return "ws://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
}
}

/// It lives until the last coroutine of it has ended.
class WebSocketListener::Door : public NetworkObject {
public:
    explicit Door(Services services) : m_services(std::move(services)) {}
    const std::string& Url() const noexcept { return m_url; }
    FireAndForget AcceptAsync();
    Task<> CloseAsync();

private:
    FireAndForget LetInAsync(Ref<TcpStream> client);
    IService* FindService(std::string_view path) const;

    const Services m_services;
    // Declared before m_url, whose initializer reads the port from the bound socket.
    Socket m_socket{Listen()};
    const std::string m_url = UrlOf(m_socket);
    base::CancellationSource m_closed;
    Duskel::Async::Tracker m_atWork;
};

WebSocketListener::WebSocketListener(Services services) : m_door(base::Make<Door>(std::move(services))) {
    m_door->AcceptAsync();
}
WebSocketListener::~WebSocketListener() { Duskel::Async::Wait(m_door->CloseAsync()); }

const std::string& WebSocketListener::Url() const noexcept { return m_door->Url(); }

Task<> WebSocketListener::Door::CloseAsync() {
    co_await NetworkThread::Enter();
    // Cancelled first, so that the accept loop finds its end condition met once the socket is
    // aborted.
    m_closed.Cancel();
    m_socket.Abort();
    // Waiting before the services stop ensures that no handshake hands a client to one that is
    // already stopping.
    co_await m_atWork.WhenCompleted();
    std::vector<Task<>> stopping;
    for (const auto& [path, service] : m_services) stopping.push_back(service->StopAsync());
    co_await Duskel::Async::WhenAll(std::move(stopping));
}

FireAndForget WebSocketListener::Door::AcceptAsync() {
    const Track accepting = m_atWork.Track();
    co_await NetworkThread::Enter();
    while (!m_closed.IsCancellationRequested()) {
        const int client = accept4(m_socket.Handle(), nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
        // Not awaited, so a client that is slow with its request doesn't hold up the next.
        if (client >= 0)
            LetInAsync(base::Make<TcpStream>(client));
        else
            co_await m_socket.WhenReadable();
    }
}

IService* WebSocketListener::Door::FindService(std::string_view path) const {
    // "/a?x=1" is searched as "/a". Without a question mark, find gives npos and substr keeps the
    // whole path.
    const auto found = m_services.find(path.substr(0, path.find('?')));
    return found == m_services.end() ? nullptr : found->second.Get();
}

FireAndForget WebSocketListener::Door::LetInAsync(Ref<TcpStream> client) {
    const Track lettingIn = m_atWork.Track();
    // Ends a handshake that still waits for a silent client, which would otherwise hold up
    // CloseAsync.
    const auto stopping = m_closed.Token().Register([client] { client->Abort(); });
    try {
        const auto stream = base::Make<BufferedStream>(client);
        const base::HttpRequest request = co_await Handshake::ReadRequestAsync(stream);
        const Ref service(FindService(request.Url));
        const std::optional<base::HttpResponse> refusal =
            service ? service->Refuse(request) : base::HttpResponse{.Code = 404};
        const base::HttpResponse answer =
            refusal ? *refusal : Handshake::Grant(request, WebSocketTransport::Subprotocol);
        stream->Outgoing = base::ToBytes(base::AsBytes(Handshake::BuildAnswer(answer)));
        co_await stream->FlushAsync();
        // Closing may have begun while the answer was being flushed, so this is checked before the
        // service gets the client.
        if (refusal || m_closed.IsCancellationRequested()) co_return;
        auto socket = base::Make<WebSocket>(stream, WebSocket::Side::Server, base::TimeSpan::Zero);
        service->Accept(
            WebSocketTransport::Open(std::move(socket), m_url + request.Url, base::TimeSpan::FromSeconds(5)));
    } catch (const base::IOException&) { // it has gone, or isn't one of ours
    }
}

}
