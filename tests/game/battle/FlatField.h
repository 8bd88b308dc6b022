/*
 * Replaces the engine with simple geometry: a clock, ground with an optional wall, bodies, path
 * finding and a scene. FixedStepTime feeds the global TimeManager. A FlatBody registers with its
 * FlatGround, and its Move checks the wall and the other registered bodies. A FlatAgent reads its
 * position from a body and merely points towards the destination, so the character has to move the
 * body itself. FlatScene offers a FlatScenario, which answers questions about teams, zones, views
 * and paths.
 */
#pragma once

#include "game/battle/robbing/RobBuilding.h"
#include "game/battle/session/EngineCharacter.h"
#include "game/battle/session/SceneServices.h"
#include "game/battle/session/TimeManager.h"

/// The game time, which advances in equal steps.
struct FixedStepTime {
    float Now = 0;
    int32_t Frame = 0;

    // Call this before the first step: it sets the global time to 0 but leaves Now and Frame
    // alone. The functions keep a pointer to this object, so it must stay in place while the game
    // asks for the time.
    void ResetTime(float step) {
        TimeManager::DeltaTime = step;
        TimeManager::Time = 0;
        TimeManager::FuncRealtimeSinceStartup = [this] { return Now; };
        TimeManager::FuncFrameCount = [this] { return Frame; };
        TimeManager::GetTimeScaleFunc = [] { return 1.0f; };
        TimeManager::SetTimeScaleFunc = [](float) {};
    }
    void NextStep() {
        // Now and the global time get the same value, so code that reads either one sees the same
        // moment.
        TimeManager::Time = Now += TimeManager::DeltaTime;
        Frame++;
    }
};

class FlatBody;

/// Flat ground for battles without an engine. Bodies slide along each other and along the wall.
struct FlatGround {
    BXList<FlatBody*> Bodies;
    float WallZ = std::numeric_limits<float>::max(); // the wall runs from left to right; by default, there is none
};

/// Counts calls that switch something on and off: it is on while the count is at least 0.
struct SwitchCounter {
    // It starts switched on. Two calls with false give -2, and then two calls with true are needed
    // to switch it on again. An additional true at 0 gives 1, so the next false leaves it on.
    int32_t Count = 0;
    bool IsOn() const { return Count >= 0; }
    void Switch(bool on) { Count += on ? 1 : -1; }
};

class FlatBody : public ICharacterController {
public:
    // The ground keeps a plain pointer to the body until the destructor removes it, so the ground
    // must outlive the body.
    FlatBody(FlatGround& ground, Vector3f position, Quaternion rotation)
        : m_ground(ground), m_position(position), m_rotation(rotation) {
        m_ground.Bodies.Add(this);
    }
    ~FlatBody() override { m_ground.Bodies.Remove(this); }

    Vector3f Position() const override { return m_position; }
    void SetPosition(Vector3f position) override { m_position = position; }
    Quaternion Rotation() const override { return m_rotation; }
    void SetRotation(Quaternion rotation) override { m_rotation = rotation; }
    bool Enabled() const override { return m_collisions.IsOn(); }
    void SetEnabled(bool enabled) override { m_collisions.Switch(enabled); }
    bool SceneObjectActiveSelf() const override { return m_active.IsOn(); }
    void SetSceneObjectActiveSelf(bool active) override { m_active.Switch(active); }
    bool SceneObjectActiveInHierarchy() const override { return m_active.IsOn(); }
    Vector3f GetPositionByTag(CharacterTags tag) const override {
        // Loot drops at the feet. Other tags share the middle of the body, 0.9 above the position
        // at the default height.
        return tag == CharacterTags::LootDrop ? m_position : m_position + Vector3f::up * (m_height / 2);
    }

    CollisionFlags collisionFlags() const override {
        // Sides refers to the last Move and stays set until the next one, while Below follows the
        // current height.
        return (isGrounded() ? CollisionFlags::Below : CollisionFlags{}) |
               (m_isAtWall ? CollisionFlags::Sides : CollisionFlags{});
    }
    Vector3f center() const override { return Vector3f::up * (m_height / 2); }
    // The center can't be set because it follows from the height.
    void SetCenter(Vector3f) override {}
    bool detectCollisions() const override { return Enabled(); }
    void SetDetectCollisions(bool) override {}
    float height() const override { return m_height; }
    void SetHeight(float height) override { m_height = height; }
    // Move never leaves a body below 0, so standing on the ground means a height of exactly 0.
    bool isGrounded() const override { return m_position.Y <= 0; }
    float radius() const override { return m_radius; }
    void SetRadius(float radius) override { m_radius = radius; }
    float slopeLimit() const override { return 45; }
    void SetSlopeLimit(float) override {}
    float stepOffset() const override { return 0; }
    void SetStepOffset(float) override {}
    Vector3f velocity() const override { return {}; }
    Vector3f forward() const override { return m_rotation * Vector3f::forward; }
    Vector3f right() const override { return m_rotation * Vector3f::right; }

