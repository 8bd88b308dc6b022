#pragma once

#include "net/connections/ClientNetworkConnection.h"

namespace BX::Network {

/// Who has connected to a server and was not let in yet: of those, a few have a place, and not for ever. One thread.
class Strangers {
public:
    Strangers(size_t most, base::TimeSpan patience) : m_most(most), m_patience(patience) {}

    void Add(base::Ref<ClientNetworkConnection> stranger);
    /// Somebody knows him now, or he has gone.
    void Remove(const ClientNetworkConnection& connection);
    /// The first who came are the first to go. To be called now and then.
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
