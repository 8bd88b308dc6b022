#pragma once

#include "arena/bots/BehaviourManager.h"
#include "arena/bots/Commands.h"
#include "game/characters/CharacterHuman.h"

namespace Vevozu::Engine::AI {

struct ICharacterBehaviour;

/// Names what a step of a tree looks at.
ENUM(TargetReferenceType, int32_t, Character, CharacterTarget, Master, MasterTarget, FocusTarget)

/// Drives one character by a tree. It has what the steps of the tree remember for each other, and does for them what
/// changes the battle.
class CharacterController final : public base::Object, public IFormationUnit {
public:
    /// The tree runs with each third tick, that of another character with another one.
    static constexpr int32_t UpdateFrameInterval = 3;

    /// An NPC's runs from now on, all others once they are enabled.
    CharacterController(engine::BehaviourTree& tree, CharacterHuman& character, BehaviourType type,
                        const CharacterRespawnData& point, AI::BehaviourManager& behaviourManager);
    void Dispose();
    bool IsDisposed() const noexcept { return m_isDisposed; }
    void Tick();
    void Enable();
    void Disable();
    /// Lets him stand where he is for the rest of the battle.
    void Rest();

    AI::BehaviourManager& BehaviourManager;
    const engine::Handle<engine::BehaviourTree> BehaviourTree;
    const BehaviourType Type;
    base::Ref<ITarget> Focus;      ///< what he is told to care about
    base::Ref<ITarget> NextTarget; ///< chosen, and to be taken by another step
    base::Ptr<RobBuilding> NextBuilding;
    base::Ptr<CharacterHuman> Master; ///< whom he follows
    base::Ref<Command> ActiveCommand;
    bool MayPreserveHumanTasks = false; ///< he may go on with what a player has told the character

    /// None while the character isn't in the battle: nobody hears of him.
    base::Ptr<ICharacterBehaviourListener> Listener() const;
    void Move(float moveY, float moveX, bool moveByStick);
    void SetTarget(const base::Ref<ITarget>& target, bool runToTarget);
    bool MayChangeTarget(float maxDistance) const;
    base::Ref<ITarget> SelectReference(TargetReferenceType type) const;
    void FocusPoint(Vector3f point);
    void ResetMasterFocus();

    CharacterHuman& Character() const override { return *m_character; }
    void OnFollowerRegistered(IFormationUnit& follower, bool registered) override;
    void OnMasterRegistered(IFormationUnit& master, bool registered) override;

private:
    bool MaySkipTick() const;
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
