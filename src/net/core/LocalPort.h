#pragma once

#include "base/Errors.h"
#include "net/core/Socket.h"

namespace BX::Network {

BASE_EXCEPTION(PortTakenException, base::IOException, "Another program is using the port.")

/// Opens a TCP port, by default only for programs on this machine, with a backlog of 128 connections. Port 0 stands for
/// any free port. Throws PortTakenException if another program uses the port. Pass the returned handle to a Socket.
int Listen(uint16_t port = 0, const IpAddress& address = IpAddress::Parse("127.0.0.1"));
/// The default port at which friends on other machines reach the servers.
inline constexpr uint16_t FriendsPort = 8470;
/// Throws base::Exception with a text for the user if other machines can't reach this one at the address, or if another
/// program uses the port there.
void RequireReachable(const std::string& address, uint16_t port = 0);
/// Accepts the next connection and returns its handle. Returns nullopt if there is none; then wait until the socket is
/// readable.
std::optional<int> TryAccept(Socket& listening);
/// Returns the address of the other side.
IpAddress PeerOf(int socket);
/// "http://127.0.0.1:40123"
std::string UrlOf(const Socket& listening);

}
