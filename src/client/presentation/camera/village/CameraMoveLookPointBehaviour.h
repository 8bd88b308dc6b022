#pragma once

#include "client/presentation/camera/village/CameraBehaviour.h"
#include "engine/routine/Routine.h"

/// Moves the camera for code that wants to show something, such as the tutorial, even while the player's input is
/// disabled. Simultaneous movements add up.
class CameraMoveLookPointBehaviour final : public CameraBehaviourBase {
public:
    INNER_ENUM(State, int32_t, Idle, Moving)

    ActionNative<CameraMoveLookPointBehaviour&, State> EventMoveLookPointStateChanged;

    State CurrentState() const noexcept { return m_moveCounter > 0 ? State::Moving : State::Idle; }
    /// Moves over the ground until the camera looks at the position.
    void MoveLookPoint(Vector3f targetPos, bool isImmediately);
    /// Zooms until the camera is this far from its look point, or from the given one.
    void ZoomCamera(float distance, bool isImmediately);
    void ZoomCamera(Vector3f lookPoint, float distance, bool isImmediately);
    /// In seconds.
    float GetMoveTime(float dist) const;
    float GetZoomTime(float dist) const;
    RECORD(CameraMoveLookPointBehaviour)

private:
    void OnDisabled() override;
    Vector3f LookPoint() const;
    void MoveBy(Vector3f offset, float seconds, bool isImmediately);
    engine::Routine<> MoveAsync(Vector3f offset, float seconds);
    void CountMoves(int32_t change);

    engine::Handle<CameraSettingsBehaviour> m_settings;
    // The duration of a movement grows with its distance, between these limits.
    float m_minDistance = 1, m_minMovingTime = 0.33f;
    float m_maxDistance = 40, m_maxMovingTime = 1;
    float m_minZoomDistance = 1, m_minZoomingTime = 1;
    float m_maxZoomDistance = 40, m_maxZoomingTime = 3;

    int32_t m_moveCounter = 0;
};
