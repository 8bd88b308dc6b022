#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <vector>

namespace BX::Core {

/// Keeps objects that are expensive to create, so that they can be reused. Thread-safe.
template <class T> class ObjectPool {
public:
    using Object = std::unique_ptr<T>;

    /// `clear` resets an object when it is returned. Both functions may be called by several threads at the same time.
    explicit ObjectPool(std::function<Object()> creator, std::function<void(T&)> clear = nullptr)
        : m_creator(std::move(creator)), m_clear(std::move(clear)) {}

    /// Returns the most recently returned object, or a new one.
    Object Rent() {
        Object idle = PopIdle();
        return idle ? std::move(idle) : m_creator();
    }
    void Return(Object object) {
        if (m_clear) m_clear(*object);
        std::lock_guard guard(m_mutex);
        m_objects.push_back(std::move(object));
    }

private:
    Object PopIdle() {
        std::lock_guard guard(m_mutex);
        if (m_objects.empty()) return nullptr;
        Object last = std::move(m_objects.back());
        m_objects.pop_back();
        return last;
    }

    std::mutex m_mutex;
    std::vector<Object> m_objects;
    std::function<Object()> m_creator;
    std::function<void(T&)> m_clear;
};

}
