#pragma once

#include "net/connections/ClientNetworkConnection.h"

namespace BX::Network {

/// The connections to a server that weren't let in yet. Limits their number and how long they may take. Not
/// thread-safe.
class Strangers {
public:
    Strangers(size_t most, base::TimeSpan patience) : m_most(most), m_patience(patience) {}

    void Add(base::Ref<ClientNetworkConnection> stranger);
    /// Called when the client has been let in or has disconnected.
    void Remove(const ClientNetworkConnection& connection);
    /// Disconnects the oldest ones above the limits. Has to be called regularly.
    void SendAway();

private:
    struct Stranger {
        base::Ref<ClientNetworkConnection> Connection;
        base::TimeSpan Since;
    };
    const size_t m_most;
    const base::TimeSpan m_patience;
    std::deque<Stranger> m_all;
};

}
