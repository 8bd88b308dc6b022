#pragma once

#include "net/core/NetMessageTypeInfo.h"

namespace BX::Network {

/// Is told the whole size of each message that a connection sends and receives, on the network thread or the pool, so
/// it must not wait. This class ignores it, which is what connections use unless somebody wants to know.
class INetTrafficConsumer {
public:
    virtual ~INetTrafficConsumer() = default;
    virtual void OnMessageSent(const NetMessageTypeInfo& type, int64_t size) {}
    virtual void OnMessageReceived(const NetMessageTypeInfo& type, int64_t size) {}
};

}
