#pragma once

#include <chrono>
#include <concepts>
#include <stdexcept>
#include <thread>

/// Goes on until something has come. When it takes too long, the test fails there.
template <std::predicate F, std::invocable G>
void WaitUntil(F hasCome, G goOn, std::chrono::minutes most = std::chrono::minutes(5)) {
    const auto limit = std::chrono::steady_clock::now() + most;
    while (!hasCome()) {
        if (std::chrono::steady_clock::now() > limit) throw std::runtime_error("It was waited for in vain.");
        goOn();
    }
}
/// Waits for what another thread does.
template <std::predicate F> void WaitUntil(F hasCome) {
    WaitUntil(std::move(hasCome), [] { std::this_thread::yield(); });
}
