/*
 * Spawns the physics capsule of a character, maps registered characters to their capsules, and
 * answers the logic's questions about walls ahead, thrown arcs and melee sight with ray casts. The
 * static functions build a capsule and leave pointers to its wrappers in the character. The
 * registration callback reads those pointers, so a character needs its capsule before it is
 * registered. The way back runs from a collider through its CharacterBody to the character, and
 * counts only while the map contains that character. Trigger contacts between capsules use the
 * same lookup to push humans apart.
 */
#include "arena/bridge/PhysicCharactersController.h"

#include "app/assets/AssetProvider.h"
#include "arena/bridge/IRendererTarget.h"
#include "arena/bridge/SceneController.h"
#include "base/Describe.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "engine/template/Instantiate.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/TimeManager.h"
#include "game/battle/world/Breakables.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/locomotion/CharacterLocomotion.h"
#include "logging/Logger.h"

namespace Vevozu::Engine {

using engine::LayerMask;
using engine::Physics;
using engine::RayHit;

DESCRIBE(CharacterBody, Base<engine::Component>)
DESCRIBE(CharacterCollision, Base<engine::Component>)

// ---- Capsules

void PhysicCharactersController::CreateController(Character& character, CharacterRespawnData& data) {
    // A copy, so moving it to the walkable area leaves the respawn data as it was. If no walkable
    // point is found, the requested position is kept.
    Vector3f position = data.Position;
    // A character that first moves to a given point, such as a guard of a house, may spawn outside the walkable area.
    if (!data.NeedMoveToPointAfterSpawn)
        position = engine::Navigation::NearestPoint(position, engine::Navigation::AnyDistance).value_or(position);
    // A template that fails to load is requested to crash here, which is why the result is
    // dereferenced below without a check.
    const auto source = BX::Core::Engine::AssetProvider::Instance().LoadAsset<engine::SceneObject>(
        "entity/controllers/characters/" + character.TemplateName + "_controller",
        {.FailActionType = ::FailActionType::Crash});
    // Instantiated at its position, because its agent starts there.
    engine::SceneObject& capsule =
        engine::Instantiate(*source, {.Position = position, .Rotation = Quaternion::LookRotation(data.TargetDir)});
    capsule.SetName(capsule.Name() + "_" + std::to_string(character.UID()));

    // The wrappers live inside this component and the character only points to them, so those
    // pointers are valid no longer than the capsule.
    auto& body = capsule.Add<CharacterBody>();
    character.CharacterController = &body.Controller.emplace(*capsule.Get<engine::CapsuleMover>(), character);
    // Inactive children are searched too, so an agent whose object is switched off in the template
    // is still found.
    const auto agent = capsule.GetInChildren<engine::NavigationAgent>(engine::Inactive::Included);
    character.NavMeshAgent = &body.Agent.emplace(*agent);
    agent->SetOn(true);
}

// Does nothing for a character without a capsule, so a second call has no effect. The character's
// pointers lead into the capsule's CharacterBody and must be cleared along with it, or they would
// dangle.
void PhysicCharactersController::DestroyController(Character& character) {
    const auto* controller = static_cast<EngineCharacterController*>(character.CharacterController.Get());
    if (!controller) return;
    engine::SceneObject& capsule = controller->Controller->GetObject();
    character.CharacterController = nullptr;
    character.NavMeshAgent = nullptr;
    engine::Destroy(capsule);
}

// Reuses a holder object that is already in the scene. The map is emptied before subscribing, so a
// registration that arrives from then on isn't wiped.
void PhysicCharactersController::Init(BattleController& battleController) {
    m_battleController = &battleController;
    m_charactersHolder = engine::Scene::Find("/CharactersControllers");
    if (!m_charactersHolder) m_charactersHolder = engine::Scene::Create("CharactersControllers");
    CharacterControllers.Clear();
    battleController.CharacterManager->StartObjectCollection(
        Method<&PhysicCharactersController::OnCharacterRegistered>(this),
        Method<&PhysicCharactersController::OnCharacterDeregister>(this));
}

// Needs an earlier Init, because it unsubscribes through the stored battle controller. The method
// and object pairs must match those passed in Init.
void PhysicCharactersController::DeInit() {
    m_battleController->CharacterManager->StopObjectCollection(
        Method<&PhysicCharactersController::OnCharacterRegistered>(this),
        Method<&PhysicCharactersController::OnCharacterDeregister>(this));
    CharacterControllers.Clear();
}

void PhysicCharactersController::OnCharacterRegistered(CharacterHuman& character) {
    const auto& controller = static_cast<EngineCharacterController&>(*character.CharacterController);
    controller.Controller->GetObject().SetParent(m_charactersHolder);
    CharacterControllers.Set(&character, controller.Controller);
}
// Only ends the lookup. The capsule itself goes away in DestroyController.
void PhysicCharactersController::OnCharacterDeregister(CharacterHuman& character) {
    CharacterControllers.Remove(&character);
}

// The const_cast only forms a key of the map's type; the character isn't changed through it.
engine::CapsuleMover& PhysicCharactersController::GetControllerItem(const Character& character) const {
    return *CharacterControllers[const_cast<Character*>(&character)];
}

// A collider without a filled CharacterBody yields a null key, which registration never adds. A
// capsule that still exists after its character was deregistered also gives null.
base::Ptr<Character> PhysicCharactersController::GetCharacterByController(const engine::Collider& controller) const {
    const auto body = controller.GetObject().Get<CharacterBody>();
    const base::Ptr<Character> character = body && body->Controller ? body->Controller->Character : nullptr;
    return CharacterControllers.ContainsKey(character) ? character : nullptr;
}

// The test for a capsule mover rejects other colliders before the lookup, even one that sits on
// the capsule's own object.
base::Ptr<Character> PhysicCharactersController::CharacterOf(const engine::Collider& collider) {
    const auto main = BX::Core::SingletonManual<IMainManager>::Instance();
    const base::Ptr<ISceneController> scene =
        main && IsBattle(main->CurrentGameState()) ? main->SceneController() : nullptr;
    if (!scene || !dynamic_cast<const engine::CapsuleMover*>(&collider)) return {};
    return static_cast<SceneController&>(*scene).Characters().GetCharacterByController(collider);
}

// ---- Rays

namespace {
/// Triggers only detect characters nearby, for example around doors, ships and fires. They don't stop weapons.
std::span<const RayHit> Cast(Physics::Cast cast) {
    // The returned span points into this shared buffer, so the next cast overwrites it. Callers
    // must finish with one result before they cast again. A cast reports at most 20 hits.
    static std::array<RayHit, 20> hits; // kept to reuse its memory
    cast.Triggers = engine::Triggers::Skipped;
    return {hits.data(), size_t(Physics::CastRayInto(cast, hits))};
}

/// The breakable that the collider belongs to, possibly a destroyed one, or null.
base::Ptr<BreakableBase> FindBreakable(const engine::Collider& collider) {
    // Unlike CharacterOf, this doesn't check that a scene controller exists, so the ray casts that
    // reach it need a running battle.
    auto& scene = static_cast<SceneController&>(*GameProgram().SceneController());
    return scene.Breakables().GetItemByController(collider);
}

const std::string& LayerOf(const RayHit& hit) {
    // Allocated once and never deleted, so the returned references stay valid even while statics
    // are destroyed at exit.
    static const auto& names = *new auto([] { // cached, since every visibility check needs it
        std::array<std::string, engine::Layers::Count> layers;
        for (size_t i = 0; i < layers.size(); ++i) layers[i] = engine::Layers::Name(int32_t(i));
        return layers;
    }());
    return names[size_t(hit.Collider->GetObject().Layer())];
}

/// The layer "Controller" contains obstacles such as props, doors and ships, but no characters. "LockCollider" contains
/// the colliders around characters that react to taps. These belong to no breakable, so they aren't walls.
bool IsWall(const RayHit& hit) {
    const std::string& layer = LayerOf(hit);
    if (layer == "LockCollider" || layer == "InteractiveObjects") {
        const base::Ptr<BreakableBase> breakable = FindBreakable(*hit.Collider);
        return breakable && breakable->Durability >= 2; // others break at the next hit
    }
    if (layer == "Location" || layer == "Controller" || layer == "Default") return true;
    // An old text. It means that the object doesn't count as a wall.
    BX::Core::Logger::LogAssert("Unknown layer detected, i think that not wall) " + layer + " on " +
                                hit.Collider->Name());
    return false;
}
}

bool PhysicCharactersController::RaycastCharacterWalls(const Character& character, float maxAngleForWallDetect) {
    constexpr float RaycastCharacterWallsDetectingDist = 1, FootHeight = 0.1f;
    static const LayerMask layers =
        LayerMask::Of({"LockCollider", "InteractiveObjects", "Location", "Controller", "Default"});
    const Vector3f direction = character.Direction().normalized();
    const ICharacterController& capsule = *character.CharacterController;
    // One ray near the ground finds low obstacles, the other finds those at half the capsule's
    // height. A wall on either is enough.
    for (const float height : {FootHeight, capsule.height() / 2}) {
        const Vector3f origin = character.Position() + Vector3f::up * height;
        // The ray starts on the capsule's axis, so the radius is added to measure the detecting
        // distance from its surface.
        const float distance = capsule.radius() + RaycastCharacterWallsDetectingDist;
        for (const RayHit& hit : Cast({origin, direction, distance, layers})) {
            if (!IsWall(hit)) continue;
            // The normal of a wall met head-on points back at the character: 180 degrees from the
            // direction, so the result is 0. A wall met 30 degrees off head-on gives 180 - 150 =
            // 30, which counts for a limit of 45 but not for 30.
            if (180 - Vector3f::Angle(direction, hit.Normal) < maxAngleForWallDetect) return true;
        }
    }
    return false;
}

bool PhysicCharactersController::RaycastWeaponThrowing(const Character& character, const ITarget& target,
                                                       float throwHeight, int32_t raycastCount) {
    static const LayerMask layers =
        LayerMask::Of({"Terrain", "Location", "Controller", "InteractiveObjects", "LockCollider"});
    const Vector3f start = character.HitPosition(), end = target.HitPosition();
    Vector3f from = start;
    for (int32_t i = 1; i <= raycastCount; ++i) {
        // The height term is a parabola that is 0 at both ends and peaks at throwHeight in the
        // middle. With a height of 2 and 4 parts, the points are raised by 1.5, 2, 1.5 and 0. With
        // a count of 0, nothing is cast and the throw succeeds.
        const float t = float(i) / float(raycastCount);
        const Vector3f to = Vector3f::Lerp(start, end, t) + Vector3f::up * (4 * throwHeight * t * (1 - t));
        for (const RayHit& hit : Cast(Physics::Cast::Between(from, to, layers))) {
            const auto parent = hit.Collider->GetObject().Parent();
            if (!parent) continue;
            const std::string& layer = LayerOf(hit);
            // Tap colliders around characters, including the thrower's and the target's, let the
            // object pass. The parent's renderer target tells whose collider it is.
            if (layer == "LockCollider") {
                const auto renderer = parent->Get<IRendererTarget>();
                if (renderer && dynamic_cast<const Character*>(renderer->Target().Get())) continue;
            }
            if (layer != "InteractiveObjects") return false;
            const base::Ptr<BreakableBase> gate = FindBreakable(*hit.Collider);
            if (!gate || gate->Desc->BreakableType() != BreakableViewType::Gate) return false;
            // A destroyed gate lets the object through. A standing one ends the check: the throw
            // succeeds only if that gate is the target. The cast makes both sides pointers to the
            // same base, so the addresses are comparable.
            if (!gate->IsDestroy()) return static_cast<const ITarget*>(gate.Get()) == &target;
        }
        from = to;
    }
    return true;
}

bool PhysicCharactersController::RaycastMeleeHitLineOfSight(const Character& character, const ITarget& target) {
    static const LayerMask layers = LayerMask::Of({"Location", "InteractiveObjects"});
    const auto* victim = dynamic_cast<const Character*>(&target);
    // Only characters can be hidden behind something; other targets count as visible.
    if (!victim) return true;
    const auto legs = [](const Character& owner) {
        const Vector3f hit = owner.HitPosition();
        // A quarter of the way from the feet to the hit point. With feet at 10 and the hit point
        // at 11.2, the ray runs at 2.8 + 7.5 = 10.3.
        return Vector3f(hit.X, hit.Y * 0.25f + owner.Position().Y * 0.75f, hit.Z);
    };
    for (const RayHit& hit : Cast(Physics::Cast::Between(legs(character), legs(*victim), layers))) {
        if (LayerOf(hit) != "InteractiveObjects") return false;
        const base::Ptr<BreakableBase> breakable = FindBreakable(*hit.Collider);
        // The remains of a destroyed breakable don't block the blow, so the loop goes on to the
        // next hit.
        if (!breakable || !breakable->IsDestroy()) return false;
    }
    return true;
}

// ---- Overlapping characters

void CharacterCollision::MoveObject(const engine::Collider& other) const {
    // Sets a horizontal correction on the other character only, with the frame time as its length,
    // so 0.02 for a frame of 0.02 seconds. It is assigned, not added, so with several overlaps the
    // last one handled decides.
    const auto character = PhysicCharactersController::CharacterOf(other);
    auto* const human = dynamic_cast<CharacterHuman*>(character.Get());
    if (!human || &other.GetObject() == &GetObject()) return;
    Vector3f away = other.GetObject().Position() - GetObject().Position();
    away.Y = 0;
    human->Locomotion().MovementCorrection = away.normalized() * TimeManager::DeltaTime;
}

}
