#pragma once

#include "net/connections/ClientNetworkConnection.h"

/// Sends pings to the server at the other end of a connection and measures the time until the answers. A server that
/// doesn't answer in time counts as disconnected.
class PingTracker final : public base::Object {
public:
    /// The time between two pings.
    static inline base::TimeSpan PingUpdateInterval = std::chrono::seconds(10);

    /// The tracker calls `onTimeout` once and then stops.
    PingTracker(base::Ref<BX::Network::ClientNetworkConnection> connection, base::TimeSpan timeout, Handler<> onTimeout)
        : m_connection(std::move(connection)), m_timeout(timeout), m_onTimeout(std::move(onTimeout)) {}
    void Start() { MeasureAsync(m_stop.Token()); }
    void Dispose() { m_stop.Cancel(); }

    /// The average in milliseconds. It increases while an answer is late.
    int64_t Time() const;
    void AddPingTimeEntry(int64_t milliseconds);

private:
    static constexpr int32_t PingEntryCount = 3; // in the average
    Duskel::Async::FireAndForget MeasureAsync(base::CancellationToken token);
    Duskel::Async::Task<> PingAsync(base::CancellationToken token);

    const base::Ref<BX::Network::ClientNetworkConnection> m_connection;
    const base::TimeSpan m_timeout;
    const Handler<> m_onTimeout;
    base::CancellationSource m_stop;
    BXList<int64_t> m_entries; // the oldest first
    int64_t m_averageTime = 1;
    std::optional<base::DateTime> m_pingSentTime; // set while an answer is missing
};
