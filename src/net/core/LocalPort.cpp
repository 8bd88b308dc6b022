#include "net/core/LocalPort.h"

#include "base/Format.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace BX::Network {

int Listen(uint16_t port, const IpAddress& address) {
    const int handle = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    const int reuseAddress = 1; // allows reusing the port while previous connections are still closing
    setsockopt(handle, SOL_SOCKET, SO_REUSEADDR, &reuseAddress, sizeof reuseAddress);
    sockaddr_in socketAddress{.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {}, .sin_zero = {}};
    std::memcpy(&socketAddress.sin_addr, address.Bytes().data(), sizeof socketAddress.sin_addr);
    if (bind(handle, reinterpret_cast<const sockaddr*>(&socketAddress), sizeof socketAddress) == 0 &&
        listen(handle, 128) == 0)
        return handle;
    const int error = errno;
    close(handle);
    if (error == EADDRINUSE) throw PortTakenException("Another program is using port " + std::to_string(port) + ".");
    ThrowSocketError(error);
}

void RequireReachable(const std::string& text, uint16_t port) {
    const auto address = IpAddress::TryParse(text);
    if (!address) throw base::Exception(base::Format("'{0}' isn't an IP address such as 192.168.1.20.", text));
    if (address->Bytes().size() != 4)
        throw base::Exception("The servers can't listen on IPv6 addresses. Choose an IPv4 address of this machine.");
    if (text == "127.0.0.1" || text == "0.0.0.0")
        throw base::Exception(base::Format("Other machines can't reach this one at {0}.", text));
    try {
        close(Listen(port, *address));
    } catch (const PortTakenException&) {
        throw;
    } catch (const base::IOException&) {
        throw base::Exception(base::Format("This machine doesn't have the address {0}.", text));
    }
}

std::optional<int> TryAccept(Socket& listening) {
    const int client = accept4(listening.Handle(), nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (client >= 0) return client;
    // After an error, such as too many open files, tries again soon.
    if (errno != EAGAIN) listening.WakeAfter(std::chrono::milliseconds(100));
    return std::nullopt;
}

static std::string HostOf(const sockaddr_in& address) {
    char host[INET_ADDRSTRLEN];
    return inet_ntop(AF_INET, &address.sin_addr, host, sizeof host);
}

IpAddress PeerOf(int socket) {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    getpeername(socket, reinterpret_cast<sockaddr*>(&address), &size);
    return IpAddress::Parse(HostOf(address));
}

std::string UrlOf(const Socket& listening) {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    getsockname(listening.Handle(), reinterpret_cast<sockaddr*>(&address), &size);
    return "http://" + HostOf(address) + ":" + std::to_string(ntohs(address.sin_port));
}

}
