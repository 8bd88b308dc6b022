#pragma once

#include <cstdint>
#include <vector>

namespace engine {

class Component;

/// The components that get a particular callback in each frame, ordered by Component::Order, then by age. Components
/// may be added and removed during a run; one that is added behind the current component is still called in that run.
class CallList {
public:
    /// Runs the callback of Current(), and can go on with the next components while MoveNext returns true. These have
    /// the same class, so a loop over them needs no virtual calls.
    using Call = void (*)(CallList& list);

    void Add(Component& component, Call call);
    void Remove(Component& component);

    /// If a callback fails, the error is reported as unhandled, and the next callback runs.
    void Run();

    Component& Current() const noexcept { return *m_current; }
    /// Moves on to the next component if it has the same call.
    bool MoveNext(Call call) noexcept {
        if (m_next == m_entries.size() || m_entries[m_next].Call != call) return false;
        PrefetchAhead();
        m_current = m_entries[m_next++].Target;
        return true;
    }

private:
    struct Entry {
        int64_t Key;
        Component* Target;
        CallList::Call Call; // null after removal
    };
    /// Prefetches the memory of a later component: the fields of its own class, which follow those of Component.
    void PrefetchAhead() const noexcept {
        constexpr size_t PrefetchDistance = 12, SizeOfComponent = 64;
        if (m_next + PrefetchDistance >= m_entries.size()) return;
        __builtin_prefetch(reinterpret_cast<const char*>(m_entries[m_next + PrefetchDistance].Target) +
                           SizeOfComponent);
    }
    static int64_t KeyOf(const Component& component);
    std::vector<Entry>::iterator Find(int64_t key) noexcept;
    void Compact();

    std::vector<Entry> m_entries;
    size_t m_removedCount = 0;
    // Valid during a run:
    size_t m_next = 0;
    Component* m_current = nullptr;
};

}
