#pragma once

#include "net/connections/ClientNetworkConnection.h"

namespace BX::Network {

/// The connections of clients that haven't logged in to a server yet. Limits their number and how long they may take.
/// Not thread-safe.
class PendingConnections {
public:
    PendingConnections(size_t maximum, base::TimeSpan timeout) : m_maxCount(maximum), m_timeout(timeout) {}

    void Add(base::Ref<ClientNetworkConnection> connection);
    /// Called when the client has logged in or disconnected.
    void Remove(const ClientNetworkConnection& connection);
    /// Disconnects the oldest ones if there are too many, and those that take too long. Has to be called regularly.
    void CloseOldest();

private:
    struct PendingConnection {
        base::Ref<ClientNetworkConnection> Connection;
        base::TimeSpan Since;
    };
    const size_t m_maxCount;
    const base::TimeSpan m_timeout;
    std::deque<PendingConnection> m_connections;
};

}
