#include "servers/Gateway.h"

#include "base/Clock.h"
#include "base/Limits.h"
#include "base/Text.h"
#include "logging/AotLog.h"
#include "net/core/LocalPort.h"
#include "net/websockets/Handshake.h"
#include "net/websockets/TlsStream.h"
#include "net/websockets/WebSocketTransport.h"
#include "servers/RateLimiter.h"

#include <ranges>

#include <openssl/crypto.h>

namespace GameServers {

namespace Limits = base::Limits;
using namespace BX::Network;
using namespace BX::Network::WebSockets;
using base::Ref;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;
using Duskel::Async::Track;

std::string BearerTokenOf(const base::HttpRequest& request) {
    constexpr std::string_view Bearer = "Bearer ";
    const std::string* authorization = request.Headers.Find("Authorization");
    return authorization && authorization->starts_with(Bearer) ? authorization->substr(Bearer.size()) : "";
}

/// The clients with an open HTTP connection. The least recently active client comes first and is the first to be
/// disconnected: when there are too many clients, when their requests and responses use too much memory, or when it
/// takes too long to send a request or receive the response.
class Gateway::HttpClients {
public:
    /// Starts waiting for the client's next request.
    void AwaitRequest(const Ref<BufferedStream>& client) {
        Remove(client);
        m_all.push_back({client, base::Clock::Device().Elapsed()});
        CloseOldest();
    }
    /// Restarts the client's timeout.
    void RecordActivity(const Ref<BufferedStream>& client) {
        const auto entry = Find(client);
        if (entry == m_all.end()) return;
        entry->Since = base::Clock::Device().Elapsed();
        std::rotate(entry, entry + 1, m_all.end());
    }
    /// Called when the request is complete. From then on, the client isn't disconnected until the response is ready:
    /// without a response, it would repeat the request, and the action would run twice. Returns false if the client has
    /// already been disconnected. In that case, the request must not be executed.
    bool TryBeginAction(const Ref<BufferedStream>& client) {
        const auto entry = Find(client);
        if (entry == m_all.end()) return false;
        entry->IsServed = true;
        return true;
    }
    /// Called when sending the response has started. `size` bytes are still to be sent.
    void BeginSending(const Ref<BufferedStream>& client, size_t size) {
        if (const auto entry = Find(client); entry != m_all.end()) entry->IsServed = false;
        RecordActivity(client);
        SetMemory(client, size);
    }
    /// Sets how much memory the client's request or response uses from now on.
    void SetMemory(const Ref<BufferedStream>& client, size_t size) {
        const auto entry = Find(client);
        if (entry == m_all.end()) return;
        m_memory += size - std::exchange(entry->Memory, size);
        CloseOldest();
    }
    void Remove(const Ref<BufferedStream>& client) {
        const auto entry = Find(client);
        if (entry == m_all.end()) return;
        m_memory -= entry->Memory;
        m_all.erase(entry);
    }
    void CloseOldest() {
        const base::TimeSpan now = base::Clock::Device().Elapsed();
        const auto mustDisconnect = [&](const ClientEntry& client) {
            const bool isMemoryNeeded = m_memory > Limits::HttpClientMemory && client.Memory > 0 && m_all.size() > 1;
            return !client.IsServed && (m_all.size() > Limits::HttpClients || isMemoryNeeded ||
                                        now - client.Since > Limits::HttpClientTimeout);
        };
        for (auto first = std::ranges::find_if(m_all, mustDisconnect); first != m_all.end();
             first = std::ranges::find_if(m_all, mustDisconnect)) {
            first->Client->Abort();
            // Frees the memory now: a hundred others may be served before the client's coroutine notices.
            first->Client->Outgoing = base::Bytes();
            m_memory -= first->Memory;
            m_all.erase(first);
        }
    }

private:
    struct ClientEntry {
        Ref<BufferedStream> Client;
        base::TimeSpan Since;
        size_t Memory = 0;
        bool IsServed = false;
    };
    std::deque<ClientEntry>::iterator Find(const Ref<BufferedStream>& client) {
        return std::ranges::find(m_all, client, &ClientEntry::Client);
    }

    std::deque<ClientEntry> m_all;
    size_t m_memory = 0; // used by all clients
};

/// An open port. Lives until its last coroutine has ended. A port with a key is for other machines.
class Gateway::Listener : public NetworkObject {
public:
    Listener(Services services, Sites sites, int socket, Ref<ServerKey> key = nullptr)
        : m_services(std::move(services)), m_sites(std::move(sites)), m_key(std::move(key)), m_socket(socket) {}
    const std::string& Url() const noexcept { return m_url; }
    FireAndForget AcceptAsync();
    Task<> CloseAsync();

private:
    bool CanConnect(const IpAddress& client);
    FireAndForget ServeAsync(Ref<TcpStream> connection);
    Task<bool> ServeNextAsync(Ref<BufferedStream> client, std::string address);
    bool RemoveKey(base::HttpRequest& request) const;
    bool IsOwnPage(const std::string& page, const base::HttpRequest& request) const;
    bool IsOriginAllowed(const base::HttpRequest& request, bool isForService) const;
    int64_t GetRefusalStatus(const base::HttpRequest& head, bool isForService) const;
    Task<base::HttpResponse> AnswerTo(base::HttpRequest request, Ref<IService> service) const;
    void Connect(IService& service, const Ref<BufferedStream>& stream, const std::string& url) const;
    Ref<IService> FindService(const base::HttpRequest& request) const;
    const Site* FindSite(std::string_view path) const;

