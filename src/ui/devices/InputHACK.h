#pragma once

#include "app/profile/Profile.h"

/// How the player wants to steer his fighter and the camera: what this device has stored, whatever his account says.
struct InputHACK {
    static InputType GetInputTypeHACK() { return Profile::Instance().MiscSettings.CurrentControlType; }
    static CameraInputType GetCameraInputTypeHACK() { return Profile::Instance().MiscSettings.CurrentCameraType; }
};
