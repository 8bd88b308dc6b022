#pragma once

#include "net/websockets/ServerKey.h"
#include "standin/IService.h"

#include <functional>
#include <map>

namespace StandIn {

/// What a client proves its account with: "Authorization: Bearer TOKEN". Empty for none.
std::string BearerTokenOf(const base::HttpRequest& request);

/// The one address under which clients of this machine find everything on the web: servers that take WebSocket
/// connections, and sites that answer plain requests. It ends when all services have stopped.
class Gateway {
public:
    /// Services by their paths, such as "/master/sessions/client-session".
    using Services = std::map<std::string, base::Ref<IService>, std::less<>>;
    /// Called on the network thread, so it must not block. What it throws is told to the client.
    using Site = std::function<Duskel::Async::Task<base::HttpResponse>(const base::HttpRequest&)>;
    /// Sites by their paths. One that ends with "/" has all below it too, but for what belongs to a longer one.
    using Sites = std::map<std::string, Site, std::less<>>;

    /// Any free port, or just this one: throws PortTakenException when somebody else has it.
    explicit Gateway(Services services, Sites sites = {}, uint16_t port = 0);
    Gateway(const Gateway&) = delete;
    /// Lets friends on other machines in too, at an address of this one. They connect over TLS and know the key;
    /// strangers reach only the pages that letters lead to. Throws PortTakenException when somebody else has the port.
    void OpenToFriends(const std::string& address, uint16_t port, base::Ref<BX::Network::WebSockets::ServerKey> key);
    /// Waits for the end of all services. If they need this thread for that, it must run StopAsync before.
    ~Gateway();
    Duskel::Async::Task<> StopAsync();

    /// "http://127.0.0.1:40123"
    const std::string& Url() const noexcept;
    /// "https://192.168.1.20:8470", or empty if it isn't open to friends.
    std::string UrlForFriends() const;

private:
    class Callers;
    class Door;
    static Duskel::Async::Task<> CloseAsync(std::vector<base::Ref<Door>> doors, Services services);

    const Services m_services;
    const Sites m_sites;
    std::vector<base::Ref<Door>> m_doors; // the first is for this machine
};

}
