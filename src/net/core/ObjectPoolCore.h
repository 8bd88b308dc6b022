#pragma once

#include <atomic>
#include <cstddef>
#include <memory>
#include <thread>

namespace BX::Network {

/// Keeps up to `size` idle objects for reuse. Any thread may take and return; nobody waits, and nothing is allocated.
template <class T> class ObjectPoolCore {
public:
    explicit ObjectPoolCore(size_t size = 4 * std::thread::hardware_concurrency())
        : m_items(std::make_unique<std::atomic<T*>[]>(size)), m_size(size) {}
    ~ObjectPoolCore() {
        while (T* item = MayGet()) delete item;
    }

    /// An idle object, which now belongs to the caller, or null.
    T* MayGet() noexcept {
        for (size_t i = 0; i < m_size; ++i)
            if (m_items[i].load(std::memory_order_relaxed))
                if (T* item = m_items[i].exchange(nullptr, std::memory_order_acquire)) return item;
        return nullptr;
    }
    /// False when the pool is full: the object still belongs to the caller.
    bool TryReturn(T* item) noexcept {
        for (size_t i = 0; i < m_size; ++i) {
            T* none = nullptr;
            if (!m_items[i].load(std::memory_order_relaxed) &&
                m_items[i].compare_exchange_strong(none, item, std::memory_order_release, std::memory_order_relaxed))
                return true;
        }
        return false;
    }

private:
    const std::unique_ptr<std::atomic<T*>[]> m_items;
    const size_t m_size;
};

}
