#pragma once

#include "core/events/ViewSubscriptions.h"
#include "game/battle/session/ObjectManager.h"

/// Subscribes to the objects of a registry, for code that only shows the battle: its exceptions are reported and stop
/// nothing.
template <class T> class ViewRegistrySubscriber : RegistrySubscriber<T, ViewSubscriptions> {
    using Base = RegistrySubscriber<T, ViewSubscriptions>;

public:
    void Start(ObjectManager<T>& registry, std::function<void(T&, ViewSubscriptions&)> follow,
               std::function<void(T&)> left = {}) {
        Base::Start(
            registry,
            [follow = std::move(follow)](T& object, ViewSubscriptions& to) {
                base::Unhandled::RunVisual([&] { follow(object, to); });
            },
            [left = std::move(left)](T& object) {
                if (left) base::Unhandled::RunVisual([&] { left(object); });
            });
    }
    using Base::Stop;
};
