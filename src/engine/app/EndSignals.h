#pragma once

namespace engine {

/// Takes note when the system or the terminal asks the program to end, so that it can do so in its own way. Whoever
/// asks a second time ends it at once.
class EndSignals {
public:
    EndSignals();
    EndSignals(const EndSignals&) = delete;
    ~EndSignals();

    static bool HaveCome() noexcept;
};

}
