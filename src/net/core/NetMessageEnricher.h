#pragma once

#include "logging/LogEvent.h"
#include "net/core/CmdDesc.h"

namespace BX::Network {

/// Adds the property "NetMessage" to log lines about a message: its class and delivery and, if the class has
/// LogDetailed, its content. Leaves out secret members.
class NetMessageEnricher : public Aldermoor::Logging::LogEventEnricher {
public:
    explicit NetMessageEnricher(base::Ref<const CmdDesc> message) : m_message(std::move(message)) {}
    void Enrich(Aldermoor::Logging::LogEvent& event) const override;

private:
    const base::Ref<const CmdDesc> m_message;
};

}
