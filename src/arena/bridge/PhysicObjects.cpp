/*
 * Implements the scene side of breakables, gates, key gates, ships and robbable buildings. Objects
 * built on the common base must run InitCollider first, since their position, state and sector
 * tests go through the collider it finds. Trigger contacts become events for characters that
 * aren't NPCs, while attacks ask the breakables whether they lie in a sector. A building's
 * component instead listens to robbery events and switches the layer of a character's capsule,
 * which it gets from the character registry.
 */
#include "arena/bridge/PhysicObjects.h"

#include "app/utils/InitUtils.h"
#include "arena/bridge/SceneController.h"
#include "base/Describe.h"
#include "game/battle/IMainManager.h"
#include "game/characters/Character.h"

namespace Vevozu::Engine {

using BX::Core::Engine::InitUtils;
using ZR_Core::World::BreakableTargetPoint;

DESCRIBE(PhysicObjectBase, Base<engine::Component>)
DESCRIBE(PhysicBreakableController, Base<PhysicObjectBase>)
DESCRIBE(PhysicBreakableGateController, Base<PhysicBreakableController>)
DESCRIBE(PhysicInteractivObjectController, Base<PhysicObjectBase>)
DESCRIBE(PhysicKeyGateController, Base<PhysicInteractivObjectController>, _animation, _openAnimation, _closeAnimation,
         m_obstacles)
DESCRIBE(PhysicDrakarController, Base<PhysicObjectBase>)
DESCRIBE(PhysicRobBuildingController, Base<engine::Component>, m_oneWayCollision)

static PhysicCharactersController& Characters() {
    return static_cast<SceneController&>(*GameProgram().SceneController()).Characters();
}

// ---- All objects

void PhysicObjectBase::InitCollider() {
    InitUtils::ValidateInit(*this);
    Controller = GetObject().Get<engine::Collider>();
}
void PhysicObjectBase::DeInitCollider() { InitUtils::ValidateDeInit(*this); }

void PhysicObjectBase::RaiseForCharacter(const ActionNative<::Character&>& event, const engine::Collider& other) {
    // Without a listener, the character lookup is skipped.
    if (!event) return;
    const auto character = PhysicCharactersController::CharacterOf(other);
    if (character && !character->IsNPC()) event.SafeInvoke(*character);
}

// ---- Breakables

void PhysicBreakableController::Init() {
    InitCollider();
    // The plain sector test uses this copy, so the object must be in its place before Init runs.
    m_position = Position();
}

bool PhysicBreakableController::FitsSector(const ::Character& character, float sectorRange, float sectorAngle) const {
    // A breakable whose collider is off is never hit. The inner call is virtual, so gates apply
    // their own test.
    return Enabled() && FitsSector(character.Position(), character.Direction(), sectorRange, sectorAngle);
}

bool PhysicBreakableController::FitsSector(Vector3f position, Vector3f direction, float range, float angle) const {
    Vector3f offset = m_position - position;
    // Height is ignored: an offset of (1, 5, 1) counts as about 1.41 away.
    offset.Y = 0;
    return offset.magnitude() <= range && Vector3f::Angle(direction, offset) <= angle;
}

/// The closer the attacker, the more of the gate an attack covers.
bool PhysicBreakableGateController::FitsSector(Vector3f position, Vector3f direction, float range, float angle) const {
    // Measured to the nearest point of the collider instead of its centre, so a long gate can be
    // hit near its ends.
    const Vector3f offset = Controller->ClosestPoint(position) - position;
    const float distance = offset.magnitude();
    if (range < distance) return false;
    // An attacker inside the collider has no direction to it, so no angle can be compared.
    if (distance == 0) return true;
    const float offsetAngle = Vector3f::Angle(direction, offset);
    // The arc cosine is how far to each side a flat face stays within range. At distance 1 and
    // range 2 it adds 60 degrees to `angle`; at distance 2 it adds 0. The earlier returns keep the
    // ratio between 0 and 1 and rule out a division by zero.
    return offsetAngle <= angle || offsetAngle <= std::acos(distance / range) * 57.29578f + angle;
}

PhysicBreakableController::TargetPoints PhysicBreakableGateController::CreateBreakableTargetPoints() const {
    constexpr float DistanceToSide = 0.5f, DistanceToEnd = 0.75f, Height = 0.5f;
    const auto& box = dynamic_cast<const engine::BoxCollider&>(*Controller);
    const Vector3f size = box.Size(), center = box.Center(), position = Position();
    // Gates that are long along z would need DistanceToSide in x instead, but there are none.
    const float x = size.X / 2, z = size.Z / 2 + DistanceToSide;
    const bool isLongAlongX = size.X > size.Z;
    // The rows stop short of the ends. For a size of 6 by 1 in x and z, they run from x = -2.25 to
    // 2.25, at z = -1 and z = 1.
    const Vector3f insetX = isLongAlongX ? Vector3f(DistanceToEnd, 0, 0) : Vector3f();
    const Vector3f insetZ = isLongAlongX ? Vector3f() : Vector3f(0, 0, DistanceToEnd);
    const Vector3f a = Vector3f(-x, 0, -z) + insetX + insetZ, b = Vector3f(x, 0, -z) - insetX + insetZ;
    const Vector3f c = Vector3f(-x, 0, z) + insetX - insetZ, d = Vector3f(x, 0, z) - insetX - insetZ;

    // The angle is negated because the formula below turns the opposite way to the engine's yaw.
    // At a yaw of 90, the point (1, 0, 0) becomes (0, 0, -1).
    const float yaw = -Controller->GetObject().EulerAngles().Y * std::numbers::pi_v<float> / 180;
    const float cos = std::cos(yaw), sin = std::sin(yaw);
    const auto toWorld = [&](Vector3f point) {
        return Vector3f(position.X + center.X, position.Y + Height, position.Z + center.Z) +
               Vector3f(point.X * cos - point.Z * sin, 0, point.Z * cos + point.X * sin);
    };
    // A length of 6 gives floor(4.5) = 4 points, 1.5 apart. Below a length of 2.5 the count is 0
    // or less and both rows stay empty.
    const auto count = int32_t(std::floor((isLongAlongX ? size.X : size.Z) - DistanceToEnd * 2));
    const auto row = [&](Vector3f from, Vector3f to) {
        BXList<base::Ref<BreakableTargetPoint>> points;
        for (int32_t i = 0; i < count; ++i) {
            const float fraction = count == 1 ? 0.5f : float(i) / float(count - 1); // a single point is in the middle
            points.Add(base::Make<BreakableTargetPoint>(Vector3f::Lerp(toWorld(from), toWorld(to), fraction)));
        }
        return points;
    };
    return isLongAlongX ? TargetPoints{row(a, b), row(c, d)} : TargetPoints{row(a, c), row(b, d)};
}

// ---- Other objects

void PhysicKeyGateController::SetOpen(bool isOpen) {
    // Path finding, animation and collider change in the same call, so an opening gate lets
    // characters through as soon as its clip starts, not when it ends.
    for (const auto& obstacle : m_obstacles) obstacle->GetObject().SetActive(!isOpen);
    _animation->Play((isOpen ? _openAnimation : _closeAnimation)->Name());
    Controller->SetOn(!isOpen);
}

void PhysicRobBuildingController::Init(ZR_Core::Rob::RobBuilding& building) {
    InitUtils::ValidateInit(*this);
    RobBuilding = &building;
    m_subscriptions.Add(building.EventStartRobbingBuilding, Method<&PhysicRobBuildingController::OnEnter>(this));
    m_subscriptions.Add(building.EventGuardianSpawned, Method<&PhysicRobBuildingController::OnEnter>(this));
    m_subscriptions.Add(building.EventHouseLeave, Method<&PhysicRobBuildingController::OnLeave>(this));
    m_subscriptions.Add(building.EventGuardianDeadOrHouseLeave, Method<&PhysicRobBuildingController::OnLeave>(this));
    m_subscriptions.Add(building.EventStartFinishingRobbingBuilding,
                        Method<&PhysicRobBuildingController::OnStartFinishingRobbingBuilding>(this));
    // The doorway stays open until the event that starts the end of a robbery switches this object
    // on.
    m_oneWayCollision->SetActive(false);
}

void PhysicRobBuildingController::DeInit() {
    InitUtils::ValidateDeInit(*this);
    // Ends the building's calls into this component, which must happen before its object is
    // destroyed.
    m_subscriptions.Clear();
}

// Changes the layer of the whole capsule object. The character must be registered, because the
// lookup throws otherwise.
void PhysicRobBuildingController::UpdateCollision(const ::Character& character, bool isNoCollision) {
    Characters().GetControllerItem(character).GetObject().SetLayer(
        engine::Layers::Number(isNoCollision ? "NoCollision" : "ControllerCharacter"));
}

}
