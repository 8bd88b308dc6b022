#pragma once

#include "net/core/LocalPort.h"

#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

/// Accepts connections and never answers.
class SilentServer {
public:
    SilentServer() = default;
    SilentServer(const SilentServer&) = delete;
    ~SilentServer() { close(m_socket); }

    std::string Url() const {
        sockaddr_in address{};
        socklen_t size = sizeof address;
        getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &size);
        return "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
    }
    /// True if any client has ever connected.
    bool HasConnection() const {
        pollfd polled{m_socket, POLLIN, 0};
        return poll(&polled, 1, 0) > 0;
    }

private:
    const int m_socket = BX::Network::Listen();
};
