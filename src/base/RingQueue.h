#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

namespace base {

/// A FIFO queue that isn't thread-safe. It keeps its memory, and allocates only when it holds more than ever before.
template <class T> class RingQueue {
public:
    bool IsEmpty() const noexcept { return m_size == 0; }
    size_t Size() const noexcept { return m_size; }

    void Push(T value) {
        if (m_size == m_items.size()) Grow();
        At(m_size++) = std::move(value);
    }
    /// The queue must not be empty.
    T Pop() {
        T value = std::exchange(At(0), T());
        ++m_first;
        --m_size;
        return value;
    }

private:
    T& At(size_t index) { return m_items[(m_first + index) & (m_items.size() - 1)]; }
    void Grow() {
        std::vector<T> larger(std::max<size_t>(16, 2 * m_items.size())); // always a power of two
        for (size_t i = 0; i < m_size; ++i) larger[i] = std::move(At(i));
        m_items.swap(larger);
        m_first = 0;
    }

    std::vector<T> m_items;
    size_t m_first = 0;
    size_t m_size = 0;
};

}
