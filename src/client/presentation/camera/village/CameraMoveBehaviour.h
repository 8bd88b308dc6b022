#pragma once

#include "client/presentation/camera/village/CameraBehaviour.h"

/// Follows one finger, and keeps gliding when it is lifted. A second finger ends that, since two fingers are another
/// gesture.
class CameraOneFingerBehaviour : public CameraBehaviour {
public:
    /// Which touches count.
    INNER_ENUM(FingerTypeReaction, int32_t, LeftMouseButton, Any)

    void Init(CameraInput& input) override;
    void DeInit() override;
    void Tick() override;
    bool CanReactOnTouch(int32_t touchId) const;
    RECORD(CameraOneFingerBehaviour)

protected:
    /// Moves against the finger, so that the ground follows it.
    virtual void Move(Vector3f delta) {}

    // The position up to which the camera has followed the finger, and the finger's current position.
    Vector3f m_prevPosition, m_destPosition;
    bool m_isWaitMove = false; // until the finger has moved far enough

private:
    void OnTouchStart(int32_t id, Vector3f pos);
    void OnTouchUpdate(int32_t id, Vector3f delta);
    void OnTouchFinish(int32_t id, Vector3f pos);
    void TrackFinger(int32_t id, Vector3f pos);
    void Glide();

    FingerTypeReaction m_fingerTypeReaction = FingerTypeReaction::Any;

    int32_t m_fingerID = NoTouch; // the finger that it follows
    BXDictionary<int32_t, Vector3f> m_touches;
    Vector3f m_lastDelta;
};

/// Moves the camera over the village, by a finger, the left mouse button or the right stick. The camera can be dragged
/// slightly too far, and then springs back.
class CameraMoveBehaviour final : public CameraOneFingerBehaviour {
public:
    ActionNative<Vector3f> EventCameraMoved; ///< the distance

    void Tick() override;
    /// Moves the camera to the position, or as close to it as the limits of the look point allow.
    void SetPostion(Vector3f pos);
    RECORD(CameraMoveBehaviour)

private:
    void Move(Vector3f delta) override;
    Vector3f Center() const; // of the village, at the height of the look point
    void SpringBack();
    void TickGamepad();

    float m_maxReturnTime = 1;          // seconds to spring back from the furthest position
    float m_gamepadSensitivity = 0.02f; // fraction of the screen per frame

    static constexpr float NoReturn = -1;
    float m_currentMaxReturnTime = NoReturn, m_currentReturnTime = 0;
    bool m_isLastInputGamepad = false;
};
