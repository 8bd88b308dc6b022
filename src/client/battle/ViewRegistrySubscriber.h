#pragma once

#include "core/events/ViewSubscriptions.h"
#include "game/battle/session/ObjectManager.h"

/// Subscribes to the objects of a registry, for code that only displays the battle: if a callback throws an exception,
/// the exception is reported and the battle continues.
template <class T> class ViewRegistrySubscriber : RegistrySubscriber<T, ViewSubscriptions> {
    using Base = RegistrySubscriber<T, ViewSubscriptions>;

public:
    void Start(ObjectManager<T>& registry, std::function<void(T&, ViewSubscriptions&)> subscribe,
               std::function<void(T&)> onRemoved = {}) {
        Base::Start(
            registry,
            [subscribe = std::move(subscribe)](T& object, ViewSubscriptions& subscriptions) {
                base::Unhandled::RunVisual([&] { subscribe(object, subscriptions); });
            },
            [onRemoved = std::move(onRemoved)](T& object) {
                if (onRemoved) base::Unhandled::RunVisual([&] { onRemoved(object); });
            });
    }
    using Base::Stop;
};
