#pragma once

namespace engine {

/// Notices when the system or the terminal asks the program to exit, so that it can shut down cleanly. If the user
/// presses Ctrl+C again, the program ends immediately.
class TerminationSignals {
public:
    TerminationSignals();
    TerminationSignals(const TerminationSignals&) = delete;
    ~TerminationSignals();

    static bool WasRaised() noexcept;
};

}
