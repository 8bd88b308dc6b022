#pragma once

#include "client/presentation/camera/village/CameraBehaviour.h"

/// Brings the camera nearer to its look point and further away: with two fingers, the wheel or the triggers. During a
/// gesture it goes a little too far, and springs back.
class CameraZoomBehaviour final : public CameraBehaviour {
public:
    ActionNative<float> EventCameraZoomed; ///< how much nearer

    void Init(CameraInput& input) override;
    void DeInit() override;
    void Tick() override;
    RECORD(CameraZoomBehaviour)

private:
    void OnTouchStart(int32_t id, Vector3f pos);
    void OnTouchFinish(int32_t id, Vector3f pos);
    void OnWheelMoved(float delta, Vector3f mousePosition);

    void UpdateDistance();
    void GoOn();
    void WaitForStart();
    void ReturnIntoRange();
    void Glide();
    void TickTriggers();
    void Move(float dist);
    Vector3f WayOf(float step) const;

    bool m_isPCInput = false;    // the wheel counts
    bool m_isLocalZoomIn = true; // straight ahead, and not to what is between the fingers or under the mouse
    float m_maxZoomOut = 50, m_maxZoomIn = 9;         // distances between which it rests
    float m_maxOverZoomOut = 55, m_maxOverZoomIn = 6; // and between which it stays
    float m_overZoomReturnTime = 1;                   // seconds
    float m_gamepadSensitivity = 0.02f;               // of the triggers, in a frame

    FingerPair m_fingers;
    Vector3f m_centerPoint;                    // between the fingers, or under the mouse
    float m_distance = 0, m_deltaDistance = 0; // of the fingers, and what it has changed by
    bool m_isWaitStartShift = false;
    float m_startSwipe = 0; // how far they have gone while it waits
    bool m_isLastInputGamepad = false;
};
