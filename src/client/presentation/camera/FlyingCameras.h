#pragma once

#include "client/presentation/camera/CameraController.h"
#include "core/events/Event.h"

/// Flies where a developer wants: by keys or a stick, turned with the left mouse button held and shifted with the right
/// one. All speeds are for one frame.
class FreeCameraController final : public CameraController {
public:
    void LateTick() override;
    RECORD(FreeCameraController)

private:
    float m_speedMultiplier = 2; // of all others
    float m_movementSpeed = 0.5f;
    float m_rotationSpeed = 2.5f; // in degrees
    float m_panSpeed = 0.5f;
};

/// Rises, flies to another place and comes down there.
class MovingCameraController final : public CameraController {
public:
    ActionNative<> EventFinishMoving; ///< also of a flight that had nowhere to go

    /// From where the camera is, looking at the first point, until it sees the last one from that far.
    void StartFlying(Vector3f startViewPoint, Vector3f finishViewPoint, float finishViewPointHeight, float climbHeight,
                     float downhillHeight);
    void LateTick() override;
    RECORD(MovingCameraController)

private:
    /// A part of a flight. It runs once.
    struct Phase {
        float Length = 0; // in seconds, as the others
        float Left = Length;
        enum { Waiting, Running, Over } State = Waiting;

        void Begin() {
            if (State == Waiting) State = Running;
        }
        /// How much of a frame it takes.
        float Take(float frame);
        bool IsPast(float share) const { return Left <= Length * (1 - share); }
    };

    float m_climbSpeed = 5, m_flyingSpeed = 5, m_downhillSpeed = 5; // in a second
    float m_startFlyingPercent = 1, m_finishFlyingPercent = 1; // how much of a phase is over when the next one begins

    Vector3f m_startViewPoint, m_flyingDirection;
    Phase m_climb, m_flight, m_downhill;
};
