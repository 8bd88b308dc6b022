#pragma once

/// A component that renders a weapon. Thrown weapons stay stuck in what they hit.
struct IStuckWeapon {
    virtual ~IStuckWeapon() = default;
    /// Lets a weapon that isn't held stay stuck where it is, or fall down.
    virtual void SetDetachedPhysics(bool isStuck) = 0;
};
