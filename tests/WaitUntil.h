#pragma once

#include <chrono>
#include <concepts>
#include <stdexcept>
#include <thread>

/// Calls `proceed` until `isDone` returns true. The test fails if that takes too long.
template <std::predicate F, std::invocable G>
void WaitUntil(F isDone, G proceed, std::chrono::minutes maximum = std::chrono::minutes(5)) {
    const auto limit = std::chrono::steady_clock::now() + maximum;
    while (!isDone()) {
        if (std::chrono::steady_clock::now() > limit) throw std::runtime_error("Timed out.");
        proceed();
    }
}
/// Waits for a condition that another thread fulfils.
template <std::predicate F> void WaitUntil(F condition) {
    WaitUntil(std::move(condition), [] { std::this_thread::yield(); });
}
