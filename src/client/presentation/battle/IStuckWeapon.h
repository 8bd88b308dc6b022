#pragma once

/// What shows a weapon: a component. Thrown ones stay in what they hit.
struct IStuckWeapon {
    virtual ~IStuckWeapon() = default;
    /// A loose one falls down.
    virtual void SetDetachedPhysics(bool isStuck) = 0;
};
