#pragma once

#include "logging/LogEvent.h"

namespace BX::Network {

/// Adds the property "NetConnection" to the log lines of a connection: its "Id", and whatever the derived class adds.
class NetworkConnectionEnricher : public Aldermoor::Logging::LogEventEnricher {
public:
    explicit NetworkConnectionEnricher(int64_t connectionId) noexcept : m_connectionId(connectionId) {}
    void Enrich(Aldermoor::Logging::LogEvent& event) const final;

protected:
    /// Adds the current properties. Called on any thread that logs, even after the connection has been destroyed.
    virtual void GetProperties(base::Json& properties) const {}

private:
    const int64_t m_connectionId;
};

}
