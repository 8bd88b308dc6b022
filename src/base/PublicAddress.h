#pragma once

struct sockaddr;

namespace base {

/// True if the address is on the public internet: not this machine, not its local network, and not any other private
/// network.
bool IsPublicAddress(const sockaddr& address);

}
