#pragma once

#include "base/Enum.h"

#include <atomic>
#include <cstdint>
#include <string_view>

namespace BX::Network {

/// Numbers that no two connections, or requests, of the process share. The first is 1.
class Sequences {
public:
    static int64_t NextConnectionId() noexcept { return ++s_lastConnectionId; }
    static int64_t NextRequestId() noexcept { return ++s_lastRequestId; }

private:
    static inline std::atomic<int64_t> s_lastConnectionId = 0;
    static inline std::atomic<int64_t> s_lastRequestId = 0;
};

ENUM(ServerNetworkError, int32_t, Unknown, Shutdown, NoSuchClient, ClientAlreadyExist, Connecting)

struct NetUtils {
    /// Kept for the settings that switch it. Connections go to the addresses of both kinds either way.
    static inline bool UseDeprecatedIPv6Check = false;

    /// A new number for a session on this device, from 1 on. Throws when none is left.
    static int32_t GetNextID();
    /// Only writes to the log, and throws nothing.
    static void LogErrorOrThrowException(ServerNetworkError error, std::string_view message);
};

}
