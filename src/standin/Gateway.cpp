#include "standin/Gateway.h"

#include "base/Text.h"
#include "logging/AotLog.h"
#include "net/core/LocalPort.h"
#include "net/websockets/Handshake.h"
#include "net/websockets/TcpStream.h"
#include "net/websockets/WebSocketTransport.h"

#include <ranges>

namespace StandIn {

using namespace BX::Network;
using namespace BX::Network::WebSockets;
using base::Ref;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;
using Duskel::Async::Track;

std::string BearerTokenOf(const base::HttpRequest& request) {
    constexpr std::string_view Bearer = "Bearer ";
    const std::string* proof = request.Headers.Find("Authorization");
    return proof && proof->starts_with(Bearer) ? proof->substr(Bearer.size()) : "";
}

/// The open port. It lives until its last coroutine has ended.
class Gateway::Door : public NetworkObject {
public:
    Door(Services services, Sites sites, uint16_t port)
        : m_services(std::move(services)), m_sites(std::move(sites)), m_socket(Listen(port)) {}
    const std::string& Url() const noexcept { return m_url; }
    FireAndForget AcceptAsync();
    Task<> CloseAsync();

private:
    FireAndForget ServeAsync(Ref<TcpStream> client);
    Task<base::HttpRequest> NextRequestAsync(Ref<TcpStream> client, Ref<BufferedStream> stream);
    bool MayAsk(const base::HttpRequest& request, bool isForService) const;
    Task<base::HttpResponse> AnswerTo(base::HttpRequest request, Ref<IService> service) const;
    void Connect(IService& service, const Ref<BufferedStream>& stream, const std::string& path) const;
    Ref<IService> FindService(const base::HttpRequest& request) const;
    const Site* FindSite(std::string_view path) const;

    const Services m_services;
    const Sites m_sites;
    Socket m_socket;
    const std::string m_url = UrlOf(m_socket);
    std::vector<Ref<TcpStream>> m_silent; // the oldest first
    base::CancellationSource m_closed;
    Duskel::Async::Tracker m_atWork;
};

Gateway::Gateway(Services services, Sites sites, uint16_t port)
    : m_door(base::Make<Door>(std::move(services), std::move(sites), port)) {
    m_door->AcceptAsync();
}
Gateway::~Gateway() { Duskel::Async::Wait(StopAsync()); }
Task<> Gateway::StopAsync() { return m_door->CloseAsync(); }

const std::string& Gateway::Url() const noexcept { return m_door->Url(); }

Task<> Gateway::Door::CloseAsync() {
    co_await NetworkThread::Enter();
    m_closed.Cancel();
    m_socket.Abort();
    co_await m_atWork.WhenCompleted();
    std::vector<Task<>> stopping;
    for (const auto& [path, service] : m_services) stopping.push_back(service->StopAsync());
    co_await Duskel::Async::WhenAll(std::move(stopping));
}

FireAndForget Gateway::Door::AcceptAsync() {
    const Track accepting = m_atWork.Track();
    co_await NetworkThread::Enter();
    while (!m_closed.IsCancellationRequested()) {
        if (const std::optional<int> client = TryAccept(m_socket))
            ServeAsync(base::Make<TcpStream>(*client));
        else
            co_await m_socket.WhenReadable();
    }
}

/// Clients who say nothing keep a place. When they are too many, the oldest gives way.
Task<base::HttpRequest> Gateway::Door::NextRequestAsync(Ref<TcpStream> client, Ref<BufferedStream> stream) {
    constexpr size_t Most = 200;
    m_silent.push_back(client);
    if (m_silent.size() > Most) {
        m_silent.front()->Abort();
        m_silent.erase(m_silent.begin());
    }
    const Task<base::HttpRequest> request = Handshake::ReadRequestAsync(stream);
    co_await Duskel::Async::Ended(request);
    std::erase(m_silent, client);
    co_return request.GetResult();
}

static std::string_view PathOf(const base::HttpRequest& request) {
    return std::string_view(request.Url).substr(0, request.Url.find('?'));
}

/// Null for a plain request.
Ref<IService> Gateway::Door::FindService(const base::HttpRequest& request) const {
    const auto found = m_services.find(PathOf(request));
    return found != m_services.end() && Handshake::AsksForWebSocket(request) ? found->second : nullptr;
}

const Gateway::Site* Gateway::Door::FindSite(std::string_view path) const {
    for (const auto& [place, site] : std::views::reverse(m_sites)) // the longer ones first
        if (path == place || (place.ends_with('/') && path.starts_with(place))) return &site;
    return nullptr;
}

/// Browsers say whose page it is that asks. Only our own may send its forms; those of other programs of this machine
/// can look at pictures and letters.
bool Gateway::Door::MayAsk(const base::HttpRequest& request, bool isForService) const {
    const std::string* page = request.Headers.Find("Origin");
    if (!page) return true;
    const bool isLook = request.Method == "GET" && page->starts_with("http://127.0.0.1:");
    return !isForService && (*page == m_url || isLook);
}

Task<base::HttpResponse> Gateway::Door::AnswerTo(base::HttpRequest request, Ref<IService> service) const {
    try {
        if (!MayAsk(request, bool(service))) co_return base::HttpResponse{.Code = 403};
        if (service) {
            const std::optional<base::HttpResponse> refusal = co_await service->Refuse(request);
            co_return refusal ? *refusal : Handshake::Grant(request, WebSocketTransport::Subprotocol);
        }
        const Site* site = FindSite(PathOf(request));
        co_return site ? co_await (*site)(request) : base::HttpResponse{.Code = 404};
    } catch (...) {
        Aldermoor::Logging::AotLog::Error(std::current_exception(), "Failed to answer {Method} {Path}.", request.Method,
                                          std::string(PathOf(request)));
        co_return base::HttpResponse{.Code = 500,
                                     .Body = base::ToBytes(base::AsBytes(base::ErrorText(std::current_exception())))};
    }
}

void Gateway::Door::Connect(IService& service, const Ref<BufferedStream>& stream, const std::string& path) const {
    if (m_closed.IsCancellationRequested()) return;
    auto socket = base::Make<WebSocket>(stream, WebSocket::Side::Server, base::TimeSpan::Zero);
    service.Accept(WebSocketTransport::Open(std::move(socket), m_url + path, base::TimeSpan::FromSeconds(5)));
}

FireAndForget Gateway::Door::ServeAsync(Ref<TcpStream> client) {
    const Track serving = m_atWork.Track();
    const auto stopping = m_closed.Token().Register([client] { client->Abort(); });
    try {
        const auto stream = base::Make<BufferedStream>(client);
        for (bool stays = true; stays && !m_closed.IsCancellationRequested();) {
            const base::HttpRequest request = co_await NextRequestAsync(client, stream);
            const Ref<IService> service = FindService(request);
            const base::HttpResponse answer = co_await AnswerTo(request, service);
            stream->Outgoing = base::ToBytes(base::AsBytes(Handshake::BuildAnswer(answer)));
            co_await stream->FlushAsync();
            if (service && answer.Code == 101) {
                Connect(*service, stream, request.Url);
                co_return;
            }
            const std::string* connection = request.Headers.Find("Connection");
            stays = !connection || !base::EqualsIgnoreCase(*connection, "close");
        }
    } catch (const base::IOException&) { // it has gone, or isn't one of ours
    }
}

}
