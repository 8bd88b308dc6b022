#pragma once

#include "net/connections/ClientNetworkConnection.h"

// Shared by the source files of ClientNetworkConnection.

namespace BX::Network {

/// An action that runs between messages, in the same queue.
struct ClientNetworkConnection::ExternalAction : Duskel::Async::LightweightTask<bool> {
    explicit ExternalAction(Action action = {}) : m_action(std::move(action)) {}
    virtual Duskel::Async::Task<> Run(ClientNetworkConnection& connection) { return m_action(connection); }

private:
    const Action m_action;
};

/// Returns whether only the newest message of a class is kept while such messages wait.
inline bool IsReplaceable(DeliveryMethod method, NetMessageSendModes modes) {
    return !IsOrdered(method) && HasAnyFlag(modes, NetMessageSendModes::PreserveNewest);
}

}
