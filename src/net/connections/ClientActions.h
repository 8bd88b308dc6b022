#pragma once

#include "net/connections/ClientNetworkConnection.h"

// What the sources of a client's connection share.

namespace BX::Network {

/// Runs between the messages, in the same queue.
struct ClientNetworkConnection::ExternalAction : Duskel::Async::LightweightTask<bool> {
    explicit ExternalAction(Action action = {}) : m_action(std::move(action)) {}
    virtual Duskel::Async::Task<> Run(ClientNetworkConnection& connection) { return m_action(connection); }

private:
    const Action m_action;
};

/// While such messages wait, only the newest one of a class counts.
inline bool IsReplaceable(DeliveryMethod method, NetMessageSendModes modes) {
    return !IsOrdered(method) && HasAnyFlag(modes, NetMessageSendModes::PreserveNewest);
}

}
