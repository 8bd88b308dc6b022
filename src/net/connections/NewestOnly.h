#pragma once

#include "async/Channel.h"

namespace BX::Network {

/// Reads a channel in its order, but of messages that only count while they are new it hands on just the newest of each
/// class, once the channel is empty. The class that was seen last comes first.
///
/// Needs two functions for its items: ReplaceableType gives the class, or null for an item that is handed on at once;
/// TakeNewer leaves the newer one in `waiting` and lets the other go.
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
            if (ReplaceableType(waiting) == ReplaceableType(item)) return TakeNewer(waiting, std::move(item));
        m_waiting.push_back(std::move(item));
    }

    Duskel::Async::Channel<T>& m_channel;
    std::vector<T> m_waiting;
};

}
