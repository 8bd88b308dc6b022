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
        m_shift = 0;
        for (size_t i = 0; i + m_shift < m_entries.size();)
            base::Unhandled::Run(base::UnhandledKind::Frame, [&] {
                while (i + m_shift < m_entries.size()) {
                    m_current = i++ + m_shift;
                    if (m_current + 8 < m_entries.size()) __builtin_prefetch(m_entries[m_current + 8].Target);
                    if (Component* component = m_entries[m_current].Target) call(*component);
                }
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
    // While it runs. They are apart so that the loop never waits for what it has just written.
    size_t m_current = 0;
    size_t m_shift = 0; // how many came in before the current one
    size_t m_removed = 0;
};

}
