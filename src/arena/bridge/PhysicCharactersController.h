#pragma once

#include "arena/bridge/EngineCharacterController.h"
#include "arena/bridge/EngineNavMeshAgent.h"
#include "engine/physics/Physics.h"
#include "game/battle/session/SceneServices.h"

namespace Vevozu::Engine {

/// On the capsule of a character: what its logic uses of it. Goes with it.
class CharacterBody final : public engine::Component {
public:
    std::optional<EngineCharacterController> Controller;
    std::optional<EngineNavMeshAgent> Agent;
    RECORD(CharacterBody)
};

/// The capsules of all characters of a battle, and what the logic asks of the arena on their behalf.
class PhysicCharactersController final : public ZR_Core::Interfaces::IControllerBase {
public:
    // ---- What the bridge installs for Character

    static void CreateController(Character& character, CharacterRespawnData& data);
    static void DestroyController(Character& character);
    /// Whether he runs into a wall within so many degrees of head-on.
    static bool RaycastCharacterWalls(const Character& character, float maxAngleForWallDetect);
    /// Whether something that he throws in an arc gets there. The arc is asked for in so many straight pieces.
    static bool RaycastWeaponThrowing(const Character& character, const ITarget& target, float throwHeight,
                                      int32_t raycastCount);
    static bool RaycastMeleeHitLineOfSight(const Character& character, const ITarget& target);

    /// Whose capsule it is in the present battle; none for other things, and outside of battles.
    static base::Ptr<Character> CharacterOf(const engine::Collider& collider);

    void Init(BattleController& battleController) override;
    void DeInit() override;

    BXDictionary<base::Ptr<Character>, engine::Handle<engine::CapsuleMover>> CharacterControllers;
    /// Throws for a character who isn't registered.
    engine::CapsuleMover& GetControllerItem(const Character& character) const;
    /// None when it isn't the capsule of a registered character.
    base::Ptr<Character> GetCharacterByController(const engine::Collider& controller) const;

private:
    void OnCharacterRegistered(CharacterHuman& character);
    void OnCharacterDeregister(CharacterHuman& character);

    engine::Handle<engine::SceneObject> m_charactersHolder;
    base::Ptr<BattleController> m_battleController;
};

/// Pushes characters apart whose capsules have come into each other.
class CharacterCollision final : public engine::Component, public engine::ITriggerListener {
public:
    void OnTriggerEnter(engine::Collider& other) override { MoveObject(other); }
    void OnTriggerStay(engine::Collider& other) override { MoveObject(other); }
    RECORD(CharacterCollision)

private:
    void MoveObject(const engine::Collider& other) const;
};

}
