#pragma once

struct sockaddr;

namespace base {

/// Whether an address leads to a machine somewhere in the world: not to this one, nor to its neighbours, nor into any
/// private network.
bool IsPublicAddress(const sockaddr& address);

}
