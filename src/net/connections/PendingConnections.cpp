/*
 * Keeps connections in the order in which they were added, so the front one has waited longest and
 * CloseOldest can stop at the first that is within both limits.
 */
#include "net/connections/PendingConnections.h"

#include "async/TaskFunctions.h"
#include "base/Clock.h"

namespace BX::Network {

void PendingConnections::Add(base::Ref<ClientNetworkConnection> connection) {
    m_connections.push_back({std::move(connection), base::Clock::Device().Elapsed()});
    CloseOldest();
}

void PendingConnections::Remove(const ClientNetworkConnection& connection) {
    std::erase_if(m_connections, [&](const PendingConnection& pending) { return pending.Connection == &connection; });
}

/// Aborts the connections, since closing them would take longer if a client reads nothing.
void PendingConnections::CloseOldest() {
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    // With a maximum of 2, adding a third connection drops the first; one that has waited exactly
    // the timeout stays.
    while (!m_connections.empty() &&
           (m_connections.size() > m_maxCount || now - m_connections.front().Since > m_timeout)) {
        const base::Ref<ClientNetworkConnection> first = std::move(m_connections.front().Connection);
        m_connections.pop_front();
        Duskel::Async::Ignore(first->DisposeAsync());
    }
}

}
