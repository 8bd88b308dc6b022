#pragma once

#include "async/Task.h"
#include "net/core/IpAddress.h"

#include <vector>

namespace BX::Network {

/// Returns the addresses of a host, in the order in which the system would try them. The host may also be an address.
/// Fails with IOException if there are none. Cancelling only ends the wait.
Duskel::Async::Task<std::vector<IpAddress>> LookUpHostAsync(std::string host, base::CancellationToken token);

}