    // Limits the motion at the wall, keeps the body above the ground and then pushes it out of the
    // bodies it overlaps. There is no gravity: a body falls only if the motion points down.
    CollisionFlags Move(Vector3f motion) override {
        // The room left between the front of the body and the wall. With the wall at 5, a radius
        // of 0.3 and Z at 4.5, it is 0.2, so a motion of 0.5 is cut to 0.2 and counts as touching
        // the wall.
        const float distanceToWall = m_ground.WallZ - m_radius - m_position.Z;
        m_isAtWall = motion.Z > distanceToWall;
        if (m_isAtWall) motion.Z = std::max(distanceToWall, 0.0f); // bodies inside the wall stay there
        m_position += motion;
        m_position.Y = std::max(m_position.Y, 0.0f);
        // Moves this body and never the other one. The bodies are handled in the order of the
        // list, each from the position that the previous push left, so the order of creation can
        // affect the result.
        for (const FlatBody* other : m_ground.Bodies) {
            Vector3f away = m_position - other->m_position;
            // Height doesn't matter: bodies collide like endless columns.
            away.Y = 0;
            const float minDistance = m_radius + other->m_radius;
            // The zero check skips the body itself, which is in the list too, and bodies at the
            // same point, for which there is no direction to push.
            if (away.sqrMagnitude() >= minDistance * minDistance || away == Vector3f::zero || !other->Enabled() ||
                m_ignoredBodies.Exists([&](auto* body) { return body == other; }))
                continue;
            // Pushes by the overlap. Two radii of 0.3 require a distance of 0.6, so at a distance
            // of 0.5 the body moves away by 0.1, which makes it slide along the other.
            m_position += away.normalized() * (minDistance - away.magnitude());
        }
        return collisionFlags();
    }
    // Doesn't move the body; it just reports whether it stands on the ground.
    bool SimpleMove(Vector3f) override { return isGrounded(); }
    // Affects the moves of this body alone. For bodies that should pass through each other, both
    // need the call.
    void IgnoreCollision(ICharacterController& other, bool ignore) override {
        if (ignore)
            m_ignoredBodies.Add(&other);
        else
            m_ignoredBodies.Remove(&other);
    }

private:
    FlatGround& m_ground;
    Vector3f m_position;
    Quaternion m_rotation;
    float m_height = 1.8f;
    float m_radius = 0.3f;
    bool m_isAtWall = false;
    SwitchCounter m_collisions, m_active;
    BXList<ICharacterController*> m_ignoredBodies;
};

/// All paths are straight and immediately available. The character itself moves along them.
class FlatAgent : public INavMeshAgent {
public:
    // Keeps a reference, so the body must outlive the agent.
    explicit FlatAgent(const FlatBody& body) : m_body(body) {}

    void ResetPath() override { m_hasPath = false; }
    // A disabled agent refuses and keeps its previous destination and path. Refused calls don't
    // count as searches.
    bool SetDestination(Vector3f target) override {
        if (!Enabled()) return false;
        PathSearchCount++;
        m_destination = target;
        return m_hasPath = true;
    }
    bool ForceCalculatePath(Vector3f target) override { return SetDestination(target); }
    // Doesn't move anything, as the position belongs to the body.
    bool Warp(Vector3f) override { return Enabled(); }
    bool IsPathStale() const override { return false; }
    NavMeshPathStatus PathStatus() const override {
        // Depends on the path alone, whereas HasPath also requires an enabled agent.
        return m_hasPath ? NavMeshPathStatus::PathComplete : NavMeshPathStatus::PathInvalid;
    }
    bool PathPending() const override { return false; }
    float StoppingDistance() const override { return 0; }
    float Speed() const override { return m_speed; }
    void SetSpeed(float speed) override { m_speed = speed; }
    Vector3f Velocity() const override { return {}; }
    void SetVelocity(Vector3f) override {}
    float AngularSpeed() const override { return 0; }
    void SetAngularSpeed(float) override {}
    float Radius() const override { return m_radius; }
    void SetRadius(float radius) override { m_radius = radius; }
    bool HasPath() const override { return m_hasPath && Enabled(); }
    bool UpdatePosition() const override { return true; }
    void SetUpdatePosition(bool) override {}
    bool UpdateRotation() const override { return false; }
    void SetUpdateRotation(bool) override {}
    // The horizontal direction from the body straight to the destination, calculated anew for each
    // call, so it stays right while the character moves.
    Vector3f Forward() const override {
        Vector3f offset = m_destination - m_body.Position();
        offset.Y = 0;
        return offset.normalized();
    }
    Vector3f Position() const override { return m_body.Position(); }
    Vector3f Destination() const override { return m_destination; }
    Vector3f NextPosition() const override { return m_body.Position(); }
    void SetNextPosition(Vector3f) override {}
    Quaternion Rotation() const override { return m_body.Rotation(); }
    void SetRotation(Quaternion) override {}
    bool HasPartialPath() const override { return false; }
    bool Stopped() const override { return m_isStopped && Enabled(); }
    void SetStopped(bool stopped) override { m_isStopped = stopped; }
    bool Enabled() const override { return m_enabled.IsOn(); }
    void SetEnabled(bool enabled) override { m_enabled.Switch(enabled); }
    int32_t EnabledCounter() const override { return m_enabled.Count; }
    // Replaces the count directly instead of switching once, so a value from EnabledCounter can be
    // restored. Negative values mean disabled.
    void SetEnabledCounter(int32_t counter) override { m_enabled.Count = counter; }
    int32_t AvoidancePriority() const override { return m_priority; }
    void SetAvoidancePriority(int32_t priority) override { m_priority = priority; }
    void EnableWalkableArea() override {}

