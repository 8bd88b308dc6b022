#pragma once

#include "async/Channel.h"

namespace BX::Network {

/// Reads a channel in order, but holds back messages that only matter while they are new. Once the channel is empty, it
/// returns the newest of them for each class, starting with the class that appeared last.
///
/// Requires two functions for the items: ReplaceableType returns the class, or null for an item that is returned
/// immediately; KeepNewer keeps the newer item in `waiting` and drops the other one.
template <class T> class NewestOnly {
public:
    explicit NewestOnly(Duskel::Async::Channel<T>& channel) noexcept : m_channel(channel) {}

    bool TryRead(T& item) {
        while (m_channel.TryRead(item)) {
            if (!ReplaceableType(item)) return true;
            Hold(std::move(item));
        }
        if (m_waiting.empty()) return false;
        item = std::move(m_waiting.back());
        m_waiting.pop_back();
        return true;
    }

private:
    void Hold(T&& item) {
        for (T& waiting : m_waiting)
            if (ReplaceableType(waiting) == ReplaceableType(item)) return KeepNewer(waiting, std::move(item));
        m_waiting.push_back(std::move(item));
    }

    Duskel::Async::Channel<T>& m_channel;
    std::vector<T> m_waiting;
};

}
