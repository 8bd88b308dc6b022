/*
 * Recycles message objects per class. Rent takes an idle message or creates one, and Return resets
 * it, then keeps or frees it. Rent counts creations and Return counts refusals; the module's reset
 * logs both and starts them again at zero.
 */
#include "net/core/NetMessagePool.h"

#include "base/Describe.h"
#include "net/core/NetUtils.h"

namespace BX::Network {

using PoolStats = NetMessagePool::PoolStats;
DESCRIBE(PoolStats, PoolSize, CreatedCount, DeniedCount)

base::Ref<CmdDesc> NetMessagePool::Rent() {
    CmdDesc* message = m_pool.MayGet();
    if (!message) {
        message = m_type.Type.New<CmdDesc>();
        message->m_typeInfo = &m_type;
        ++m_createdCount;
    }
    // Also set on reused messages, so a channel chosen for an earlier use doesn't carry over.
    message->DeliveryMethod = m_type.DefaultDeliveryMethod;
    message->SequenceChannel = m_type.DefaultSequenceChannel;
    return base::Ref<CmdDesc>::Adopt(message);
}

void NetMessagePool::Return(CmdDesc& message) noexcept {
    // Must come before TryReturn: once the message is in the pool, another thread may rent it.
    message.Reset();
    if (m_pool.TryReturn(&message)) return;
    ++m_deniedCount;
    delete &message;
}

void NetMessagePool::Reset() noexcept {
    while (CmdDesc* message = m_pool.MayGet()) delete message;
    m_createdCount = m_deniedCount = 0;
}

namespace NetMessageModule {

base::Ref<CmdDesc> RentNetMessage(const NetMessageTypeInfo& type) {
    base::Ref<CmdDesc> message = type.Pool->Rent();
    if (ICmdRequestDesc* request = message->AsRequestOrAnswer()) request->SetRequestID(Sequences::NextRequestId());
    return message;
}

void ResetNetMessagePool() {
    for (const auto& type : EnumerateNetMessageTypeInfos()) {
        const PoolStats stats = type->Pool->Stats();
        type->Pool->Reset();
        if (stats.CreatedCount == 0) continue;
        // With a PoolSize of 2, a third creation gives a warning even if no message was denied;
        // two creations and no denial are just information.
        const bool isTooSmall = stats.DeniedCount > 0 || stats.CreatedCount > stats.PoolSize;
        AotLog::Logger().Write(isTooSmall ? LogEventLevel::Warning : LogEventLevel::Information,
                               "Pool of message {NetMessageType} has stats {@PoolStats}.", type->Type.Name(), stats);
    }
    AotLog::Information("Network message pool was reseted.");
}

}

}
