#include "engine/navigation/NavigationAgent.h"

#include "base/Describe.h"
#include "engine/navigation/NavigationWorld.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

#include <recastnavigation/DetourObstacleAvoidance.h>
#include <recastnavigation/DetourPathCorridor.h>

namespace engine {

DESCRIBE(NavigationAgent, Base<Component>, Speed, AngularSpeed, Acceleration, StoppingDistance, Radius,
         AvoidancePriority, UpdatesPosition, UpdatesRotation)

namespace {
constexpr int MaxCorridor = 256, MaxTurns = 4, MaxNeighbours = 6;
constexpr float NeighbourDistance = 4;
constexpr float MaxSnapDistance = 2; // between the object and the mesh

const NavigationMesh* GroundMesh() { return NavigationWorld::Current().UpdatedMesh(); }
Vector3f Flat(Vector3f v) { return {v.X, 0, v.Z}; }
}

struct NavigationAgent::Route {
    Route() { Corridor.init(MaxCorridor); }
    dtPathCorridor Corridor;
    std::optional<Vector3f> LinkEnd; // set while crossing a link
    bool IsOnMesh = false;
    bool HasPath = false;
};

NavigationAgent::NavigationAgent() : m_route(std::make_unique<Route>()) {}
NavigationAgent::~NavigationAgent() = default;

void NavigationAgent::OnEngineEnabled() {
    NavigationWorld::Current().Add(*this);
    m_position = GetObject().Position();
    m_route->IsOnMesh = false;
}
void NavigationAgent::OnEngineDisabled() {
    NavigationWorld::Current().Remove(*this);
    m_route->HasPath = m_isPending = false;
    m_velocity = {};
}

bool NavigationAgent::SnapToMesh(float maxDistance) {
    const NavigationMesh* mesh = GroundMesh();
    const auto nearest = mesh ? mesh->FindPoint(m_position, maxDistance, mesh->FilterFor(Areas)) : std::nullopt;
    m_route->IsOnMesh = nearest.has_value();
    if (!nearest) return false;
    m_route->Corridor.reset(nearest->Polygon, ToDetour(nearest->Point));
    m_route->HasPath = false;
    return true;
}

// ---- Commands

bool NavigationAgent::SetDestination(Vector3f target) {
    if (!IsActiveAndEnabled() || !GroundMesh()) return false;
    m_destination = target;
    m_isPending = true;
    return true;
}

/// If the agent is standing on something that isn't walkable, the path starts next to it.
bool NavigationAgent::CalculatePath(Vector3f target, NavigationPath& path) const {
    if (!IsActiveAndEnabled()) return false;
    return Navigation::FindPath(m_position, target, Areas, path) ||
           (m_route->IsOnMesh && Navigation::FindPath(FromDetour(m_route->Corridor.getPos()), target, Areas, path));
}

bool NavigationAgent::SetPath(const NavigationPath& path) {
    if (!IsActiveAndEnabled() || path.Polygons.empty() || !SnapToMesh(MaxSnapDistance)) return false;
    const Vector3f target = path.Corners.Last();
    m_route->Corridor.reset(path.Polygons[0], m_route->Corridor.getPos());
    m_route->Corridor.setCorridor(ToDetour(target), path.Polygons.data(), int(path.Polygons.size()));
    m_route->HasPath = true;
    m_destination = target;
    m_status = path.Status;
    m_isPending = false;
    m_meshVersion = GroundMesh()->Version();
    return true;
}

bool NavigationAgent::ResetPath() {
    if (!IsActiveAndEnabled()) return false;
    m_route->HasPath = m_isPending = false;
    m_status = PathStatus::Invalid;
    return true;
}

bool NavigationAgent::HasPath() const noexcept { return m_route->HasPath; }

bool NavigationAgent::IsPathStale() const {
    const NavigationMesh* mesh = GroundMesh();
    if (!HasPath() || !mesh || mesh->Version() == m_meshVersion) return false;
    const dtQueryFilter filter = mesh->FilterFor(Areas);
    return !m_route->Corridor.isValid(MaxCorridor, &mesh->Query(), &filter);
}

bool NavigationAgent::Warp(Vector3f to) {
    if (!IsActiveAndEnabled()) return false;
    const Vector3f previousPosition = std::exchange(m_position, to);
    if (!SnapToMesh(MaxSnapDistance)) {
        m_position = previousPosition;
        return false;
    }
    m_velocity = {};
    if (UpdatesPosition) GetObject().SetPosition(to);
    return true;
}

void NavigationAgent::SetNextPosition(Vector3f position) {
    m_position = position;
    const NavigationMesh* mesh = GroundMesh();
    if (!mesh || !m_route->IsOnMesh) return;
    const dtQueryFilter filter = mesh->FilterFor(Areas);
    m_route->Corridor.movePosition(ToDetour(position), &mesh->Query(), &filter);
    const bool isLost =
        Vector3f::Distance(Flat(FromDetour(m_route->Corridor.getPos())), Flat(position)) > MaxSnapDistance;
    if (!isLost) return;
    const bool hadPath = m_route->HasPath; // SnapToMesh drops the path
    SnapToMesh(MaxSnapDistance);
    m_isPending |= hadPath; // plans a new path from the new position
}

// ---- Update

void NavigationAgent::Plan(float seconds) {
    if (!m_route->IsOnMesh && !SnapToMesh(MaxSnapDistance)) return;
    if (IsPathStale()) m_isPending = true;
    if (std::exchange(m_isPending, false)) {
        static NavigationPath path;
        m_route->HasPath = false;
        m_status = PathStatus::Invalid;
        const Vector3f destination = m_destination;
        if (CalculatePath(destination, path)) SetPath(path);
        m_destination = destination; // SetPath has replaced it with the end of the path
    }
    const Vector3f desired = m_isStopped ? Vector3f() : DesiredVelocity();
    const Vector3f change = AvoidOthers(desired) - m_velocity;
    const float maximum = Acceleration * seconds, length = change.magnitude();
    m_plannedVelocity = m_velocity + (length > maximum ? change * (maximum / length) : change);
}

Vector3f NavigationAgent::DesiredVelocity() {
    if (!m_route->HasPath) return {};
    if (m_route->LinkEnd) return Flat(*m_route->LinkEnd - m_position).normalized() * Speed;
    const NavigationMesh* mesh = GroundMesh();
    const dtQueryFilter filter = mesh->FilterFor(Areas);
    std::array<Vector3f, MaxTurns> corners;
    std::array<unsigned char, MaxTurns> flags{};
    std::array<dtPolyRef, MaxTurns> polygons{};
    const int count =
        m_route->Corridor.findCorners(&corners[0].X, flags.data(), polygons.data(), MaxTurns, &mesh->Query(), &filter);
    if (count == 0) return {};
    const Vector3f offset = Flat(corners[0] - m_position);
    const float distance = offset.magnitude();
    if (flags[0] & DT_STRAIGHTPATH_OFFMESH_CONNECTION && distance < Radius) {
        std::array<dtPolyRef, 2> ends{};
        Vector3f start, end;
        if (m_route->Corridor.moveOverOffmeshConnection(polygons[0], ends.data(), &start.X, &end.X, &mesh->Query()))
            m_route->LinkEnd = end;
        return offset.normalized() * Speed;
    }
    const bool isLast = flags[0] & DT_STRAIGHTPATH_END;
    constexpr float ArrivalDistance = 0.05f;
    if (isLast && distance <= std::max(StoppingDistance, ArrivalDistance)) {
        m_route->HasPath = StoppingDistance > 0; // an agent that keeps a distance continues if it is pushed away
        return {};
    }
    return offset * (Speed / std::max(distance, 0.001f));
}

Vector3f NavigationAgent::AvoidOthers(Vector3f desired) const {
    if (desired == Vector3f()) return desired;
    static const std::unique_ptr<dtObstacleAvoidanceQuery, void (*)(dtObstacleAvoidanceQuery*)> query = [] {
        auto* newQuery = dtAllocObstacleAvoidanceQuery();
        newQuery->init(MaxNeighbours, 1);
        return std::unique_ptr<dtObstacleAvoidanceQuery, void (*)(dtObstacleAvoidanceQuery*)>(
            newQuery, &dtFreeObstacleAvoidanceQuery);
    }();
    query->reset();
    for (const NavigationAgent* other : NavigationWorld::Current().Agents()) {
        if (other == this || other->AvoidancePriority > AvoidancePriority) continue; // a lower value has priority
        if ((other->m_position - m_position).sqrMagnitude() > NeighbourDistance * NeighbourDistance) continue;
        if (query->getObstacleCircleCount() == MaxNeighbours) break;
        query->addCircle(ToDetour(other->m_position), other->Radius, ToDetour(other->m_velocity),
                         ToDetour(other->m_velocity));
    }
    if (query->getObstacleCircleCount() == 0) return desired;
    const dtObstacleAvoidanceParams params{.velBias = 0.5f,
                                           .weightDesVel = 2,
                                           .weightCurVel = 0.75f,
                                           .weightSide = 0.75f,
                                           .weightToi = 2.5f,
                                           .horizTime = 2.5f,
                                           .gridSize = 33,
                                           .adaptiveDivs = 7,
                                           .adaptiveRings = 2,
                                           .adaptiveDepth = 3};
    Vector3f chosen;
    query->sampleVelocityAdaptive(ToDetour(m_position), Radius, Speed, ToDetour(m_velocity), ToDetour(desired),
                                  &chosen.X, &params);
    return chosen;
}

/// Uses a ray, since the heights of the mesh are too imprecise.
float NavigationAgent::GroundAt(Vector3f position) const {
    constexpr float Above = 1, Below = 2;
    const auto hit = Physics::CastRay({position + Vector3f::up * Above, Vector3f::down, Above + Below,
                                       LayerMask::Of({"Default", "Terrain", "Location"}), Triggers::Skipped});
    return hit ? hit->Point.Y : position.Y;
}

void NavigationAgent::Walk(float seconds) {
    m_velocity = m_plannedVelocity;
    if (!m_route->IsOnMesh || m_velocity == Vector3f()) return;
    const Vector3f next = m_position + m_velocity * seconds;
    if (m_route->LinkEnd) {
        m_position = next;
        if (Flat(*m_route->LinkEnd - next).magnitude() <= m_velocity.magnitude() * seconds) {
            m_position = *m_route->LinkEnd;
            m_route->LinkEnd.reset();
        }
    } else {
        MoveOnGround(next);
    }
    if (UpdatesPosition) {
        m_position.Y = GroundAt(m_position);
        GetObject().SetPosition(m_position);
    }
    if (UpdatesRotation) Turn(seconds);
}

/// Stops at the edge of the mesh.
void NavigationAgent::MoveOnGround(Vector3f to) {
    const dtQueryFilter filter = GroundMesh()->FilterFor(Areas);
    m_route->Corridor.movePosition(ToDetour(to), &GroundMesh()->Query(), &filter);
    m_position = FromDetour(m_route->Corridor.getPos());
}

void NavigationAgent::ComputePush() {
    constexpr float Height = 1.5f; // ignore agents above and below
    m_push = {};
    // The direction if two agents are at the same position. It depends on their order, so that they move apart.
    Vector3f side = Vector3f::right;
    for (const NavigationAgent* other : NavigationWorld::Current().Agents()) {
        if (other == this) side = -side;
        const Vector3f offset = Flat(m_position - other->m_position);
        const float distance = offset.magnitude(), depth = Radius + other->Radius - distance;
        if (other == this || depth <= 0 || std::abs(m_position.Y - other->m_position.Y) > Height) continue;
        m_push = m_push + (distance > 0.001f ? offset * (1 / distance) : side) * (depth / 2);
    }
}

void NavigationAgent::ApplyPush(float seconds) {
    constexpr float MaxSpeed = 2.5f; // so that agents don't jump
    if (m_push == Vector3f() || !UpdatesPosition || !m_route->IsOnMesh || m_route->LinkEnd) return;
    const float length = m_push.magnitude();
    MoveOnGround(m_position + m_push * std::min(1.0f, MaxSpeed * seconds / length));
    m_position.Y = GroundAt(m_position);
    GetObject().SetPosition(m_position);
}

void NavigationAgent::Turn(float seconds) {
    const Quaternion target = Quaternion::LookRotation(m_velocity.normalized());
    GetObject().SetRotation(Quaternion::RotateTowards(GetObject().Rotation(), target, AngularSpeed * seconds));
}

}
