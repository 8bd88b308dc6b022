#pragma once

#include "standin/IService.h"

#include <map>

namespace StandIn {

/// Lets WebSocket clients of this machine in, each to the service that it asks for. It ends when all
/// services have stopped.
class WebSocketListener {
public:
    /// By their paths, such as "/master/sessions/client-session".
    using Services = std::map<std::string, base::Ref<IService>, std::less<>>;

    explicit WebSocketListener(Services services);
    WebSocketListener(const WebSocketListener&) = delete;
    ~WebSocketListener();

    /// "ws://127.0.0.1:40123"
    const std::string& Url() const noexcept;

private:
    class Door;
    const base::Ref<Door> m_door;
};

}
