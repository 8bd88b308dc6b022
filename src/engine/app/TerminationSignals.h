#pragma once

namespace engine {

/// Notices when the system or the terminal asks the program to exit, so that it can shut down cleanly. A second signal
/// terminates it immediately.
class TerminationSignals {
public:
    TerminationSignals();
    TerminationSignals(const TerminationSignals&) = delete;
    ~TerminationSignals();

    static bool WasRaised() noexcept;
};

}
