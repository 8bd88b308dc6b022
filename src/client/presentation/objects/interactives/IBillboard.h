#pragma once

/// Turns its object to the camera. A renderer finds this component on its own object or below.
struct IBillboard {
    virtual ~IBillboard() = default;
    virtual void StartRotation() = 0;
    virtual void StopRotation() = 0;
};
