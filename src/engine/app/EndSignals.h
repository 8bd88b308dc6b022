#pragma once

namespace engine {

/// Notices when the system or the terminal asks the program to exit, so that it can shut down cleanly. A second signal
/// terminates it immediately.
class EndSignals {
public:
    EndSignals();
    EndSignals(const EndSignals&) = delete;
    ~EndSignals();

    static bool HaveCome() noexcept;
};

}
