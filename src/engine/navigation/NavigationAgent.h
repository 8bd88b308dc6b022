#pragma once

#include "engine/navigation/Navigation.h"

#include <memory>

namespace engine {

/// Walks over the ground to where it is sent, round others that do the same. While it is switched off it ignores every
/// order and answers false.
class NavigationAgent : public Component {
public:
    NavigationAgent();
    ~NavigationAgent() override;

    float Speed = 3.5f;       // metres a second
    float AngularSpeed = 120; // degrees a second
    float Acceleration = 30;
    float StoppingDistance = 0;
    float Radius = 0.5f;
    int32_t AvoidancePriority = 50; // gives way to those with the same or a lower number
    AreaMask Areas;
    // Whether it moves and turns its object. Otherwise only NextPosition goes on.
    bool UpdatesPosition = true, UpdatesRotation = true;

    /// The way comes with the next frame.
    bool SetDestination(Vector3f target);
    Vector3f Destination() const noexcept { return m_destination; }
    bool CalculatePath(Vector3f target, NavigationPath& path) const;
    bool SetPath(const NavigationPath& path);
    bool ResetPath();
    bool HasPath() const noexcept;
    bool IsPathPending() const noexcept { return m_isPending; }
    PathStatus Status() const noexcept { return m_status; }
    /// The ground has changed since the way was found.
    bool IsPathStale() const;

    /// Puts it there without a walk, if there is ground.
    bool Warp(Vector3f to);
    bool IsStopped() const noexcept { return m_isStopped; }
    void SetStopped(bool isStopped) { m_isStopped = isStopped; }
    Vector3f Velocity() const noexcept { return m_velocity; }
    void SetVelocity(Vector3f metresPerSecond) { m_velocity = metresPerSecond; }
    /// Where it is on the mesh. Whoever moves the object sets it, and the agent goes on from there.
    Vector3f NextPosition() const noexcept { return m_position; }
    void SetNextPosition(Vector3f position);

    // ---- For the frame: first all choose their way, then all go it. Whoever has come into others is pushed out.

    void Plan(float seconds);
    void Walk(float seconds);
    void FeelOthers();
    void GiveWay(float seconds);
    RECORD(NavigationAgent)

private:
    struct Way;
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
    /// Whether it knows where on the mesh it stands.
    bool Land(float maxDistance);
    /// Towards the next corner of the way. Zero at its end.
    Vector3f WantedVelocity();
    Vector3f AvoidOthers(Vector3f wanted) const;
    void MoveOnGround(Vector3f to);
    float GroundAt(Vector3f position) const;
    void Turn(float seconds);

    std::unique_ptr<Way> m_way;
    Vector3f m_position, m_destination;
    Vector3f m_velocity, m_planned;
    Vector3f m_push; // of the others
    PathStatus m_status = PathStatus::Invalid;
    uint32_t m_meshVersion = 0; // when the way was found
    bool m_isPending = false, m_isStopped = false;
};

}
