#pragma once

#include <chrono>
#include <string>
#include <string_view>

namespace HTTP {

/// The service that stays up while the game's servers are down.
struct Service {
    static std::string GetServiceUrl(std::string_view relativePath);
    static constexpr std::chrono::seconds MaintenanceQuestionLimit{30};
    /// Blocks the thread until the service has answered. Throws when it can't be asked, or takes longer.
    static bool IsMaintenanceServer();
};

}
