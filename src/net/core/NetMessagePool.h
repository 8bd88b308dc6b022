#pragma once

#include "net/core/CmdDesc.h"
#include "net/core/ObjectPoolCore.h"

namespace BX::Network {

/// The idle messages of one class. Thread-safe.
class NetMessagePool {
public:
    /// The counts start at the last reset.
    struct PoolStats {
        int64_t PoolSize = 0;     ///< the maximum number of idle messages
        int64_t CreatedCount = 0; ///< messages created because none was idle
        int64_t DeniedCount = 0;  ///< returned messages that were freed because the pool was full
        RECORD(PoolStats)
    };

    explicit NetMessagePool(const NetMessageTypeInfo& type) : m_type(type), m_pool(type.PoolSize) {}

    base::Ref<CmdDesc> Rent();
    /// Called when the last reference to a message is released.
    void Return(CmdDesc& message) noexcept;

    PoolStats Stats() const noexcept { return {m_type.PoolSize, m_createdCount, m_deniedCount}; }
    /// Frees the idle messages. Messages in use still return to this pool.
    void Reset() noexcept;

private:
    const NetMessageTypeInfo& m_type;
    ObjectPoolCore<CmdDesc> m_pool;
    std::atomic<int64_t> m_createdCount = 0;
    std::atomic<int64_t> m_deniedCount = 0;
};

}
