#pragma once

/// Turns what an object shows to the camera. The component is on the same object or below.
struct IBillboard {
    virtual ~IBillboard() = default;
    virtual void StartRotation() = 0;
    virtual void StopRotation() = 0;
};
