#pragma once

#include <vector>

namespace engine {

/// The enabled objects of a type, in no particular order. Each object stores its index, so that removing it takes
/// constant time.
template <class T> class Roster {
public:
    /// A base class of T.
    class Member {
        friend Roster;
        size_t m_index = 0;
    };

    void Add(T& item) {
        IndexOf(item) = m_items.size();
        m_items.push_back(&item);
    }
    /// Moves the last item to the free position.
    void Remove(T& item) {
        IndexOf(*m_items.back()) = IndexOf(item);
        m_items[IndexOf(item)] = m_items.back();
        m_items.pop_back();
    }
    size_t Count() const noexcept { return m_items.size(); }
    auto begin() const noexcept { return m_items.begin(); }
    auto end() const noexcept { return m_items.end(); }

private:
    static size_t& IndexOf(Member& item) noexcept { return item.m_index; }

    std::vector<T*> m_items;
};

}
