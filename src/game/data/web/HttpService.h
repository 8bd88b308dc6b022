#pragma once

#include <string>
#include <string_view>

namespace HTTP {

/// The service that stays up while the game's servers are down.
struct Service {
    static std::string GetServiceUrl(std::string_view relativePath);
    /// Blocks the thread until the service has answered. Throws when it can't be asked.
    static bool IsMaintenanceServer();
};

}
