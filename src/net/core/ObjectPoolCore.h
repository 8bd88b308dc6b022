#pragma once

#include "base/SpinLock.h"

#include <cstddef>
#include <memory>
#include <mutex>
#include <thread>

namespace BX::Network {

/// Keeps up to `size` idle objects for reuse. Returns the last used one first, since it is most likely still in the CPU
/// cache. Thread-safe.
template <class T> class ObjectPoolCore {
public:
    explicit ObjectPoolCore(size_t size = 4 * std::thread::hardware_concurrency())
        : m_items(std::make_unique<T*[]>(size)), m_size(size) {}
    ~ObjectPoolCore() {
        while (T* item = MayGet()) delete item;
    }

    /// Returns an idle object, which the caller then owns, or null.
    T* MayGet() noexcept {
        std::lock_guard guard(m_lock);
        return m_count > 0 ? m_items[--m_count] : nullptr;
    }
    /// Returns false if the pool is full; then the caller still owns the object.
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
