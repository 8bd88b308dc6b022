#pragma once

#include <optional>
#include <string>

namespace engine {

/// Hides an unresponsive desktop bus while this exists. SDL connects to the bus during start-up, and would wait for
/// minutes for an answer. Main thread only.
class DesktopBus {
public:
    DesktopBus();
    DesktopBus(const DesktopBus&) = delete;
    ~DesktopBus();

    /// True if the bus accepts connections but doesn't answer.
    static bool IsUnresponsive();

private:
    const bool m_isHidden = IsUnresponsive();
    std::optional<std::string> m_address; // the original address while the bus is hidden
};

}
