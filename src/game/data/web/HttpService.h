#pragma once

#include <chrono>
#include <string>
#include <string_view>

namespace HTTP {

/// The service that stays available while the game's servers are down.
struct Service {
    static std::string GetServiceUrl(std::string_view relativePath);
    static constexpr std::chrono::seconds MaintenanceRequestTimeout{30};
    /// Returns whether the game's servers are down for maintenance. Blocks the thread until the service has responded.
    /// Throws if the service can't be reached or doesn't respond in time.
    static bool IsMaintenanceServer();
};

}
