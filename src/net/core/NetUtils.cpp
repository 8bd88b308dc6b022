/*
 * Hands out process-wide IDs without a lock, and logs network errors.
 */
#include "net/core/NetUtils.h"

#include "base/Errors.h"
#include "logging/Logger.h"

namespace BX::Network {

int32_t NetUtils::GetNextID() {
    static std::atomic<int32_t> next = 1;
    int32_t id = next;
    // A failed exchange loads the current value into id, so the limit is checked again before each
    // attempt.
    do {
        if (id == std::numeric_limits<int32_t>::max()) throw base::Exception("we all die!"); // no IDs are left
    } while (!next.compare_exchange_weak(id, id + 1));
    return id;
}

void NetUtils::LogErrorOrThrowException(ServerNetworkError error, std::string_view message) {
    Core::Logger::LogError(base::Format("ServerNetworkError '{0}' with message '{1}'", error, message));
}

}
