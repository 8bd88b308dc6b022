#pragma once

#include "client/presentation/effects/FlyTextEffects.h"

/// What the feed of a battle needs of the score beside it: where the player's gains fly. A place is none while the
/// score doesn't show such gains.
struct IScoreOwner {
    virtual ~IScoreOwner() = default;
    struct Place {
        engine::Handle<engine::SceneObject> Tag;
        Handler<> OnArrival;
    };
    virtual Place PlaceForValor() const = 0;
    virtual Place PlaceForDrakkars() const = 0;
    virtual float FlySpeed() const = 0; ///< units a second
};
