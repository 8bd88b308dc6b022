#pragma once

namespace BX::Core {

// Called on the main thread. A class may implement several of these interfaces.

/// Called once per frame.
struct ITickable {
    virtual ~ITickable() = default;
    virtual void Tick() = 0;
};

/// Called once per frame after all Tick calls.
struct ILateTickable {
    virtual ~ILateTickable() = default;
    virtual void LateTick() = 0;
};

/// Called once per physics step: several times in a long frame, and not at all in some frames.
struct IFixedTickable {
    virtual ~IFixedTickable() = default;
    virtual void FixedTick() = 0;
};

}
