#include "net/core/NetMessageRaw.h"

#include "base/Limits.h"
#include "net/core/ObjectPoolCore.h"

namespace BX::Network {

namespace {
/// Larger buffers are freed when a message returns to the pool.
constexpr size_t MaxKeptSize = 64 << 10;

/// Never destroyed, since other threads may still send while the process ends.
ObjectPoolCore<NetMessageRaw>& Pool() {
    static auto& pool = *new ObjectPoolCore<NetMessageRaw>;
    return pool;
}
}

constinit std::atomic<size_t> NetMessageRaw::MaxReceivedSize = base::Limits::Message;

base::Ref<NetMessageRaw> NetMessageRaw::Rent(Network::DeliveryMethod deliveryMethod, int32_t sequenceChannel) {
    NetMessageRaw* idle = Pool().MayGet();
    auto raw = idle ? base::Ref<NetMessageRaw>::Adopt(idle) : base::Make<NetMessageRaw>();
    raw->DeliveryMethod = deliveryMethod;
    raw->SequenceChannel = sequenceChannel;
    return raw;
}

void NetMessageRaw::OnUnreferenced() const noexcept {
    auto& self = const_cast<NetMessageRaw&>(*this);
    if (self.Bytes.Size() > MaxKeptSize) self.Bytes = base::BinaryWriter();
    self.Bytes.Clear();
    self.Revive();
    if (!Pool().TryReturn(&self)) delete this;
}

}
