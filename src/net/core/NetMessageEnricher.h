#pragma once

#include "logging/LogEvent.h"
#include "net/core/CmdDesc.h"

namespace BX::Network {

/// Adds "NetMessage" to the log lines about one message: its class and way, and its content if the class has
/// LogDetailed. Secret members are left out.
class NetMessageEnricher : public Aldermoor::Logging::LogEventEnricher {
public:
    explicit NetMessageEnricher(base::Ref<const CmdDesc> message) : m_message(std::move(message)) {}
    void Enrich(Aldermoor::Logging::LogEvent& event) const override;

private:
    const base::Ref<const CmdDesc> m_message;
};

}
