#pragma once

#include <atomic>
#include <thread>

namespace base {

/// Protects a few instructions at a time; use it with std::lock_guard. Code that holds it must not block or call
/// unknown code.
class SpinLock {
public:
    void lock() noexcept {
        while (m_isHeld.test_and_set(std::memory_order_acquire)) std::this_thread::yield();
    }
    void unlock() noexcept { m_isHeld.clear(std::memory_order_release); }

private:
    std::atomic_flag m_isHeld;
};

}
