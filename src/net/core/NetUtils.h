#pragma once

#include "base/Enum.h"

#include <atomic>
#include <cstdint>
#include <string_view>

namespace BX::Network {

/// Numbers all connections of the process, and all requests, starting at 1.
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
    /// Has no effect: connections use IPv4 and IPv6 addresses either way.
    static inline bool UseDeprecatedIPv6Check = false;

    /// Returns 1, 2, 3 and so on, independently of Sequences. Throws when no numbers are left.
    static int32_t GetNextID();
    /// Only logs the error; it never throws.
    static void LogErrorOrThrowException(ServerNetworkError error, std::string_view message);
};

}
