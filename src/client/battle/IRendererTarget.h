#pragma once

#include "game/battle/session/ITarget.h"

/// What shows something that can be aimed at.
struct IRendererTarget {
    virtual ~IRendererTarget() = default;
    virtual base::Ptr<ITarget> Target() const = 0;
};
