#pragma once

#include "client/presentation/camera/village/CameraBehaviour.h"

/// Turns the camera around its look point, by a gesture, or by the right stick while the right shoulder button is held.
/// Either may turn it too far; then it springs back.
class BaseCameraRotateBehaviour : public CameraBehaviour {
public:
    /// The point and the axis of the rotation, the degrees, and whether the axis is the camera's own.
    ActionNative<Vector3f, Vector3f, float, bool> EventCameraRotated;

    void Init(CameraInput& input) override;
    void Tick() override;
    RECORD(BaseCameraRotateBehaviour)

protected:
    virtual void ProcessRotate() {}
    virtual bool CanRotateBack() const { return false; }
    /// Turns the camera by a distance on the screen.
    void Rotate(Vector3f inputDeltaRotation);

    bool m_isActiveBehaviour = true;

private:
    /// Degrees from the initial rotation, from -180 to 180, so that all limits are around 0.
    struct Angles {
        float Yaw = 0, Pitch = 0;
    };
    Angles AnglesFromStart() const;
    Angles ConvertInputRotationToCameraRotation(Vector3f inputDeltaRotation, float inputSensivity) const;
    void Turn(Angles change);
    /// Rotates the camera around its look point, by `delta` degrees.
    void Move(float delta, Vector3f axis, bool isLocalAxis);
    void CheckGamepad();
    void SpringBack();

    // X and Y are the axes of the rotation in m_limit..., but the directions of the drag in m_over...
    float m_limitRotationYLeft = 20, m_limitRotationYRight = 20; // how far it turns to the sides, in degrees
    float m_limitRotationXUp = 30, m_limitRotationXDown = 9;     // how far it rises and sinks, in degrees
    float m_overRotationXDelta = 30;                             // how much further the player can turn it sideways
    float m_overRotationYDelta = 10;                             // how much further the player can raise it
    float m_returnTime = 1;                                      // seconds
    float m_gamepadSensitivity = 0.02f;                          // degrees per frame

    float m_startYaw = 0, m_startPitch = 0;
    bool m_isLastInputGamepad = false;
};

/// Rotates the camera with two fingers. If they move apart, their movements cancel out, and CameraZoomBehaviour zooms.
class CameraRotateByTouchBehaviour final : public BaseCameraRotateBehaviour {
public:
    void Init(CameraInput& input) override;
    void DeInit() override;
    RECORD(CameraRotateByTouchBehaviour)

private:
    void OnTouchStart(int32_t id, Vector3f pos);
    void OnTouchFinish(int32_t id, Vector3f pos);
    void ProcessRotate() override;
    bool CanRotateBack() const override { return m_fingers.IsNoFingersPressed(); }

    FingerPair m_fingers; // each Position is the distance that the finger has moved since the last step
    bool m_isRotationState = false;
};

/// Rotates the camera with the right mouse button. Disabled unless a template enables it: in the village this button
/// does nothing.
class CameraRotateByMouseBehaviour final : public BaseCameraRotateBehaviour {
public:
    CameraRotateByMouseBehaviour() { m_isActiveBehaviour = false; }
    void Init(CameraInput& input) override;
    RECORD(CameraRotateByMouseBehaviour)

private:
    void ProcessRotate() override { Rotate(std::exchange(m_inputRotateDelta, {})); }
    bool CanRotateBack() const override { return !m_rightMouseButtonDown; }
    void OnButton(bool isDown);

    Vector3f m_inputRotateDelta; // since the last step
    bool m_rightMouseButtonDown = false;
};
