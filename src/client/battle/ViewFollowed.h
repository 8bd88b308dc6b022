#pragma once

#include "core/events/ViewSubscriptions.h"
#include "game/battle/session/ObjectManager.h"

/// Subscribes to the objects of a registry, for code that only shows the battle: its exceptions are reported and stop
/// nothing.
template <class T> class ViewFollowed : Followed<T, ViewSubscriptions> {
    using Base = Followed<T, ViewSubscriptions>;

public:
    void Start(ObjectManager<T>& registry, std::function<void(T&, ViewSubscriptions&)> follow,
               std::function<void(T&)> left = {}) {
        Base::Start(
            registry,
            [follow = std::move(follow)](T& object, ViewSubscriptions& to) {
                base::Unhandled::Show([&] { follow(object, to); });
            },
            [left = std::move(left)](T& object) {
                if (left) base::Unhandled::Show([&] { left(object); });
            });
    }
    using Base::Stop;
};
