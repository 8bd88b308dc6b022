/*
 * Lets the battle logic steer a character through the engine's navigation agent. Most calls pass
 * straight to the agent, so its state is the only copy; position and rotation are read from its
 * scene object. Enabling is counted here, and calls that need an active agent check for that
 * first.
 */
#pragma once

#include "arena/bridge/CountedSwitch.h"
#include "engine/navigation/NavigationAgent.h"
#include "game/battle/session/EngineCharacter.h"

namespace Vevozu::Engine {

using ZR_Core::Enums::NavMeshPathStatus;

/// Moves a character of the battle on the ground of the arena.
class EngineNavMeshAgent final : public ZR_Core::Interfaces::INavMeshAgent {
public:
    /// The largest distance between an unreachable target and the end of the path to it.
    static constexpr float MaxNearestPointDistance = 12;

    // From the start the agent moves its object itself, until SetUpdatePosition changes this.
    explicit EngineNavMeshAgent(engine::NavigationAgent& agent) : Agent(agent) { agent.UpdatesPosition = true; }

    engine::Handle<engine::NavigationAgent> Agent;

    void ResetPath() override { Agent->ResetPath(); }
    bool SetDestination(Vector3f target) override { return Agent->SetDestination(target); }
    bool Warp(Vector3f newPosition) override { return Agent->Warp(newPosition); }
    bool IsPathStale() const override { return Agent->IsPathStale(); }
    // The cast keeps the number, so both enumerations must list their values in the same order.
    NavMeshPathStatus PathStatus() const override { return NavMeshPathStatus(Agent->Status()); }
    bool PathPending() const override { return Agent->IsPathPending(); }
    float StoppingDistance() const override { return Agent->StoppingDistance; }
    void SetStoppingDistance(float distance) { Agent->StoppingDistance = distance; }
    float Speed() const override { return Agent->Speed; }
    void SetSpeed(float speed) override { Agent->Speed = speed; }
    Vector3f Velocity() const override { return Agent->Velocity(); }
    void SetVelocity(Vector3f velocity) override { Agent->SetVelocity(velocity); }
    float AngularSpeed() const override { return Agent->AngularSpeed; }
    void SetAngularSpeed(float speed) override { Agent->AngularSpeed = speed; }
    float Radius() const override { return Agent->Radius; }
    void SetRadius(float radius) override { Agent->Radius = radius; }
    bool HasPath() const override { return Agent->HasPath(); }
    bool UpdatePosition() const override { return Agent->UpdatesPosition; }
    void SetUpdatePosition(bool update) override { Agent->UpdatesPosition = update; }
    bool UpdateRotation() const override { return Agent->UpdatesRotation; }
    void SetUpdateRotation(bool update) override { Agent->UpdatesRotation = update; }
    Vector3f Forward() const override { return Agent->GetObject().Forward(); }
    Vector3f Position() const override { return Agent->GetObject().Position(); }
    Vector3f Destination() const override { return Agent->Destination(); }
    Vector3f NextPosition() const override { return Agent->NextPosition(); }
    void SetNextPosition(Vector3f position) override { Agent->SetNextPosition(position); }
    Quaternion Rotation() const override { return Agent->GetObject().Rotation(); }
    void SetRotation(Quaternion rotation) override { Agent->GetObject().SetRotation(rotation); }
    // While a path is still being computed, the status doesn't yet describe it, so the answer is
    // false.
    bool HasPartialPath() const override { return !PathPending() && PathStatus() == NavMeshPathStatus::PathPartial; }
    // An inactive agent counts as not stopped, and the agent isn't asked.
    bool Stopped() const override { return Agent->IsActiveAndEnabled() && Agent->IsStopped(); }
    // Ignored while the agent is inactive, and not remembered: a caller has to repeat it after
    // enabling the agent.
    void SetStopped(bool stopped) override {
        if (Agent->IsActiveAndEnabled()) Agent->SetStopped(stopped);
    }
    bool Enabled() const override { return m_switch.IsOn(); }
    // Passes on only a change of the counted state. After two calls with false, one true leaves
    // the agent off and the second turns it on.
    void SetEnabled(bool enabled) override {
        if (m_switch.Set(enabled)) Agent->SetOn(enabled);
    }
    int32_t EnabledCounter() const override { return m_switch.Counter; }
    // Replaces the count without switching the agent. The next SetEnabled compares against the new
    // count: from -1, a true gives 0 and turns the agent on.
    void SetEnabledCounter(int32_t counter) override { m_switch.Counter = counter; }
    int32_t AvoidancePriority() const override { return Agent->AvoidancePriority; }
    void SetAvoidancePriority(int32_t priority) override { Agent->AvoidancePriority = priority; }
    // Returns false if the agent is inactive or no path is found, even to a nearby point. In these
    // cases SetPath isn't called.
    bool ForceCalculatePath(Vector3f targetPos) override;
    // Adds the lowest area bit and keeps the others, so 6 becomes 7 and a repeated call changes
    // nothing.
    void EnableWalkableArea() override { Agent->Areas.Bits |= 1; }

private:
    CountedSwitch m_switch;
    engine::NavigationPath m_meshPath; // kept to reuse its memory
};

}
