#pragma once

#include "base/SpinLock.h"

#include <cstddef>
#include <memory>
#include <mutex>
#include <thread>

namespace BX::Network {

/// Keeps up to `size` idle objects for reuse, and gives the one that came back last, which the processor still has at
/// hand. Any thread may take and return; nothing is allocated.
template <class T> class ObjectPoolCore {
public:
    explicit ObjectPoolCore(size_t size = 4 * std::thread::hardware_concurrency())
        : m_items(std::make_unique<T*[]>(size)), m_size(size) {}
    ~ObjectPoolCore() {
        while (T* item = MayGet()) delete item;
    }

    /// An idle object, which now belongs to the caller, or null.
    T* MayGet() noexcept {
        std::lock_guard guard(m_lock);
        return m_count > 0 ? m_items[--m_count] : nullptr;
    }
    /// False when the pool is full: the object still belongs to the caller.
    bool TryReturn(T* item) noexcept {
        std::lock_guard guard(m_lock);
        if (m_count == m_size) return false;
        m_items[m_count++] = item;
        return true;
    }

private:
    const std::unique_ptr<T*[]> m_items;
    const size_t m_size;
    base::SpinLock m_lock;
    size_t m_count = 0;
};

}