    const Services m_services;
    const Sites m_sites;
    const Ref<ServerKey> m_key;
    Socket m_socket;
    const std::string m_url = (m_key ? "https" : "http") + UrlOf(m_socket).substr(4);
    HttpClients m_clients;
    std::map<std::string, RateLimiter> m_connectLimits; // for other machines, by address
    base::CancellationSource m_stopSource;
    Duskel::Async::Tracker m_coroutines;
};

Gateway::Gateway(Services services, Sites sites, uint16_t port)
    : m_services(std::move(services)),
      m_sites(std::move(sites)), m_listeners{base::Make<Listener>(m_services, m_sites, Listen(port))} {
    m_listeners.front()->AcceptAsync();
}
Gateway::~Gateway() { Duskel::Async::Wait(StopAsync()); }
Task<> Gateway::StopAsync() { return CloseAsync(m_listeners, m_services); }

void Gateway::OpenToFriends(const std::string& address, uint16_t port, Ref<ServerKey> key) {
    const int socket = Listen(port, IpAddress::Parse(address));
    m_listeners.push_back(base::Make<Listener>(m_services, m_sites, socket, std::move(key)));
    m_listeners.back()->AcceptAsync();
}

const std::string& Gateway::Url() const noexcept { return m_listeners.front()->Url(); }
std::string Gateway::UrlForFriends() const { return m_listeners.size() > 1 ? m_listeners.back()->Url() : ""; }

Task<> Gateway::CloseAsync(std::vector<Ref<Listener>> listeners, Services services) {
    co_await NetworkThread::Enter();
    for (const auto& listener : listeners) co_await listener->CloseAsync();
    std::vector<Task<>> stopping;
    for (const auto& [path, service] : services) stopping.push_back(service->StopAsync());
    co_await Duskel::Async::WhenAll(std::move(stopping));
}

Task<> Gateway::Listener::CloseAsync() {
    m_stopSource.Cancel();
    m_socket.Abort();
    return m_coroutines.WhenCompleted();
}

FireAndForget Gateway::Listener::AcceptAsync() {
    const Track accepting = m_coroutines.Track();
    co_await NetworkThread::Enter();
    while (!m_stopSource.IsCancellationRequested()) {
        m_clients.CloseOldest();
        m_socket.WakeAfter(Limits::HttpClientTimeout / 4); // wakes up even without a new connection
        if (const std::optional<int> client = TryAccept(m_socket)) {
            const auto connection = base::Make<TcpStream>(*client);
            if (CanConnect(PeerOf(*client))) ServeAsync(connection);
        } else {
            co_await m_socket.WhenReadable();
        }
    }
}

/// Limits connections from other machines: each one costs a handshake, and a single machine could crowd out all others.
bool Gateway::Listener::CanConnect(const IpAddress& client) {
    if (!m_key) return true;
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    std::erase_if(m_connectLimits, [&](const auto& limit) { return limit.second.HasFullBurst(now); });
    return m_connectLimits[client.ToString()].TryAcquire(Limits::ConnectionBurst, Limits::ConnectionInterval, now);
}

static std::string_view PathOf(const base::HttpRequest& request) {
    return std::string_view(request.Url).substr(0, request.Url.find('?'));
}

/// Returns null for a plain HTTP request.
Ref<IService> Gateway::Listener::FindService(const base::HttpRequest& request) const {
    const auto found = m_services.find(PathOf(request));
    return found != m_services.end() && Handshake::IsWebSocketRequest(request) ? found->second : nullptr;
}

const Gateway::Site* Gateway::Listener::FindSite(std::string_view path) const {
    for (const auto& [sitePath, site] : std::views::reverse(m_sites)) // longer paths first
        if (path == sitePath || (sitePath.ends_with('/') && path.starts_with(sitePath))) return &site;
    return nullptr;
}

/// Removes the key with which friends prefix each path. Returns false if it is missing or wrong. Clients on this
/// machine need no key.
bool Gateway::Listener::RemoveKey(base::HttpRequest& request) const {
    if (!m_key) return true;
    const std::string key = m_key->Invite().ToPath();
    std::string& url = request.Url;
    if (url.size() <= key.size() || url[key.size()] != '/' || CRYPTO_memcmp(url.data(), key.data(), key.size()) != 0)
        return false;
    url.erase(0, key.size());
    return true;
}

/// Strangers can reach only the pages that e-mail letters link to, which have secrets of their own, and the assets of
/// these pages.
static bool IsPublicPage(const std::string& url) {
    return url.starts_with("/account/") || url.starts_with("/outside/look/");
}

/// Friends may use any host name for this machine.
bool Gateway::Listener::IsOwnPage(const std::string& page, const base::HttpRequest& request) const {
    const std::string* const host = request.Headers.Find("Host");
    return m_key ? host && page == "https://" + *host : page == m_url;
}

/// Browsers send the origin of the page that makes the request. Only our own pages may submit forms; pages of other
/// programs on this machine may load images and fonts. No page may connect to a service.
bool Gateway::Listener::IsOriginAllowed(const base::HttpRequest& request, bool isForService) const {
    const std::string* page = request.Headers.Find("Origin");
    if (!page) return true;
    const bool isAssetRequest = request.Method == "GET" && page->starts_with("http://127.0.0.1:");
    return !isForService && (IsOwnPage(*page, request) || isAssetRequest);
}

/// Clients send their logs to the support service. All other requests are short.
static size_t MaxBodySize(std::string_view path) {
    return path.starts_with("/support/") ? Limits::LogRequest : Limits::Request;
}

Task<base::HttpResponse> Gateway::Listener::AnswerTo(base::HttpRequest request, Ref<IService> service) const {
    try {
        if (service) {
            const std::optional<base::HttpResponse> refusal = co_await service->GetRefusal(request);
            co_return refusal ? *refusal : Handshake::AcceptWebSocket(request, WebSocketTransport::Subprotocol);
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

void Gateway::Listener::Connect(IService& service, const Ref<BufferedStream>& stream, const std::string& url) const {
    if (m_stopSource.IsCancellationRequested()) return;
    auto socket = base::Make<WebSocket>(stream, WebSocket::Side::Server, base::TimeSpan::Zero);
    service.Accept(
        WebSocketTransport::Open(std::move(socket), url, base::TimeSpan::FromSeconds(5), service.MaxMessageSize()));
}

/// Returns the status code for rejecting a request before its body is read, or 0 to accept it.
int64_t Gateway::Listener::GetRefusalStatus(const base::HttpRequest& head, bool isForService) const {
    if (!IsOriginAllowed(head, isForService)) return 403;
    return Handshake::BodySizeOf(head) > MaxBodySize(PathOf(head)) ? 413 : 0;
}

/// Returns false if the connection serves no more requests. `address` is the client's.
Task<bool> Gateway::Listener::ServeNextAsync(Ref<BufferedStream> client, std::string address) {
    m_clients.AwaitRequest(client);
    base::HttpRequest request = co_await Handshake::ReadRequestHeadAsync(client);
    m_clients.RecordActivity(client);
    const bool isTrusted = RemoveKey(request);
    const std::string url = "ws://" + address + request.Url; // names the client in the log
    const std::string* const connection = request.Headers.Find("Connection");
    const bool closesAfterwards = connection && base::EqualsIgnoreCase(*connection, "close");
    const Ref<IService> service = FindService(request);
    const bool isAllowed = isTrusted || IsPublicPage(request.Url);
    base::HttpResponse answer{.Code = isAllowed ? GetRefusalStatus(request, bool(service)) : 403};
    const bool isRefused = answer.Code != 0;
    // Strangers get one request per connection, so that the limit for connections applies to requests too.
    const bool isLast = closesAfterwards || isRefused || !isTrusted;
    if (!isRefused) {
        request = co_await Handshake::ReadRequestBodyAsync(
            client, std::move(request), [=, this](size_t size) { m_clients.SetMemory(client, size); });
        if (!m_clients.TryBeginAction(client)) co_return false;
        answer = co_await AnswerTo(std::move(request), service);
    }
    if (isLast) answer.Headers.Add("Connection", "close");
    const bool isWebSocket = service && answer.Code == 101;
    client->Outgoing = Handshake::BuildAnswer(std::move(answer));
    const size_t size = client->Outgoing.size();
    const Task<> sent = client->FlushAsync(); // starts sending
    m_clients.BeginSending(client, sent.IsCompleted() ? 0 : size);
    co_await sent;
    if (isWebSocket) Connect(*service, client, url);
    co_return !isWebSocket && !isLast;
}

FireAndForget Gateway::Listener::ServeAsync(Ref<TcpStream> connection) {
    const Track serving = m_coroutines.Track();
    const auto stopping = m_stopSource.Token().Register([connection] { connection->Abort(); });
    const std::string address = PeerOf(connection->Handle()).ToString();
    const auto client =
        base::Make<BufferedStream>(m_key ? Ref<ByteStream>(base::Make<TlsStream>(connection, *m_key)) : connection);
    try {
        while (!m_stopSource.IsCancellationRequested() && co_await ServeNextAsync(client, address)) {
        }
    } catch (const base::IOException&) { // it has disconnected, or doesn't speak our protocol
    }
    m_clients.Remove(client);
}

}