    // Lets a test check how often a character searches for a path.
    int32_t PathSearchCount = 0;

private:
    const FlatBody& m_body;
    Vector3f m_destination;
    bool m_hasPath = false;
    bool m_isStopped = false;
    float m_speed = 1;
    float m_radius = 0.3f;
    int32_t m_priority = 50;
    SwitchCounter m_enabled;
};

/// A single zone in which two teams and the village fight each other. A wall can block views and paths.
class FlatScenario : public IScenarioManager,
                     public IMapZoneController,
                     public ZR_Core::Interfaces::IScenarioRespawnController {
public:
    bool AreTeamsAllied(TeamType team1, TeamType team2) const override { return team1 == team2; }
    bool CanRobBuildings(TeamType) const override { return true; }
    // One object plays all three roles. The private overrides below remain reachable through these
    // interfaces.
    IMapZoneController& Zones() override { return *this; }
    IScenarioRespawnController& Respawn() override { return *this; }

    // Blocks views and paths, while the wall of FlatGround stops bodies. They are separate values,
    // so a test that wants a complete wall must set both.
    float WallZ = std::numeric_limits<float>::max(); // as in FlatGround

private:
    // The same default zone for each point, so positions make no difference to zone rules.
    BattleZone GetZoneInPoint(Vector3f) const override { return {}; }
    BattleZone ActiveZones() const override { return {}; }
    /// True if the wall is between the two points.
    bool HasLocationHit(Vector3f from, Vector3f to) const override { return from.Z < WallZ != to.Z < WallZ; }
    bool LengthPathToTarget(Vector3f from, Vector3f to, float& distance) const override {
        // The distance is set even if the wall blocks the path. With the wall at 5, going from Z 4
        // to Z 6 gives a distance of 2 and the result false.
        distance = Vector3f::Distance(from, to);
        return !HasLocationHit(from, to);
    }
    int32_t GetFireAlarmLevel(Vector3f, TeamType) const override { return 3; }
    int32_t NpcRespawnPointCount() const override { return 0; }
};

/// A house far from the fight.
struct TestHouse : ZR_Core::Rob::IRobBuildingPoint {
    explicit TestHouse(int32_t id) : m_id(id) {}
    int32_t ID() const override { return m_id; }
    // The ID spaces the houses 10 apart: house 1 is at X 110, house 2 at X 120. The way point and
    // the spawn point of a house coincide with it.
    Vector3f Position() const override { return {100.0f + 10 * float(m_id), 0, 0}; }
    Quaternion Rotation() const override { return Quaternion::identity; }
    Vector3f WayPointPosition() const override { return Position(); }
    Quaternion WayPointRotation() const override { return Rotation(); }
    Vector3f SpawnNpcPosition() const override { return Position(); }
    Quaternion SpawnNpcRotation() const override { return Rotation(); }
    ZR_Core::RobBuildingType BuildingType() const override { return ZR_Core::RobBuildingType::Common; }
    bool AllowKeyGeneration() const override { return true; }
    float TimeBetweenSpawnGuards() const override { return 1; }
    const std::string& Name() const override { return m_name; }

private:
    const int32_t m_id;
    const std::string m_name = "house";
};

// The hooks are empty because nothing in the scene changes by itself. The scenario is a public
// member, so a test can move its wall, and the returned pointer is valid as long as the scene.
struct FlatScene : ISceneController {
    void Init(BattleController&) override {}
    void DeInit() override {}
    void Tick() override {}
    void LateTick() override {}
    base::Ptr<IScenarioManager> ScenarioManager() override { return &Scenario; }
    base::Ptr<IBehaviourManager> BehaviourManager() override { return nullptr; }

    FlatScenario Scenario;
};
