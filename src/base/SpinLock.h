#pragma once

#include <atomic>
#include <thread>

namespace base {

/// Guards a few instructions at a time, with std::lock_guard. Nothing under it may wait or call code of others.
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
