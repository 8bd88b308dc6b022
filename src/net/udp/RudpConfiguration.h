#pragma once

#include "base/DateTime.h"
#include "net/udp/DatagramSeal.h"

#include <string>

namespace BX::Network::Rudp {

/// Simulates a bad network for tests: what happens to each datagram, in both directions.
struct SimulationOptions {
    float Loss = 0;             ///< the fraction of lost datagrams
    float DuplicatesChance = 0; ///< the fraction of duplicated datagrams
    base::TimeSpan MinimumLatency;
    base::TimeSpan RandomLatency; ///< the maximum of a random additional latency, which reorders the datagrams

    bool operator==(const SimulationOptions&) const = default;
};

struct RudpConfiguration {
    std::string Url; ///< "rudp://host:port": the server's address
    /// How long a peer may be silent before the connection ends.
    base::TimeSpan ConnectionTimeout = base::TimeSpan::FromSeconds(10);
    /// How long the peer may be silent before this side sends a ping.
    base::TimeSpan KeepAliveInterval = base::TimeSpan::FromSeconds(5);
    int32_t MaximumTransmissionUnit = 1408;    ///< the maximum size of a datagram
    int32_t MaximumConnections = 32;           ///< only for servers
    Rudp::SimulationOptions SimulationOptions; ///< only for clients

    // Connections over a network are encrypted, see DatagramSeal. Both sides must use the same purpose.
    std::string Secret;                       ///< only for clients; if empty, no encryption
    base::Ref<const DatagramSecrets> Secrets; ///< the clients' secrets, only for servers; if null, no encryption
    std::string Purpose;
};

}
