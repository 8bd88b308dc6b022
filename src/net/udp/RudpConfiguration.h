#pragma once

#include "base/DateTime.h"

#include <string>

namespace BX::Network::Rudp {

struct RudpConfiguration {
    std::string Url; ///< "rudp://host:port": the server
    /// A peer that says nothing for as long has gone.
    base::TimeSpan ConnectionTimeout = base::TimeSpan::FromSeconds(10);
    /// After as much silence this side asks whether the other is still there.
    base::TimeSpan KeepAliveInterval = base::TimeSpan::FromSeconds(5);
    int32_t MaximumTransmissionUnit = 1408; ///< the size of the largest datagram
    int32_t MaximumConnections = 32;        ///< of a server
};

}
