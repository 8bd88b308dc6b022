#pragma once

/// Something that expires.
struct ITimer {
    virtual ~ITimer() = default;
    virtual float TimeLeft() const = 0; ///< in seconds
};
