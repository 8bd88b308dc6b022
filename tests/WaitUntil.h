#pragma once

#include <chrono>
#include <concepts>
#include <stdexcept>
#include <thread>

/// Waits for what another thread does. When nothing has come after a minute, the test fails there.
template <std::predicate F> void WaitUntil(F hasCome) {
    const auto limit = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (!hasCome()) {
        if (std::chrono::steady_clock::now() > limit) throw std::runtime_error("It was waited for in vain.");
        std::this_thread::yield();
    }
}
