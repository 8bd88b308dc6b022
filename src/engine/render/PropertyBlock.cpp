/*
 * Turns the names of shader values into numbers that all blocks share, so that entries are
 * compared by number. Blocks hold few entries in a plain list, with at most one for each key.
 */
#include "engine/render/PropertyBlock.h"

#include <deque>

namespace engine {

/// The names of all keys, by their numbers. Lock the mutex to use them: other threads create keys, too.
static std::pair<std::mutex, std::deque<std::string>>& Names() {
    // Never destroyed, so keys still work while other static objects are being destroyed.
    static auto& names = *new std::pair<std::mutex, std::deque<std::string>>();
    return names;
}

PropertyBlock::Key::Key(std::string_view name) {
    auto& [mutex, names] = Names();
    const std::lock_guard guard(mutex);
    const auto found = std::ranges::find(names, name);
    Number = int32_t(found - names.begin());
    if (found == names.end()) names.emplace_back(name);
}

const std::string& PropertyBlock::Key::Name() const {
    auto& [mutex, names] = Names();
    const std::lock_guard guard(mutex);
    // The reference outlives the lock, because a deque doesn't move its elements when it grows at
    // the end.
    return names.at(Number);
}

void PropertyBlock::Set(Key key, Value value) {
    const auto found = std::ranges::find(m_entries, key, &Entry::Key);
    if (found == m_entries.end())
        m_entries.push_back({key, std::move(value)});
    else
        found->Value = std::move(value);
}

void PropertyBlock::Remove(Key key) {
    std::erase_if(m_entries, [&](const Entry& entry) { return entry.Key == key; });
}

}
