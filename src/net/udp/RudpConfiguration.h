#pragma once

#include "base/DateTime.h"
#include "net/udp/DatagramSeal.h"

#include <string>

namespace BX::Network::Rudp {

/// A bad network, to try things on: what happens to each datagram, in either direction.
struct SimulationOptions {
    float Loss = 0;             ///< the share that never arrives
    float DuplicatesChance = 0; ///< and the share that arrives twice
    base::TimeSpan MinimumLatency;
    base::TimeSpan RandomLatency; ///< as much more at the most, so that later ones overtake

    bool operator==(const SimulationOptions&) const = default;
};

struct RudpConfiguration {
    std::string Url; ///< "rudp://host:port": the server
    /// A peer that says nothing for as long has gone.
    base::TimeSpan ConnectionTimeout = base::TimeSpan::FromSeconds(10);
    /// After as much silence this side asks whether the other is still there.
    base::TimeSpan KeepAliveInterval = base::TimeSpan::FromSeconds(5);
    int32_t MaximumTransmissionUnit = 1408;    ///< the size of the largest datagram
    int32_t MaximumConnections = 32;           ///< of a server
    Rudp::SimulationOptions SimulationOptions; ///< of a client

    // What goes over a network is encrypted, see DatagramSeal. Both ends name the same purpose.
    std::string Secret;                       ///< of a client; empty: it isn't encrypted
    base::Ref<const DatagramSecrets> Secrets; ///< of a server's clients; null: it isn't encrypted
    std::string Purpose;
};

}
