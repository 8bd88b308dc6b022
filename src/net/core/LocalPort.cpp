#include "net/core/LocalPort.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace BX::Network {

int Listen(uint16_t port) {
    const int handle = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    const int yes = 1; // connections of those who had the port before may still be ending
    setsockopt(handle, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    const sockaddr_in address{
        .sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    if (bind(handle, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 && listen(handle, 128) == 0)
        return handle;
    const int error = errno;
    close(handle);
    if (error == EADDRINUSE) throw PortTakenException("Another program uses port " + std::to_string(port) + ".");
    ThrowSocketError(error);
}

std::optional<int> TryAccept(Socket& listening) {
    const int client = accept4(listening.Handle(), nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (client >= 0) return client;
    if (errno != EAGAIN) listening.WakeAfter(std::chrono::milliseconds(100)); // there may be room for one more then
    return std::nullopt;
}

std::string UrlOf(const Socket& listening) {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    getsockname(listening.Handle(), reinterpret_cast<sockaddr*>(&address), &size);
    return "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
}

}
