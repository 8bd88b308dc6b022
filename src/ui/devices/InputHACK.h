#pragma once

#include "app/profile/Profile.h"

/// The player's control settings for movement and the camera. They are stored on this device, independently of the
/// account.
struct InputHACK {
    static InputType GetInputTypeHACK() { return Profile::Instance().MiscSettings.CurrentControlType; }
    static CameraInputType GetCameraInputTypeHACK() { return Profile::Instance().MiscSettings.CurrentCameraType; }
};
