#pragma once

#include "game/battle/combat/CharacterConfiguration.h"

namespace ZR_Core::Interfaces {

/// Carries out the decisions of bots. LocalBattleSession implements it, also on a battle host.
struct ICharacterBehaviourListener {
    virtual ~ICharacterBehaviourListener() = default;
    virtual void OnRespawnPlayer(SessionInfoPlayer& player, DrakarCharacter& character, int32_t slot) = 0;
    virtual void OnChangeSoul(SessionInfoPlayer& player, SessionInfoAI& companion) = 0;
    virtual void OnMoveToRobBuilding(CharacterHuman& character, RobBuilding& building) = 0;
    virtual void OnActivateAbility(CharacterHuman& character, Ability& ability) = 0;
    virtual void OnActivateGlyph(CharacterHuman& character, Glyph& glyph, int32_t slot) = 0;
    /// Presses an input (1) or releases it (0). Strafe is 1 to the right and -1 to the left.
    virtual void OnSetState(CharacterHuman& character, CharacterAction action, float value) = 0;
    virtual void OnSetTarget(CharacterHuman& character, const base::Ref<ITarget>& target, Vector3f targetPoint,
                             bool runToTarget) = 0;
    virtual void OnSetIsRunToTarget(CharacterHuman& character, bool isRunToTarget) = 0;
    virtual void OnSetMove(CharacterHuman& character, float moveX, float moveY, bool moveByStick) = 0;
    virtual void OnCharacterNeedRotateToTarget(CharacterHuman& character, bool isNeeded) = 0;
    virtual void OnSetMovementSpeedCoef(CharacterHuman& character, float coefficient) = 0;
    virtual void OnDropGrail(CharacterHuman& character) = 0;
    virtual void OnCharacterEnabled(Character& character, bool isEnabled) = 0;
    /// The times are in battle time.
    virtual void OnHitImmunityChanged(CharacterHuman& character, float startTime, float endTime) = 0;
};

}

using ZR_Core::Interfaces::ICharacterBehaviourListener;
