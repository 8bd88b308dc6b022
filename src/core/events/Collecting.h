#pragma once

#include "core/collections/BXList.h"
#include "core/events/Event.h"

// How to follow everything that a registry holds. The registry offers it in one line each:
//
//     void WeaponManager::StartObjectCollection(const Handler<Weapon&>& add, const Handler<Weapon&>& remove) {
//         StartCollecting(m_weapons, EventWeaponRegistered, EventWeaponDeregistered, add, remove);
//     }
//
// Handlers may add and remove items meanwhile: each that is there in the end has been told once.

namespace BX::Core {

/// `more` is what the events tell beside the item.
template <class TItem, class THandler, class... TMore>
void TellAll(const BXList<TItem>& items, const THandler& handler, const TMore&... more) {
    for (int32_t i = 0; i < items.Count();) {
        const TItem item = items[i];
        handler.SafeInvoke(*item, more...);
        if (i < items.Count() && items[i] == item) i++; // or else the next one has taken its place
    }
}

/// Calls `add` for everything that is there, and then for each that comes; `remove` for each that goes.
template <class TItem, class TEvent, class THandler, class... TMore>
void StartCollecting(const BXList<TItem>& items, TEvent& added, TEvent& removed, const THandler& add,
                     const THandler& remove, const TMore&... more) {
    TellAll(items, add, more...);
    added += add;
    removed += remove;
}
/// Calls `remove` for everything that is still there.
template <class TItem, class TEvent, class THandler, class... TMore>
void StopCollecting(const BXList<TItem>& items, TEvent& added, TEvent& removed, const THandler& add,
                    const THandler& remove, const TMore&... more) {
    added -= add;
    removed -= remove;
    TellAll(items, remove, more...);
}

}

using BX::Core::StartCollecting;
using BX::Core::StopCollecting;
