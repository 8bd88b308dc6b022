#pragma once

#include <optional>
#include <string>

namespace engine {

/// SDL speaks to the desktop's bus while it starts, and waits for minutes when that says nothing. As long as this
/// lives, such a bus can't be found. Main thread only.
class DesktopBus {
public:
    DesktopBus();
    DesktopBus(const DesktopBus&) = delete;
    ~DesktopBus();

    /// It lets programs in, and doesn't answer them.
    static bool IsSilent();

private:
    const bool m_isHidden = IsSilent();
    std::optional<std::string> m_address; // while it is hidden
};

}
