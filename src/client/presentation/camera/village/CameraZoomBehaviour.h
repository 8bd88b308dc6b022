#pragma once

#include "client/presentation/camera/village/CameraBehaviour.h"

/// Moves the camera closer to its look point and further away, with two fingers, the wheel or the triggers. A gesture
/// can go slightly too far; then the camera springs back.
class CameraZoomBehaviour final : public CameraBehaviour {
public:
    ActionNative<float> EventCameraZoomed; ///< how much closer

    void Init(CameraInput& input) override;
    void DeInit() override;
    void Tick() override;
    RECORD(CameraZoomBehaviour)

private:
    void OnTouchStart(int32_t id, Vector3f pos);
    void OnTouchFinish(int32_t id, Vector3f pos);
    void OnWheelMoved(float delta, Vector3f mousePosition);

    void UpdateDistance();
    void ContinueZoom();
    void WaitForStart();
    void ReturnIntoRange();
    void Glide();
    void TickTriggers();
    void Move(float dist);
    Vector3f MovementOf(float step) const;

    bool m_isPCInput = false;    // the wheel zooms, too
    bool m_isLocalZoomIn = true; // zooms straight ahead, instead of to the point between the fingers or under the mouse
    float m_maxZoomOut = 50, m_maxZoomIn = 9;         // limits of the distance at rest
    float m_maxOverZoomOut = 55, m_maxOverZoomIn = 6; // limits of the distance during a gesture
    float m_overZoomReturnTime = 1;                   // seconds
    float m_gamepadSensitivity = 0.02f;               // of the triggers, per frame

    FingerPair m_fingers;
    Vector3f m_centerPoint;          // between the fingers, or under the mouse
    float m_distance = 0;            // between the fingers
    float m_deltaDistance = 0;       // its last change, or the last step of the wheel or the triggers
    bool m_isWaitStartShift = false; // two fingers are down, but haven't moved far enough to zoom
    float m_startSwipe = 0;          // how far they have moved
    bool m_isLastInputGamepad = false;
};
