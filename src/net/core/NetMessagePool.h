#pragma once

#include "net/core/CmdDesc.h"
#include "net/core/ObjectPoolCore.h"

namespace BX::Network {

/// The idle messages of one class. Any thread.
class NetMessagePool {
public:
    /// Since the last reset.
    struct PoolStats {
        int64_t PoolSize = 0;
        int64_t CreatedCount = 0; ///< messages that had to be made, as none was idle
        int64_t DeniedCount = 0;  ///< messages that came back to a full pool and were freed
        RECORD(PoolStats)
    };

    explicit NetMessagePool(const NetMessageTypeInfo& type) : m_type(type), m_idle(type.PoolSize) {}

    base::Ref<CmdDesc> Rent();
    /// Takes a message that nobody refers to any more.
    void Return(CmdDesc& message) noexcept;

    PoolStats Stats() const noexcept { return {m_type.PoolSize, m_createdCount, m_deniedCount}; }
    /// Frees the idle messages. Those that are out come back here all the same.
    void Reset() noexcept;

private:
    const NetMessageTypeInfo& m_type;
    ObjectPoolCore<CmdDesc> m_idle;
    std::atomic<int64_t> m_createdCount = 0;
    std::atomic<int64_t> m_deniedCount = 0;
};

}
