#pragma once

#include "base/BinaryWriter.h"
#include "net/core/NetMessageTypeInfo.h"

namespace BX::Network {

/// The bytes of one message on their way between a connection and its transport. Pooled: the last base::Ref that goes
/// gives it back.
class NetMessageRaw : public base::Object {
public:
    /// No peer may send a message that is larger, nor one that grows beyond it when its body is inflated. Transports
    /// stop reading there.
    static std::atomic<size_t> MaxReceivedSize;

    static base::Ref<NetMessageRaw> Rent(Network::DeliveryMethod deliveryMethod, int32_t sequenceChannel);

    base::BinaryWriter Bytes;
    Network::DeliveryMethod DeliveryMethod{};
    int32_t SequenceChannel = 0;

private:
    void OnUnreferenced() const noexcept override;
};

}
