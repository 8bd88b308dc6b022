#pragma once

namespace BX::Core {

// What is called once a frame, on the main thread. A class may be several of these.

struct ITickable {
    virtual ~ITickable() = default;
    virtual void Tick() = 0;
};

/// After everything has ticked.
struct ILateTickable {
    virtual ~ILateTickable() = default;
    virtual void LateTick() = 0;
};

/// Once for each step of physics: several times in a long frame, and not at all in some.
struct IFixedTickable {
    virtual ~IFixedTickable() = default;
    virtual void FixedTick() = 0;
};

}
