#include "net/connections/Strangers.h"

#include "async/TaskFunctions.h"
#include "base/Clock.h"

namespace BX::Network {

void Strangers::Add(base::Ref<ClientNetworkConnection> stranger) {
    m_all.push_back({std::move(stranger), base::Clock::Device().Elapsed()});
    SendAway();
}

void Strangers::Remove(const ClientNetworkConnection& connection) {
    std::erase_if(m_all, [&](const Stranger& stranger) { return stranger.Connection == &connection; });
}

/// Aborts the connections without a handshake, since a client that reads nothing could otherwise keep its place.
void Strangers::SendAway() {
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    while (!m_all.empty() && (m_all.size() > m_most || now - m_all.front().Since > m_patience)) {
        const base::Ref<ClientNetworkConnection> first = std::move(m_all.front().Connection);
        m_all.pop_front();
        Duskel::Async::Ignore(first->DisposeAsync());
    }
}

}
