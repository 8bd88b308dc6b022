#pragma once

/// A component that turns its object to the camera.
struct IBillboard {
    virtual ~IBillboard() = default;
    virtual void StartRotation() = 0;
    virtual void StopRotation() = 0;
};
