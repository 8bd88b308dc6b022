#pragma once

#include <atomic>

namespace BX::Core {

/// Runs what writes a log. The first failure is told to the structured log; later ones stay silent, since on a full
/// disk every line fails.
class FirstFailure {
public:
    template <class F> void Watch(F&& write) noexcept {
        try {
            write();
        } catch (...) {
            Report();
        }
    }

private:
    void Report() noexcept; // inside a catch block
    std::atomic<bool> m_wasReported = false;
};

}
