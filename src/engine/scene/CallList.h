#pragma once

#include <cstdint>
#include <vector>

namespace engine {

class Component;

/// Components that get one of the callbacks of a frame, in their order: by Component::Order, then by age. They may come
/// and go while the list runs; who comes in later than the one that runs has its turn in the same run.
class CallList {
public:
    /// Calls the callback of Current(), and of those behind it as long as TakeNext gives one more. That way each class
    /// has a loop of its own, in which the compiler sees what it calls.
    using Call = void (*)(CallList& list);

    void Add(Component& component, Call call);
    void Remove(Component& component);

    /// An error is reported as unhandled, and the next one runs.
    void Run();

    Component& Current() const noexcept { return *m_current; }
    /// Makes the next one the current, if it has the same call.
    bool TakeNext(Call call) noexcept {
        if (m_next == m_entries.size() || m_entries[m_next].Call != call) return false;
        FetchAhead();
        m_current = m_entries[m_next++].Target;
        return true;
    }

private:
    struct Entry {
        int64_t Key;
        Component* Target;
        CallList::Call Call; // none once it was removed
    };
    /// Brings in the memory of one that comes soon: the fields of its class, which lie behind those of Component.
    void FetchAhead() const noexcept {
        constexpr size_t Ahead = 12, SizeOfComponent = 64;
        if (m_next + Ahead >= m_entries.size()) return;
        __builtin_prefetch(reinterpret_cast<const char*>(m_entries[m_next + Ahead].Target) + SizeOfComponent);
    }
    static int64_t KeyOf(const Component& component);
    std::vector<Entry>::iterator Find(int64_t key) noexcept;
    void Compact();

    std::vector<Entry> m_entries;
    size_t m_removed = 0;
    // While it runs.
    size_t m_next = 0;
    Component* m_current = nullptr;
};

}
