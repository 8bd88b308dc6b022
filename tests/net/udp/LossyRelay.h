#pragma once

#include "net/core/Uri.h"

#include <atomic>
#include <random>
#include <thread>

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace BX::Network::test {

/// A bad connection between one client and a server, both on this machine: the same percentage of datagrams is lost,
/// delayed and duplicated.
class LossyRelay {
public:
    /// Clients use IPv4 or, with AF_INET6, IPv6.
    LossyRelay(const std::string& serverUrl, uint32_t lostPercent, uint32_t seed = 1, int family = AF_INET)
        : m_endpoints{Endpoint(family), Endpoint(AF_INET)}, m_lostPercent(lostPercent), m_random(seed) {
        m_endpoints[0].PeerAddress = AddressOf(0, family); // the relay's own address, until a client connects
        socklen_t size = sizeof(sockaddr_in6);
        bind(m_endpoints[0].Socket, reinterpret_cast<sockaddr*>(&m_endpoints[0].PeerAddress), size);
        getsockname(m_endpoints[0].Socket, reinterpret_cast<sockaddr*>(&m_endpoints[0].PeerAddress), &size);
        Url = (family == AF_INET ? "rudp://127.0.0.1:" : "rudp://[::1]:") +
              std::to_string(ntohs(m_endpoints[0].PeerAddress.sin6_port)) + "/";
        m_endpoints[1].PeerAddress = AddressOf(Uri::Parse(serverUrl).Port, AF_INET);
        m_thread = std::thread([this] { RunRelay(); });
    }
    ~LossyRelay() {
        m_isStopping = true;
        m_thread.join();
        for (const Endpoint& end : m_endpoints) close(end.Socket);
    }

    std::string Url; ///< the address for the client
    /// Sets the percentage of datagrams that are lost from now on.
    void SetLostPercent(uint32_t percent) { m_lostPercent = percent; }

private:
    struct Endpoint {
        explicit Endpoint(int family) : Socket(socket(family, SOCK_DGRAM | SOCK_CLOEXEC, 0)) {}
        int Socket;
        sockaddr_in6 PeerAddress{}; ///< the client or the server; IPv4 addresses have the port at the same offset
        std::string DelayedDatagram{};
        void Send(const std::string& datagram) const {
            sendto(Socket, datagram.data(), datagram.size(), 0, reinterpret_cast<const sockaddr*>(&PeerAddress),
                   sizeof PeerAddress);
        }
    };

    static sockaddr_in6 AddressOf(uint16_t port, int family) {
        sockaddr_in6 address{.sin6_family = sa_family_t(family), .sin6_port = htons(port)};
        address.sin6_addr = in6addr_loopback;
        if (family == AF_INET) reinterpret_cast<sockaddr_in&>(address).sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        return address;
    }

    void RunRelay() {
        while (!m_isStopping) {
            pollfd polled[] = {{m_endpoints[0].Socket, POLLIN, 0}, {m_endpoints[1].Socket, POLLIN, 0}};
            poll(polled, 2, 1);
            for (size_t i = 0; i < 2; ++i) {
                Endpoint& to = m_endpoints[1 - i];
                if (polled[i].revents & POLLIN)
                    Relay(Receive(m_endpoints[i]), to);
                else if (!to.DelayedDatagram.empty())
                    to.Send(std::exchange(to.DelayedDatagram, {}));
            }
        }
    }
    /// Returns an empty text for datagrams of other senders: clients of earlier tests may still send their goodbye to
    /// this port.
    static std::string Receive(Endpoint& from) {
        std::string datagram(4096, 0);
        sockaddr_in6 sender{};
        socklen_t size = sizeof sender;
        datagram.resize(
            recvfrom(from.Socket, datagram.data(), datagram.size(), 0, reinterpret_cast<sockaddr*>(&sender), &size));
        const bool isConnecting =
            (datagram[0] & 0x0F) == 0x0F && datagram[1] == '\xFF'; // the server hasn't numbered the client yet
        if (isConnecting) from.PeerAddress = sender;
        return sender.sin6_port == from.PeerAddress.sin6_port ? datagram : "";
    }
    void Relay(std::string datagram, Endpoint& to) {
        const uint32_t chance = m_random() % 100, lost = m_lostPercent;
        if (datagram.empty() || chance < lost) return;
        if (chance < 2 * lost && to.DelayedDatagram.empty()) {
            to.DelayedDatagram = std::move(datagram);
            return;
        }
        to.Send(datagram);
        if (chance < 3 * lost) to.Send(datagram);
        if (!to.DelayedDatagram.empty()) to.Send(std::exchange(to.DelayedDatagram, {}));
    }

    Endpoint m_endpoints[2]; // towards the client and towards the server
    std::atomic<uint32_t> m_lostPercent;
    std::mt19937 m_random;
    std::atomic<bool> m_isStopping = false;
    std::thread m_thread;
};

}
