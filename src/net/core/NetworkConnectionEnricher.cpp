/*
 * Gathers the connection's ID, then the derived class's properties, into one JSON value for the
 * log event.
 */
#include "net/core/NetworkConnectionEnricher.h"

#include "base/Json.h"

namespace BX::Network {

void NetworkConnectionEnricher::Enrich(Aldermoor::Logging::LogEvent& event) const {
    base::Json properties;
    properties.Set("Id", m_connectionId);
    GetProperties(properties);
    event.AddPropertyIfAbsent("NetConnection", std::move(properties));
}

}
