#pragma once

#include "net/websockets/ServerKey.h"
#include "servers/IService.h"

#include <functional>
#include <map>

namespace GameServers {

/// Returns the token of the header "Authorization: Bearer TOKEN", or an empty string.
std::string BearerTokenOf(const base::HttpRequest& request);

/// The single HTTP address for clients on this machine: services that take WebSocket connections, and sites that answer
/// plain requests.
class Gateway {
public:
    /// Services by path, such as "/master/sessions/client-session".
    using Services = std::map<std::string, base::Ref<IService>, std::less<>>;
    /// Called on the network thread, so it must not block. Exceptions are reported to the client.
    using Site = std::function<Duskel::Async::Task<base::HttpResponse>(const base::HttpRequest&)>;
    /// Sites by path. A path that ends with "/" also matches everything below it; the longest match wins.
    using Sites = std::map<std::string, Site, std::less<>>;

    /// Listens on `port`, or on any free port if it is 0. Throws PortTakenException if another process uses the port.
    explicit Gateway(Services services, Sites sites = {}, uint16_t port = 0);
    Gateway(const Gateway&) = delete;
    /// Also accepts friends on other machines. `address` belongs to this machine. Friends connect over TLS, and
    /// their URLs contain `key->Invite()`. Strangers reach only the pages that e-mails link to. Throws
    /// PortTakenException if another process uses the port.
    void OpenToFriends(const std::string& address, uint16_t port, base::Ref<BX::Network::WebSockets::ServerKey> key);
    /// Waits until all services have stopped. If they need the current thread for that, complete StopAsync first.
    ~Gateway();
    Duskel::Async::Task<> StopAsync();

    /// "http://127.0.0.1:40123"
    const std::string& Url() const noexcept;
    /// "https://192.168.1.20:8470", without the invite key. Empty if the gateway isn't open to friends.
    std::string UrlForFriends() const;

private:
    class HttpClients;
    class Listener;
    static Duskel::Async::Task<> CloseAsync(std::vector<base::Ref<Listener>> listeners, Services services);

    const Services m_services;
    const Sites m_sites;
    std::vector<base::Ref<Listener>> m_listeners; // the first one is for this machine
};

}
