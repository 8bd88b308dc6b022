#pragma once

#include "arena/bots/BehaviourManager.h"
#include "arena/bots/Commands.h"
#include "game/characters/CharacterHuman.h"

namespace Vevozu::Engine::AI {

struct ICharacterBehaviour;

/// Selects the target that a task refers to.
ENUM(TargetReferenceType, int32_t, Character, CharacterTarget, Master, MasterTarget, FocusTarget)

/// Controls a character with a behaviour tree. Stores the state that the tree's tasks share, and performs their actions
/// in the battle.
class CharacterController final : public base::Object, public IFormationUnit {
public:
    /// The tree runs every third tick, with an offset between characters.
    static constexpr int32_t UpdateFrameInterval = 3;

    /// The tree of an NPC starts immediately, other trees when they are enabled.
    CharacterController(engine::BehaviourTree& tree, CharacterHuman& character, BehaviourType type,
                        const CharacterRespawnData& point, AI::BehaviourManager& behaviourManager);
    void Dispose();
    bool IsDisposed() const noexcept { return m_isDisposed; }
    void Tick();
    void Enable();
    void Disable();
    /// Makes the character stand still for the rest of the battle.
    void StopFighting();

    AI::BehaviourManager& BehaviourManager;
    const engine::Handle<engine::BehaviourTree> BehaviourTree;
    const BehaviourType Type;
    base::Ref<ITarget> Focus;      ///< the character or place to go to, or to stay near
    base::Ref<ITarget> NextTarget; ///< selected, until another task sets it as the target
    base::Ptr<RobBuilding> NextBuilding;
    base::Ptr<CharacterHuman> Master; ///< the character that this one follows
    base::Ref<Command> ActiveCommand;
    bool MayPreserveHumanTasks = false; ///< may continue the orders that a player has given the character

    /// Null while the character isn't in the battle.
    base::Ptr<ICharacterBehaviourListener> Listener() const;
    void Move(float moveY, float moveX, bool moveByStick);
    void SetTarget(const base::Ref<ITarget>& target, bool runToTarget);
    /// False while the character's target is nearer than `maxDistance`, unless it is only a place on the ground.
    bool MayChangeTarget(float maxDistance) const;
    base::Ref<ITarget> SelectReference(TargetReferenceType type) const;
    void FocusPoint(Vector3f point);
    void ResetMasterFocus();

    CharacterHuman& Character() const override { return *m_character; }
    void OnFollowerRegistered(IFormationUnit& follower, bool registered) override;
    void OnMasterRegistered(IFormationUnit& master, bool registered) override;

private:
    bool MaySkipTick() const;
    /// True if the character has the player's order to stay where it is.
    bool IsDefending() const { return m_character->CompanionMode == CompanionMode::Defensive; }
    void FollowMaster();
    void OnMasterDeregistered(::Character&) { ResetMasterFocus(); }
    void OnMasterDead(::Character&, const PunchInfo&) { ResetMasterFocus(); }
    void OnMasterActiveStateChanged(::Character& master, bool active);

    const base::Ptr<CharacterHuman> m_character;
    std::vector<ICharacterBehaviour*> _behaviours;
    int32_t _updateFrameCounter;
    bool m_isDisposed = false;
    Subscriptions m_masterEvents;
};

}
