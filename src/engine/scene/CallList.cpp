/*
 * Keeps components sorted by key and runs their callbacks in that order. Remove only clears an
 * entry's call, so positions stay valid during a run, and Run drops cleared entries before it
 * starts.
 */
#include "engine/scene/CallList.h"

#include "base/Unhandled.h"
#include "engine/scene/Component.h"

namespace engine {

// The order fills the upper half and the ID the lower, so a negative order gives a negative key,
// which Run tests. This needs IDs that aren't negative.
int64_t CallList::KeyOf(const Component& component) { return int64_t{component.Order()} << 32 | component.Id(); }

std::vector<CallList::Entry>::iterator CallList::Find(int64_t key) noexcept {
    if (m_entries.empty() || m_entries.back().Key < key) return m_entries.end();
    return std::ranges::lower_bound(m_entries, key, {}, &Entry::Key);
}

void CallList::Add(Component& component, CallList::Call call) {
    const int64_t key = KeyOf(component);
    const auto entry = Find(key);
    if (entry != m_entries.end() && entry->Key == key) {
        m_removedCount -= !entry->Call;
        entry->Call = call;
        return;
    }
    // An entry inserted before m_next shifts the later ones, so without this the current component
    // would run twice.
    if (static_cast<size_t>(entry - m_entries.begin()) < m_next) ++m_next;
    m_entries.insert(entry, {key, &component, call});
}

void CallList::Remove(Component& component) {
    const int64_t key = KeyOf(component);
    const auto entry = Find(key);
    if (entry == m_entries.end() || entry->Key != key || !entry->Call) return;
    entry->Call = nullptr;
    ++m_removedCount;
}

void CallList::Run() {
    Compact();
    const auto runNextComponents = [this] {
        // Removed components have no call, but MoveNext must still move past them.
        if (const Call call = m_entries[m_next].Call; MoveNext(call) && call) call(*this);
    };
    // MoveNext advances m_next before the callback runs, so after an error the loop goes on with
    // the next entry.
    for (m_next = 0; m_next < m_entries.size();)
        // Components with a negative order run the game. All others only affect the display.
        if (m_entries[m_next].Key < 0)
            base::Unhandled::Run(base::UnhandledKind::Frame, runNextComponents);
        else
            base::Unhandled::RunVisual(runNextComponents);
}

void CallList::Compact() {
    // Compacts only if more than half are removed: 3 of 5, but not 2 of 4.
    if (m_removedCount * 2 <= m_entries.size()) return;
    std::erase_if(m_entries, [](const Entry& entry) { return !entry.Call; });
    m_removedCount = 0;
}

}
