#pragma once

#include <atomic>

namespace BX::Core {

/// Runs code that writes a log, and catches its exceptions. Only the first one is reported to the structured log, since
/// on a full disk every line fails.
class FirstFailure {
public:
    template <class F> void TryWrite(F&& write) noexcept {
        try {
            write();
        } catch (...) {
            Report();
        }
    }

private:
    void Report() noexcept; // must be called in a catch block
    std::atomic<bool> m_wasReported = false;
};

}
