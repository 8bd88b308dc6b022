#pragma once

#include "net/core/Uri.h"

#include <atomic>
#include <mutex>
#include <thread>
#include <vector>

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace BX::Network::test {

/// An attacker between a client and its server. Records all datagrams. Before each datagram of the client, sends the
/// server a copy with one wrong bit.
class TamperingRelay {
public:
    explicit TamperingRelay(const std::string& serverUrl) : m_server(LocalAddress(Uri::Parse(serverUrl).Port)) {
        sockaddr_in address = LocalAddress(0);
        socklen_t size = sizeof address;
        bind(m_toClient, reinterpret_cast<const sockaddr*>(&address), size);
        getsockname(m_toClient, reinterpret_cast<sockaddr*>(&address), &size);
        Url = "rudp://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
        m_thread = std::thread([this] { RunRelay(); });
    }
    ~TamperingRelay() {
        m_isStopping = true;
        m_thread.join();
        close(m_toClient);
        close(m_toServer);
    }

    std::string Url; ///< the address for the client

    /// True if the text could be read in a datagram.
    bool HasSeenText(const std::string& text) const {
        const std::lock_guard guard(m_mutex);
        return std::ranges::any_of(m_datagrams,
                                   [&](const auto& datagram) { return datagram.find(text) != datagram.npos; });
    }
    /// Returns the first datagram of the first client.
    std::string FirstDatagram() const {
        const std::lock_guard guard(m_mutex);
        return m_datagrams.at(0);
    }
    /// Sends a datagram to the server, from the same address as the relayed ones.
    void SendToServer(const std::string& datagram) const { Send(m_toServer, datagram, m_server); }
    /// Sends all recorded datagrams to the server, from another address.
    void ReplayToServer() const {
        const int other = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
        const std::lock_guard guard(m_mutex);
        for (const std::string& datagram : m_datagrams) Send(other, datagram, m_server);
        close(other);
    }

    /// Sends a server datagrams that are longer than it accepts.
    static void SendOversized(const std::string& serverUrl, int count) {
        const int stranger = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
        for (int i = 0; i < count; ++i)
            Send(stranger, std::string(5000, 'x'), LocalAddress(Uri::Parse(serverUrl).Port));
        close(stranger);
    }

private:
    static sockaddr_in LocalAddress(uint16_t port) {
        return {.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    }
    static void Send(int from, const std::string& datagram, const sockaddr_in& to) {
        sendto(from, datagram.data(), datagram.size(), 0, reinterpret_cast<const sockaddr*>(&to), sizeof to);
    }
    std::string Receive(int at, sockaddr_in& sender) {
        std::string datagram(4096, 0);
        socklen_t size = sizeof sender;
        datagram.resize(size_t(std::max<ssize_t>(
            recvfrom(at, datagram.data(), datagram.size(), 0, reinterpret_cast<sockaddr*>(&sender), &size), 0)));
        const std::lock_guard guard(m_mutex);
        m_datagrams.push_back(datagram);
        return datagram;
    }
    void RunRelay() {
        sockaddr_in client{}, server{};
        while (!m_isStopping) {
            pollfd polled[] = {{m_toClient, POLLIN, 0}, {m_toServer, POLLIN, 0}};
            poll(polled, 2, 5);
            if (polled[0].revents & POLLIN) {
                const std::string datagram = Receive(m_toClient, client);
                std::string changed = datagram;
                changed[m_tamperedCount++ % changed.size()] ^= 1;
                Send(m_toServer, changed, m_server);
                Send(m_toServer, datagram, m_server);
            }
            if (polled[1].revents & POLLIN) Send(m_toClient, Receive(m_toServer, server), client);
        }
    }

    const int m_toClient = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const int m_toServer = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const sockaddr_in m_server;
    size_t m_tamperedCount = 0;
    mutable std::mutex m_mutex;
    std::vector<std::string> m_datagrams;
    std::atomic<bool> m_isStopping = false;
    std::thread m_thread;
};

}
