#pragma once

#include "net/core/NetMessageTypeInfo.h"

namespace BX::Network {

/// Notified of the total size of each message that a connection sends or receives. Called on the network thread or in
/// the thread pool, so it must not block. This base class, which connections use by default, does nothing.
class INetTrafficConsumer {
public:
    virtual ~INetTrafficConsumer() = default;
    virtual void OnMessageSent(const NetMessageTypeInfo& type, int64_t size) {}
    virtual void OnMessageReceived(const NetMessageTypeInfo& type, int64_t size) {}
};

}
