#pragma once

#include "client/presentation/camera/CameraController.h"
#include "core/events/Event.h"

/// Flies where a developer steers it: moves with keys or a stick, rotates with the left mouse button held and pans with
/// the right one. All speeds are per frame.
class FreeCameraController final : public CameraController {
public:
    void LateTick() override;
    RECORD(FreeCameraController)

private:
    float m_speedMultiplier = 2; // multiplies all others
    float m_movementSpeed = 0.5f;
    float m_rotationSpeed = 2.5f; // in degrees
    float m_panSpeed = 0.5f;
};

/// Climbs, flies to another place and descends there.
class MovingCameraController final : public CameraController {
public:
    ActionNative<> EventFinishMoving; ///< also raised if the flight had no distance to cover

    /// Starts at the camera's position, looking at `startViewPoint`, and ends `finishViewPointHeight` away from
    /// `finishViewPoint`.
    void StartFlying(Vector3f startViewPoint, Vector3f finishViewPoint, float finishViewPointHeight, float climbHeight,
                     float downhillHeight);
    void LateTick() override;
    RECORD(MovingCameraController)

private:
    /// A phase of a flight. It runs once.
    struct Phase {
        float Length = 0; // in seconds, like Left
        float Left = Length;
        enum { Waiting, Running, Over } State = Waiting;

        void Begin() {
            if (State == Waiting) State = Running;
        }
        /// Uses up the phase's share of the frame time, and returns it.
        float ConsumeTime(float frame);
        bool IsPast(float fraction) const { return Left <= Length * (1 - fraction); }
    };

    float m_climbSpeed = 5, m_flyingSpeed = 5, m_downhillSpeed = 5; // per second
    // The fraction of a phase after which the next one begins.
    float m_startFlyingPercent = 1, m_finishFlyingPercent = 1;

    Vector3f m_startViewPoint, m_flyingDirection;
    Phase m_climb, m_flight, m_downhill;
};
