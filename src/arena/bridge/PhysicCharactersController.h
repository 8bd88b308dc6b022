#pragma once

#include "arena/bridge/EngineCharacterController.h"
#include "arena/bridge/EngineNavMeshAgent.h"
#include "engine/physics/Physics.h"
#include "game/battle/session/SceneServices.h"

namespace Vevozu::Engine {

/// A component of a character's capsule, with the parts that the character's logic uses. Destroyed with the capsule.
class CharacterBody final : public engine::Component {
public:
    std::optional<EngineCharacterController> Controller;
    std::optional<EngineNavMeshAgent> Agent;
    RECORD(CharacterBody)
};

/// The capsules of all characters of a battle, and the ray casts that the characters' logic needs.
class PhysicCharactersController final : public ZR_Core::Interfaces::IControllerBase {
public:
    // Character calls the next five functions through its static members.

    static void CreateController(Character& character, CharacterRespawnData& data);
    static void DestroyController(Character& character);
    /// True if the character runs into a wall within this angle of head-on, in degrees.
    static bool RaycastCharacterWalls(const Character& character, float maxAngleForWallDetect);
    /// True if an object that the character throws in an arc reaches the target. Checks the arc in `raycastCount`
    /// straight parts.
    static bool RaycastWeaponThrowing(const Character& character, const ITarget& target, float throwHeight,
                                      int32_t raycastCount);
    static bool RaycastMeleeHitLineOfSight(const Character& character, const ITarget& target);

    /// The character of the current battle that the capsule belongs to; null for other colliders, and outside of
    /// battles.
    static base::Ptr<Character> CharacterOf(const engine::Collider& collider);

    void Init(BattleController& battleController) override;
    void DeInit() override;

    BXDictionary<base::Ptr<Character>, engine::Handle<engine::CapsuleMover>> CharacterControllers;
    /// Throws if the character isn't registered.
    engine::CapsuleMover& GetControllerItem(const Character& character) const;
    /// Null if it isn't the capsule of a registered character.
    base::Ptr<Character> GetCharacterByController(const engine::Collider& controller) const;

private:
    void OnCharacterRegistered(CharacterHuman& character);
    void OnCharacterDeregister(CharacterHuman& character);

    engine::Handle<engine::SceneObject> m_charactersHolder;
    base::Ptr<BattleController> m_battleController;
};

/// Pushes overlapping characters apart.
class CharacterCollision final : public engine::Component, public engine::ITriggerListener {
public:
    void OnTriggerEnter(engine::Collider& other) override { MoveObject(other); }
    void OnTriggerStay(engine::Collider& other) override { MoveObject(other); }
    RECORD(CharacterCollision)

private:
    void MoveObject(const engine::Collider& other) const;
};

}
