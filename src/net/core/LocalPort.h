#pragma once

#include "base/Errors.h"
#include "net/core/Socket.h"

namespace BX::Network {

BASE_EXCEPTION(PortTakenException, base::IOException, "Another program uses the port.")

/// Opens a TCP port, by default for programs on this machine alone, and takes up to 128 who wait. 0 is any free one;
/// throws PortTakenException when somebody else has it. The handle is for a Socket.
int Listen(uint16_t port = 0, const IpAddress& address = IpAddress::Parse("127.0.0.1"));
/// Where friends on other machines find the servers, unless they are told another port.
inline constexpr uint16_t FriendsPort = 8470;
/// Throws base::Exception with a sentence for the user if other machines can't reach this one at the address, or if
/// another program uses the port there.
void RequireReachable(const std::string& address, uint16_t port = 0);
/// The next one who connects, as a handle. None while nobody does: then wait until the port is readable.
std::optional<int> TryAccept(Socket& listening);
/// The address at the other end of a connection.
IpAddress PeerOf(int socket);
/// "http://127.0.0.1:40123"
std::string UrlOf(const Socket& listening);

}
