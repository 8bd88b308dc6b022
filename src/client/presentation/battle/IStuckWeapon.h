#pragma once

/// A component that renders a weapon. Thrown weapons stay stuck in what they hit.
struct IStuckWeapon {
    virtual ~IStuckWeapon() = default;
    /// Called when the weapon is no longer held: it stays where it is stuck, or falls down.
    virtual void SetDetachedPhysics(bool isStuck) = 0;
};
