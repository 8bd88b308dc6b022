#pragma once

/// A component that renders a weapon. Thrown weapons stay stuck in what they hit.
struct IStuckWeapon {
    virtual ~IStuckWeapon() = default;
    /// A weapon that isn't stuck falls down.
    virtual void SetDetachedPhysics(bool isStuck) = 0;
};
