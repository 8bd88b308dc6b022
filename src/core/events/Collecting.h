#pragma once

#include "core/collections/BXList.h"
#include "core/events/Event.h"

// Subscribes to all current and future items of a registry. The registry needs only one line for it:
//
//     void WeaponManager::StartObjectCollection(const Handler<Weapon&>& add, const Handler<Weapon&>& remove) {
//         StartCollecting(m_weapons, EventWeaponRegistered, EventWeaponDeregistered, add, remove);
//     }
//
// During each call, the handler may add items and remove one: each item that is still registered at the end was
// reported exactly once.

namespace BX::Core {

/// Calls the handler for each item. `more` are the further arguments of the events.
template <class TItem, class THandler, class... TMore>
void InvokeForAll(const BXList<TItem>& items, const THandler& handler, const TMore&... more) {
    for (int32_t i = 0; i < items.Count();) {
        const TItem item = items[i];
        handler.SafeInvoke(*item, more...);
        if (i < items.Count() && items[i] == item) i++; // otherwise the next item has moved to this index
    }
}

/// Calls `add` for each current item and for each that is added later, and `remove` for each that is removed.
template <class TItem, class TEvent, class THandler, class... TMore>
void StartCollecting(const BXList<TItem>& items, TEvent& added, TEvent& removed, const THandler& add,
                     const THandler& remove, const TMore&... more) {
    InvokeForAll(items, add, more...);
    added += add;
    removed += remove;
}
/// Unsubscribes, and calls `remove` for each remaining item.
template <class TItem, class TEvent, class THandler, class... TMore>
void StopCollecting(const BXList<TItem>& items, TEvent& added, TEvent& removed, const THandler& add,
                    const THandler& remove, const TMore&... more) {
    added -= add;
    removed -= remove;
    InvokeForAll(items, remove, more...);
}

}

using BX::Core::StartCollecting;
using BX::Core::StopCollecting;
