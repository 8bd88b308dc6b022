#pragma once

#include "engine/navigation/Navigation.h"

#include <memory>

namespace engine {

/// Walks to a destination and avoids other agents. While it is disabled, the commands that return a bool do nothing
/// and return false.
class NavigationAgent : public Component {
public:
    NavigationAgent();
    ~NavigationAgent() override;

    float Speed = 3.5f;       // metres per second
    float AngularSpeed = 120; // degrees per second
    float Acceleration = 30;
    float StoppingDistance = 0;
    float Radius = 0.5f;
    int32_t AvoidancePriority = 50; // avoids agents with the same or a lower value
    AreaMask Areas;
    // Whether it moves and rotates its object. If not, only NextPosition advances.
    bool UpdatesPosition = true, UpdatesRotation = true;

    /// The path is computed in the next frame.
    bool SetDestination(Vector3f target);
    Vector3f Destination() const noexcept { return m_destination; }
    bool CalculatePath(Vector3f target, NavigationPath& path) const;
    bool SetPath(const NavigationPath& path);
    bool ResetPath();
    bool HasPath() const noexcept;
    bool IsPathPending() const noexcept { return m_isPending; }
    PathStatus Status() const noexcept { return m_status; }
    /// True if the ground has changed so that the path is no longer valid.
    bool IsPathStale() const;

    /// Moves the agent directly to a position. Returns false if there is no ground.
    bool Warp(Vector3f to);
    bool IsStopped() const noexcept { return m_isStopped; }
    void SetStopped(bool isStopped) { m_isStopped = isStopped; }
    Vector3f Velocity() const noexcept { return m_velocity; }
    void SetVelocity(Vector3f metresPerSecond) { m_velocity = metresPerSecond; }
    /// The agent's position on the mesh. If other code moves the object, it must also call SetNextPosition, so that the
    /// agent continues from there.
    Vector3f NextPosition() const noexcept { return m_position; }
    void SetNextPosition(Vector3f position);

    // ---- Called in each frame: first all agents plan their movement, then all move, then overlapping agents are
    // pushed apart.

    void Plan(float seconds);
    void Walk(float seconds);
    void ComputePush();
    void ApplyPush(float seconds);
    RECORD(NavigationAgent)

private:
    struct Route;
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
    /// Finds its position on the mesh. Returns false if there is none nearby.
    bool SnapToMesh(float maxDistance);
    /// The velocity towards the next corner of the path, or zero at its end. Also checks whether the agent has arrived,
    /// and starts to cross a link if the agent has reached one.
    Vector3f DesiredVelocity();
    Vector3f AvoidOthers(Vector3f desired) const;
    void MoveOnGround(Vector3f to);
    float GroundAt(Vector3f position) const;
    void Turn(float seconds);

    std::unique_ptr<Route> m_route;
    Vector3f m_position, m_destination;
    Vector3f m_velocity, m_plannedVelocity;
    Vector3f m_push; // by overlapping agents
    PathStatus m_status = PathStatus::Invalid;
    uint32_t m_meshVersion = 0; // when the path was found
    bool m_isPending = false, m_isStopped = false;
};

}
