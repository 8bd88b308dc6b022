#include "engine/app/DesktopBus.h"

#include <cstdlib>
#include <cstring>

#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace engine {

static constexpr const char* AddressVariable = "DBUS_SESSION_BUS_ADDRESS";

/// The path of the bus's socket; abstract names begin with a zero byte. Empty if it isn't a local socket.
static std::string BusSocketPath() {
    const char* const address = std::getenv(AddressVariable);
    if (!address) {
        const char* const folder = std::getenv("XDG_RUNTIME_DIR");
        return folder ? std::string(folder) + "/bus" : "";
    }
    const std::string_view text = address;
    for (const auto& [kind, start] : {std::pair("unix:path=", ""), {"unix:abstract=", "@"}})
        if (text.starts_with(kind)) {
            const size_t begin = std::strlen(kind);
            std::string name = start + std::string(text.substr(begin, text.find_first_of(",;", begin) - begin));
            if (name.starts_with("@")) name[0] = '\0';
            return name;
        }
    return "";
}

/// Requests the authentication methods, which a working bus answers within milliseconds.
bool DesktopBus::IsUnresponsive() {
    constexpr int Timeout = 40; // ms
    constexpr char Question[] = "\0AUTH\r\n";
    const std::string name = BusSocketPath();
    sockaddr_un address{.sun_family = AF_UNIX};
    if (name.empty() || name.size() >= sizeof address.sun_path) return false;
    name.copy(address.sun_path, name.size());
    const int bus = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    const auto size = socklen_t(offsetof(sockaddr_un, sun_path) + name.size());
    bool isSilent = false;
    if (connect(bus, reinterpret_cast<const sockaddr*>(&address), size) != 0) {
        isSilent = errno == EAGAIN; // its connection queue is full
    } else {
        pollfd answer{bus, POLLIN, 0};
        isSilent = send(bus, Question, sizeof Question - 1, MSG_NOSIGNAL) > 0 && poll(&answer, 1, Timeout) == 0;
    }
    close(bus);
    return isSilent;
}

DesktopBus::DesktopBus() {
    if (!m_isHidden) return;
    if (const char* const address = std::getenv(AddressVariable)) m_address = address;
    setenv(AddressVariable, "unix:path=/dev/null", true);
}

/// Restores the address for child processes, which may wait longer.
DesktopBus::~DesktopBus() {
    if (!m_isHidden) return;
    if (m_address)
        setenv(AddressVariable, m_address->c_str(), true);
    else
        unsetenv(AddressVariable);
}

}
