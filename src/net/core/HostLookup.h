#pragma once

#include "async/Task.h"
#include "net/core/IpAddress.h"

#include <vector>

namespace BX::Network {

/// The addresses of a host, in the order in which the system would try them. The host may be an address itself.
/// Fails with IOException when there are none. Cancelling ends the wait only.
Duskel::Async::Task<std::vector<IpAddress>> LookUpHostAsync(std::string host, base::CancellationToken token);

}
