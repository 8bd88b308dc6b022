#pragma once

#include "standin/IService.h"

#include <functional>
#include <map>

namespace StandIn {

/// The one address under which clients of this machine find everything on the web: servers that take WebSocket
/// connections, and sites that answer plain requests. It ends when all services have stopped.
class Gateway {
public:
    /// By their paths, such as "/master/sessions/client-session".
    using Services = std::map<std::string, base::Ref<IService>, std::less<>>;
    /// Called on the network thread, so it must not wait. What it throws is told to the client.
    using Site = std::function<base::HttpResponse(const base::HttpRequest&)>;
    /// By their paths. One that ends with "/" has all below it too, but for what belongs to a longer one.
    using Sites = std::map<std::string, Site, std::less<>>;

    explicit Gateway(Services services, Sites sites = {});
    Gateway(const Gateway&) = delete;
    ~Gateway();

    /// "http://127.0.0.1:40123"
    const std::string& Url() const noexcept;

private:
    class Door;
    const base::Ref<Door> m_door;
};

}
