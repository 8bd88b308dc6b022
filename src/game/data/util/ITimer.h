#pragma once

/// Something that runs out.
struct ITimer {
    virtual ~ITimer() = default;
    virtual float TimeLeft() const = 0; ///< in seconds
};
