#pragma once

#include "base/Unhandled.h"

#include <cstdint>
#include <vector>

namespace engine {

class Component;

/// Components that get one of the callbacks of a frame, in their order: by Component::Order, then by age. They may come
/// and go while the list runs; who comes in later than the one that runs has its turn in the same run.
class CallList {
public:
    void Add(Component& component);
    void Remove(Component& component);

    /// An error is reported as unhandled, and the next one runs.
    template <class F> void Run(F call) {
        Compact();
        for (m_next = 0; m_next < m_entries.size();)
            base::Unhandled::Run(base::UnhandledKind::Frame, [&] {
                while (m_next < m_entries.size())
                    if (Component* component = m_entries[m_next++].Target) call(*component);
            });
    }

private:
    struct Entry {
        int64_t Key;
        Component* Target; // none once it was removed
    };
    static int64_t KeyOf(const Component& component);
    std::vector<Entry>::iterator Find(int64_t key) noexcept;
    void Compact();

    std::vector<Entry> m_entries;
    size_t m_next = 0; // while it runs
    size_t m_removed = 0;
};

}
