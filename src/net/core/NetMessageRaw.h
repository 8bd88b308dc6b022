#pragma once

#include "base/BinaryWriter.h"
#include "net/core/NetMessageTypeInfo.h"

namespace BX::Network {

/// A serialised message on its way between a connection and its transport. Pooled: returns to the pool when the last
/// base::Ref is released.
class NetMessageRaw : public base::Object {
public:
    /// The maximum size of a received message, both as transmitted and after decompression. Transports stop reading at
    /// this size.
    static std::atomic<size_t> MaxReceivedSize;

    static base::Ref<NetMessageRaw> Rent(Network::DeliveryMethod deliveryMethod, int32_t sequenceChannel);

    base::BinaryWriter Bytes;
    Network::DeliveryMethod DeliveryMethod{};
    int32_t SequenceChannel = 0;

private:
    void OnUnreferenced() const noexcept override;
};

}
