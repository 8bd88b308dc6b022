#pragma once

#include "logging/LogEvent.h"

namespace BX::Network {

/// Adds "NetConnection" to the log lines of one connection: its "Id", and what its class knows besides.
class NetworkConnectionEnricher : public Aldermoor::Logging::LogEventEnricher {
public:
    explicit NetworkConnectionEnricher(int64_t connectionId) noexcept : m_connectionId(connectionId) {}
    void Enrich(Aldermoor::Logging::LogEvent& event) const final;

protected:
    /// Adds what holds at this moment. Called by any thread that logs, also when the connection has gone.
    virtual void GetProperties(base::Json& properties) const {}

private:
    const int64_t m_connectionId;
};

}
